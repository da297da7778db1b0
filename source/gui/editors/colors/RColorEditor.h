#pragma once

#include "gui/controls/RPanel.h"
#include "gui/raster/RColor.h"
#include "presets/RPresetManager.h"

class RColorField;
class REdit;
class RLayoutGrid;
struct RSetting;

// Edits a colour in a colour field, with sliders, as hexadecimal text, or from a small palette. Changes by
// the user post onChange.
class RColorEditor final : public RPanel {
public:
    RColorEditor(RControl& newParent, const RString& newName, RColor current = {0, 0, 0, 255});

    RColor GetColor() const noexcept { return color; }
    void SetColor(RColor newColor);

    // These change the colour as the user does, so they post onChange.
    void ChangeColor(RColor newColor);
    void EnterText(const RString& text);  // hexadecimal
    void ApplyTypedText();                // applies typed text that has not been confirmed with Enter

    // Adds buttons for copy, paste and presets to the caption of another control.
    void AddButtons(RControl& captionedControl);

    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    void AddPalette();
    void AddField();
    void AddSliders();
    void ShowBarPart();
    void AddSlider(RLayoutGrid& grid, const RString& sliderName, const RSetting& setting);
    void AddHexText();
    void AddSample();

    void Copy() const;
    void Paste();
    void ChangeHSV(RColor::HSV newParts);

    RColor color;
    RColor::HSV parts;  // of `color`; greys keep the last hue, and black also the last saturation
    RColorField* field = nullptr;
    REdit* hexText = nullptr;
    RPresetManager presets;
};
