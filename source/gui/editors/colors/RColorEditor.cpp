#include "gui/editors/colors/RColorEditor.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/displays/RColorBox.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/colors/RColorButton.h"
#include "gui/editors/colors/RColorField.h"
#include "gui/presets/RColorPresetPictures.h"
#include "gui/presets/RPresetButtons.h"
#include "streams/RClipboard.h"
#include "streams/xml/RXMLItem.h"
#include "values/RValueNumber.h"

namespace {

constexpr char clipboardFormat[] = "TalvoreColor";

constexpr RColor palette[] = {
    {128, 128, 128, 255}, {0, 0, 255, 255}, {0, 255, 255, 255}, {0, 255, 0, 255},
    {255, 255, 0, 255},   {255, 0, 0, 255}, {255, 0, 255, 255}, {255, 255, 255, 255},
    {0, 0, 0, 255},       {0, 0, 128, 255}, {0, 128, 128, 255}, {0, 128, 0, 255},
    {128, 128, 0, 255},   {128, 0, 0, 255}, {128, 0, 128, 255}, {64, 64, 64, 255}};

// All characters have to be hexadecimal digits: "black" begins with one, too.
bool IsHexNumber(const RString& text) {
    int32_t digitCount = 0;
    text.ToInteger(16, &digitCount);
    return !text.IsEmpty() && text[0] != u'-' && digitCount == text.Length();
}

}  // namespace

RColorEditor::RColorEditor(RControl& newParent, const RString& newName, RColor current)
    : RPanel(newParent, newName, false),
      color(current),
      parts(current.GetHSV()),
      presets("rcolor",
              {.load =
                   [this](RXMLItem& settings) {
                       ChangeColor(RColor::FromHexText(settings.GetAttribute("value")));
                   },
               .save = [this](RXMLItem& settings) { settings.SetAttribute("value", color.ToHexText()); }}) {
    AddPalette();
    AddField();
    AddSliders();
    AddHexText();
    AddSample();
}

// --- Its buttons -----------------------------------------------------------------------------------------

void RColorEditor::AddButtons(RControl& captionedControl) {
    RAddCaptionButton(captionedControl, "copy", {}, RStdIcon::ClipboardCopy, [this] { Copy(); });
    RAddCaptionButton(captionedControl, "paste", {}, RStdIcon::ClipboardPaste, [this] {
        Paste();
    }).EndGroup();
    RAddPresetButtons(captionedControl, presets, {.picture = &RMakeColorPresetPicture, .hasRandom = true});
}

void RColorEditor::Copy() const {
    RXMLItem item("RColor");
    item.SetText(color.ToHexText());
    item.SaveToClipboard(RRegisterClipboardFormat(clipboardFormat));
}

void RColorEditor::Paste() {
    RXMLItem item;
    if (item.LoadFromClipboard(RRegisterClipboardFormat(clipboardFormat))) EnterText(item.GetText());
}

// --- Contents --------------------------------------------------------------------------------------------

void RColorEditor::AddPalette() {
    auto& grid = AddLayout<RLayoutGrid>(8);
    for (const RColor each : palette) {
        auto& button = Add<RColorButton>({}, each);
        grid.AddControl(button);
        RBindPress(button, [this, each] { ChangeColor(each); });
    }
}

void RColorEditor::AddField() {
    field = &Add<RColorField>("field");
    AddLayout<RLayoutLeft>().AddControl(*field);
    field->onChange.Connect(this, [](RColorEditor& self) { self.ChangeHSV(self.field->GetColor()); });
    RUpdateOnRefresh(*field, [this] { field->SetColor(parts); });
}

