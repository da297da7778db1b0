#include "gui/editors/colors/RColorDialog.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/displays/RColorBox.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/colors/RColorButton.h"
#include "gui/editors/colors/RColorField.h"
#include "gui/presets/RPresetBar.h"
#include "gui/presets/RPresetPictures.h"
#include "streams/RClipboard.h"
#include "values/RValueNumber.h"

namespace {

constexpr RColor palette[] = {
    {128, 128, 128, 255}, {0, 0, 255, 255}, {0, 255, 255, 255}, {0, 255, 0, 255},
    {255, 255, 0, 255},   {255, 0, 0, 255}, {255, 0, 255, 255}, {255, 255, 255, 255},
    {0, 0, 0, 255},       {0, 0, 128, 255}, {0, 128, 128, 255}, {0, 128, 0, 255},
    {128, 128, 0, 255},   {128, 0, 0, 255}, {128, 0, 128, 255}, {64, 64, 64, 255}};

constexpr char clipboardFormat[] = "TalvoreColor";

// "black" begins with a digit, too.
bool IsHexNumber(const RString& text) {
    int32_t digitCount = 0;
    text.ToInteger(16, &digitCount);
    return !text.IsEmpty() && text[0] != u'-' && digitCount == text.Length();
}

}  // namespace

RColorDialog::RColorDialog(RControl& newOwner, RColor present)
    : RWindow(&newOwner, newOwner.GetName() + "Editor", RTranslate("Select a color")),
      color(present),
      parts(present.GetHSV()),
      presets(
          "rcolor",
          {.load =
               [this](RXMLItem& settings) { SetColor(RColor::FromHexText(settings.GetAttribute("value"))); },
           .save = [this](RXMLItem& settings) { settings.SetAttribute("value", color.ToHexText()); }}) {
    RRemember(*this);
    AddClipboardButtons();
    RAddPresetButtons(*this, presets, {.picture = &RMakeColorPresetPicture, .hasRandom = true});
    AddAnswers();
    AddPalette();
    AddField();
    AddSliders();
    AddHexText();
    AddSample();
}

// --- What is in it ---------------------------------------------------------------------------------------

void RColorDialog::AddClipboardButtons() {
    RAddCaptionButton(*this, "copy", {}, RStdIcon::ClipboardCopy, [this] { Copy(); });
    RAddCaptionButton(*this, "paste", {}, RStdIcon::ClipboardPaste, [this] { Paste(); }).endsGroup = true;
}

void RColorDialog::AddAnswers() {
    auto& row = AddLayout<RLayoutBottom>();
    const auto add = [&](const RString& buttonName, RStdIcon icon, RModalValue value) -> RButton& {
        auto& button = Add<RButton>(buttonName, RContentDataRef({.image = icon}));
        button.modalValue = value;
        row.AddControl(button);
        return button;
    };
    add("buttonok", RStdIcon::Ok, RModalValue::Ok).SetAsDefault();
    add("buttoncancel", RStdIcon::Cancel, RModalValue::Cancel);
}

void RColorDialog::AddPalette() {
    auto& grid = AddLayout<RLayoutGrid>(8);
    for (const RColor each : palette) {
        auto& button = Add<RColorButton>({}, each);
        grid.AddControl(button);
        RBindPress(button, [this, each] { SetColor(each); });
    }
}

void RColorDialog::AddField() {
    field = &Add<RColorField>("field");
    AddLayout<RLayoutLeft>().AddControl(*field);
    field->onChange.Connect(this, [](RColorDialog& dialog) { dialog.SetHSV(dialog.field->GetColor()); });
    RKeepShown(*field, [this] { field->SetColor(parts); });
}

