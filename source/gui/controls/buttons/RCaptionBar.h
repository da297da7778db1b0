#pragma once

#include <vector>

#include "gui/controls/buttons/RButton.h"

// What lies over the caption of a control: its buttons. From the left to the right these are its own, which
// RControl::AddCaptionButton adds, and those that all captions have where they are of use.
class RCaptionBar final : public RControl {
public:
    explicit RCaptionBar(RControl& captioned);

    RButton& AddButton(const RString& buttonName, RContentDataRef content);
    std::vector<RButton*> GetButtons() const;  // its own

    void Follow(const RRect& area);  // the room for it in the captioned control; empty: there is no caption
    int32_t MeasureButtons();        // with the space before each of them
    RRect GetTextArea() const noexcept;  // what they leave over, in the captioned control

    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;

private:
    class Button;
    class Layout;

    RControl& GetCaptioned() const noexcept { return *GetParent(); }
    Button& Make(const RString& buttonName, RContentDataRef content);
    void ShowStandardButtons();
    void OnDoubleClick(const ROnClickParams& params);
};