// The labels of hue, saturation and value are check boxes, which choose what the bar of the colour field
// shows.
void RColorEditor::AddSliders() {
    auto& grid = AddLayout<RLayoutGrid>(2);
    const std::pair<const char*, uint8_t RColor::*> channels[] = {
        {"Red", &RColor::red}, {"Green", &RColor::green}, {"Blue", &RColor::blue}, {"Alpha", &RColor::alpha}};
    for (const auto& [channelName, channel] : channels) {
        const RString text = RString::FromStaticText(channelName);
        auto& label = Add<RStatic>(text + "label", RContentDataRef::FromText(RTranslate(text)));
        label.layoutRatio.x = 0;
        grid.AddControl(label);
        AddSlider(grid, text,
                  {[this, channel = channel] { return color.*channel; },
                   [this, channel = channel](double value) {
                       RColor changed = color;
                       changed.*channel = static_cast<uint8_t>(value);
                       ChangeColor(changed);
                   }});
    }

    using HSV = RColor::HSV;
    const std::pair<const char*, uint8_t HSV::*> partNames[] = {
        {"Hue", &HSV::hue}, {"Saturation", &HSV::saturation}, {"Value", &HSV::value}};
    for (const auto& [partName, part] : partNames) {
        const RString text = RString::FromStaticText(partName);
        auto& box = Add<RCheckBox>(text + "label", RContentDataRef::FromText(RTranslate(text)));
        box.layoutRatio.x = 0;
        choices.Add(box);
        box.onChange.Connect(this, &RColorEditor::ShowBarPart);
        grid.AddControl(box);
        AddSlider(grid, text,
                  {[this, part = part] { return parts.*part; },
                   [this, part = part](double value) {
                       HSV changed = parts;
                       changed.*part = static_cast<uint8_t>(value);
                       ChangeHSV(changed);
                   }});
    }
    choices.GetBoxes().front()->SetState(RCheckBoxState::On);
}

void RColorEditor::ShowBarPart() {
    field->SetBarPart(static_cast<RColorField::Part>(choices.GetSelectedIndex()));
}

void RColorEditor::AddSlider(RLayoutGrid& grid, const RString& sliderName, const RSetting& setting) {
    const auto value = std::make_shared<RValueNumber<int32_t>>(128, 0, 255);
    auto& slider = Add<RTracker>(sliderName, value);
    slider.minimalClientSize.width = 200;
    grid.AddControl(slider);
    RBind(slider, *value, setting);
}

void RColorEditor::AddHexText() {
    hexText = &Add<REdit>("hex");
    hexText->savesState = false;
    RPlaceInLayout(*hexText, "Hex");
    hexText->onEnter.Connect(this, &RColorEditor::ApplyTypedText);
    RUpdateOnRefresh(*hexText, [this] {
        const RString text = color.ToHexText();
        if (hexText->GetText() != text) hexText->SetText(text);
    });
}

void RColorEditor::AddSample() {
    auto& sample = Add<RColorBox>("color");
    sample.minimalClientSize = {32, 32};
    SetClientControl(&sample);
    RUpdateOnRefresh(sample, [this, &sample] {
        sample.ownColor = color;
        sample.Invalidate();
    });
}

// --- Changing the color ----------------------------------------------------------------------------------

void RColorEditor::SetColor(RColor newColor) {
    color = newColor;
    const RColor::HSV found = newColor.GetHSV();
    parts.value = found.value;
    if (found.value > 0) parts.saturation = found.saturation;
    if (found.saturation > 0) parts.hue = found.hue;
    GetWindow().Refresh();
}

void RColorEditor::ChangeColor(RColor newColor) {
    SetColor(newColor);
    PostChangeEvent();
}

void RColorEditor::ChangeHSV(RColor::HSV newParts) {
    parts = newParts;
    color = RColor::FromHSV(parts, color.alpha);
    GetWindow().Refresh();
    PostChangeEvent();
}

void RColorEditor::ApplyTypedText() {
    if (hexText->GetText() != color.ToHexText()) EnterText(hexText->GetText());
}

// If the text is not a hexadecimal number, the text of the current colour is shown again.
void RColorEditor::EnterText(const RString& text) {
    RString digits = text.Trimmed();
    if (digits[0] == u'#') digits = digits.SubString(1);
    if (IsHexNumber(digits)) return ChangeColor(RColor::FromHexText(digits));
    GetWindow().Refresh();
}

bool RColorEditor::SaveState(RXMLItem& item) const {
    RPanel::SaveState(item);
    item.SetAttribute("color", color.ToHexText());
    return true;
}

void RColorEditor::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RPanel::LoadState(item);
    if (!self) return;
    ShowBarPart();
    if (const RString* const saved = item.FindAttribute("color")) SetColor(RColor::FromHexText(*saved));
}
