#pragma once

#include <vector>

#include "gui/controls/buttons/RButton.h"

// The buttons over the caption of a control. From left to right, these are the custom buttons, which
// RControl::AddCaptionButton adds, and those standard buttons (help, close and so on) that apply.
class RCaptionBar final : public RControl {
public:
    explicit RCaptionBar(RControl& control);

    RButton& AddButton(const RString& buttonName, RContentDataRef content);
    std::vector<RButton*> GetButtons() const;  // the custom buttons

    void SetArea(const RRect& area);     // places the bar in the captioned control; an empty area hides it
    int32_t MeasureButtons();            // returns their total width, with the space before each of them
    RRect GetTextArea() const noexcept;  // what the buttons leave over, in the captioned control

    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;

private:
    class Button;
    class Layout;

    RControl& GetCaptionedControl() const noexcept { return *GetParent(); }
    Button& Make(const RString& buttonName, RContentDataRef content);
    void ShowStandardButtons();
    void OnDoubleClick(const ROnClickParams& params);
};
