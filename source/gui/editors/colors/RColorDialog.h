#pragma once

#include <functional>
#include <optional>

#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/raster/RColor.h"
#include "presets/RPresetManager.h"

class RColorField;
class RLayoutGrid;
struct RSetting;

// Lets the user choose a colour: in a field, by sliders, as a text, among a few or from presets. Each of his
// changes posts onChange.
class RColorDialog final : public RWindow {
public:
    RColorDialog(RControl& newOwner, RColor present);

    RColor GetColor() const noexcept { return color; }

private:
    void AddClipboardButtons();
    void AddAnswers();
    void AddPalette();
    void AddField();
    void AddSliders();
    void AddSlider(RLayoutGrid& grid, const RString& sliderName, const RSetting& setting);
    void AddHexText();
    void AddSample();

    void SetColor(RColor newColor);
    void SetHSV(RColor::HSV newParts);
    void EnterHexText(const RString& text);
    void Changed();
    void Copy() const;
    void Paste();

    RColor color;
    RColor::HSV parts;  // of it; a grey keeps its hue, and black its saturation, too
    RColorField* field = nullptr;
    RCheckBoxGroup barParts;
    RPresetManager presets;
};

// Nothing unless the user says OK. Meanwhile `show` gets each colour that he tries, and the old one when he
// cancels. It is not called any more once the owner has gone.
std::optional<RColor> RAskColor(RControl& owner, RColor present,
                                const std::function<void(RColor)>& show = {});