// Before each part of the colour that the bar can show stands a box to choose it.
void RColorDialog::AddSliders() {
    auto& grid = AddLayout<RLayoutGrid>(2);
    const std::pair<const char*, uint8_t RColor::*> channels[] = {
        {"Red", &RColor::red}, {"Green", &RColor::green}, {"Blue", &RColor::blue}, {"Alpha", &RColor::alpha}};
    for (const auto& [channelName, channel] : channels) {
        const RString text = RString::FromStaticText(channelName);
        auto& label = Add<RStatic>(text + "label", RContentDataRef::FromText(RTranslate(text)));
        label.layoutRatio.x = 0;
        grid.AddControl(label);
        AddSlider(grid, text,
                  {[this, channel] { return color.*channel; },
                   [this, channel](double value) {
                       RColor changed = color;
                       changed.*channel = static_cast<uint8_t>(value);
                       SetColor(changed);
                   }});
    }

    using HSV = RColor::HSV;
    const std::pair<const char*, uint8_t HSV::*> partNames[] = {
        {"Hue", &HSV::hue}, {"Saturation", &HSV::saturation}, {"Value", &HSV::value}};
    for (const auto& [partName, part] : partNames) {
        const RString text = RString::FromStaticText(partName);
        auto& box = Add<RCheckBox>(text + "label", RContentDataRef::FromText(RTranslate(text)));
        box.layoutRatio.x = 0;
        box.savesState = false;
        barParts.Add(box);
        box.onChange.Connect(this, [](RColorDialog& dialog) {
            dialog.field->SetBarPart(static_cast<RColorField::Part>(dialog.barParts.GetSelectedIndex()));
        });
        grid.AddControl(box);
        AddSlider(grid, text,
                  {[this, part] { return parts.*part; },
                   [this, part](double value) {
                       HSV changed = parts;
                       changed.*part = static_cast<uint8_t>(value);
                       SetHSV(changed);
                   }});
    }
    barParts.GetBoxes().front()->SetState(RCheckBoxState::On);
}

void RColorDialog::AddSlider(RLayoutGrid& grid, const RString& sliderName, const RSetting& setting) {
    const auto value = std::make_shared<RValueNumber<int32_t>>(128, 0, 255);
    auto& slider = Add<RTracker>(sliderName, value);
    slider.minimalClientSize.width = 200;
    grid.AddControl(slider);
    RBind(slider, *value, setting);
}

// It counts once the user has pressed Enter.
void RColorDialog::AddHexText() {
    auto& edit = Add<REdit>("hex");
    edit.savesState = false;
    RPlace(edit, "Hex");
    edit.onEnter.Connect(this, [&edit](RColorDialog& dialog) { dialog.EnterHexText(edit.GetText()); });
    RKeepShown(edit, [this, &edit] {
        const RString text = color.ToHexText();
        if (edit.GetText() != text) edit.SetText(text);
    });
}

void RColorDialog::AddSample() {
    auto& sample = Add<RColorBox>("color");
    sample.minimalClientSize = {32, 32};
    SetClientControl(&sample);
    RKeepShown(sample, [this, &sample] {
        sample.ownColor = color;
        sample.Invalidate();
    });
}

// --- What it does ----------------------------------------------------------------------------------------

void RColorDialog::SetColor(RColor newColor) {
    color = newColor;
    const RColor::HSV found = newColor.GetHSV();
    parts.value = found.value;
    if (found.value > 0) parts.saturation = found.saturation;
    if (found.saturation > 0) parts.hue = found.hue;
    Changed();
}

void RColorDialog::SetHSV(RColor::HSV newParts) {
    parts = newParts;
    color = RColor::FromHSV(parts, color.alpha);
    Changed();
}

void RColorDialog::Changed() {
    Refresh();
    PostChangeEvent();
}

// Words mean nothing: the text of the present color comes back.
void RColorDialog::EnterHexText(const RString& text) {
    RString digits = text.Trimmed();
    if (digits[0] == u'#') digits = digits.SubString(1);
    if (IsHexNumber(digits)) return SetColor(RColor::FromHexText(digits));
    Refresh();
}

void RColorDialog::Copy() const {
    RXMLItem item("RColor");
    item.SetText(color.ToHexText());
    item.SaveToClipboard(RRegisterClipboardFormat(clipboardFormat));
}

void RColorDialog::Paste() {
    RXMLItem item;
    if (item.LoadFromClipboard(RRegisterClipboardFormat(clipboardFormat))) EnterHexText(item.GetText());
}

std::optional<RColor> RAskColor(RControl& owner, RColor present, const std::function<void(RColor)>& show) {
    const RControlPointer living(&owner);
    RColorDialog dialog(owner, present);
    const auto showHere = [&](RColor tried) {
        if (living && show) show(tried);
    };
    dialog.onChange.Connect(&dialog, [&](RColorDialog& asking) { showHere(asking.GetColor()); });
    const bool isChosen = dialog.ShowModal() == RModalValue::Ok;
    if (isChosen && living) return dialog.GetColor();
    showHere(present);
    return {};
}
