#pragma once

#include "gui/controls/RPanel.h"
#include "gui/raster/RColor.h"
#include "presets/RPresetManager.h"

class RColorField;
class REdit;
class RLayoutGrid;
struct RSetting;

// Edits a colour: in a field, by sliders, as a text or among a few. What its user changes posts onChange.
class RColorEditor final : public RPanel {
public:
    RColorEditor(RControl& newParent, const RString& newName, RColor present = {0, 0, 0, 255});

    RColor GetColor() const noexcept { return color; }
    void SetColor(RColor newColor);

    // What the user does, for code that does it in his place.
    void ChangeColor(RColor newColor);
    void EnterText(const RString& text);  // hexadecimal
    void TakeTypedText();                 // which he has not ended with Enter

    // Copy, Paste and presets, in the caption of what shows it.
    void AddButtons(RControl& captioned);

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
    RColor::HSV parts;  // of it; a grey keeps its hue, and black its saturation, too
    RColorField* field = nullptr;
    REdit* hexText = nullptr;
    RPresetManager presets;
};
