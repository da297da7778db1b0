#pragma once

#include "gui/controls/RControl.h"
#include "gui/styles/RControlTextures.h"

// What lies over the caption of a control: its buttons. The style makes one for each control with a caption,
// and the control deletes it.
class RCaptionBar final : public RControl {
public:
    explicit RCaptionBar(RControl& captioned, const RString& barName);
    ~RCaptionBar() override;

    static RCaptionBar* Find(RControl& captioned) noexcept;  // null when there is none

    // The captioned control has another size, state or set of buttons. Null: it has no caption any more.
    void Follow(const RCaptionTexture* texture);

    RControl* FindButton(const RCaptionButton& description) const noexcept;
    int32_t MeasureButtons();            // with the space before each of them
    RRect GetTextArea() const noexcept;  // what the buttons leave over, in the captioned control

    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;

private:
    class Button;
    enum Standard { Close, Maximize, Minimize, Collapse, Help };
    static constexpr size_t standardCount = Help + 1;

    RControl& GetCaptioned() const noexcept { return *GetParent(); }
    bool IsWanted(Standard button) const;
    void UseStandard(Standard button);
    bool Prepare(Button& button, size_t index) const;  // false when it is not wanted
    int32_t GetWidth(Button& button) const;
    int32_t GetSpaceBehind(const Button& button, bool isLast) const;
    void MakeStandardButtons();
    void MakeOwnButtons();
    void OnDoubleClick(const ROnClickParams& params);

    std::vector<Button*> buttons;  // from the right to the left: the standard ones, then those of the control
    int32_t buttonsWidth = 0;
};
