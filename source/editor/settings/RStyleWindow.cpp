#include "editor/settings/RStyleWindow.h"

#include <array>

#include "foundation/RThrow.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/controls/values/RTracker.h"
#include "gui/dialogs/RFileDialog.h"
#include "gui/editors/colors/RColorButton.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "gui/presets/RColorPresetPictures.h"
#include "gui/presets/RPresetButtons.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"
#include "values/RUnitValues.h"

namespace {

// Labels of the user's main colours, by index.
constexpr std::array colorRoles{"General control background", "Control title background",
                                "Background of editors", "Highlight of selectors"};

RString WithIndex(const RString& name, size_t index) {
    return name + RString::FromUnsigned(index);
}

}  // namespace

// --- Its colors ------------------------------------------------------------------------------------------

RBaseStyleWindow::RBaseStyleWindow(RControl* newOwner, RBaseStyle& newStyle, Bare)
    : RWindow(newOwner, "RBaseStyleConfiguration", RTranslate("Style configuration")),
      style(newStyle),
      colors("RBaseStyleConfiguration", {.load = [this](RXMLItem& preset) { LoadColors(preset); },
                                         .save = [this](RXMLItem& preset) { SaveColors(preset); }}) {
    savesStateOfChildren = false;
    RStaleAnswerGuard::Set(*this, [] { return [] { return true; }; });  // no song changes the style
    RRemember(*this);
    RAddOkAndCancel(*this, {.cancel = [this] { Cancel(); }});
}

RBaseStyleWindow::RBaseStyleWindow(RControl* newOwner, RBaseStyle& newStyle)
    : RBaseStyleWindow(newOwner, newStyle, Bare()) {
    AddColors(*this);
    AddLayout<RLayoutHorizontal>();
    RAddButton(*this, "loaddef", "Load definition", {}, this, &RBaseStyleWindow::LoadDefinitionFile)
        .Help("<name>Load definition button</name> loads style resource from a file.");
    RAddButton(*this, "savedef", "Save definition", {}, this, &RBaseStyleWindow::SaveDefinitionFile)
        .Help("<name>Save definition button</name> saves current style resource into a file.");
}

namespace {

RFileQuestion AskForDefinition(const RString& title, bool isSaved) {
    return {.name = "BaseStyleLoadDialog",
            .title = title,
            .filters = {{"Style definition files", "rrf"}},
            .isSaved = isSaved};
}

}  // namespace

void RBaseStyleWindow::LoadDefinitionFile() {
    const std::optional<RString> path = RAskFile(*this, AskForDefinition("Load style definition", false));
    if (!path) return;
    auto before = std::make_shared<RMemoryStream>();
    style.SaveResources(*before);
    before->Seek(0);
    try {
        RStdFileStream file(*path, RFileMode::Read);
        style.Change([&] {
            style.LoadResources(file);
            GetSettings();  // throws if colours are missing
        });
    } catch (const RException&) {
        RThrow("Error loading specified style definition.");
    }
    if (!originalDefinition) originalDefinition = before;
}

void RBaseStyleWindow::SaveDefinitionFile() {
    if (const std::optional<RString> path = RAskFile(*this, AskForDefinition("Save style definition", true)))
        RFile::Save(*path, [this](RStream& file) { style.SaveResources(file); });
}

// --- Other settings --------------------------------------------------------------------------------------

RStyleWindow::RStyleWindow(RControl* newOwner)
    : RBaseStyleWindow(newOwner, dynamic_cast<RTexturedStyle&>(RStyle::GetDefault()), Bare()),
      style(dynamic_cast<RTexturedStyle&>(RStyle::GetDefault())) {
    AddLayout<RLayoutVertical>();
    RAddInfo(
        *this,
        "When you select different style, size of most controls will change. However some of the properties "
        "cannot be adjusted correctly, so the style will be fully updated after you restart the application.")
        .control.layoutRatio.y = 0;
    AddStyles();
    AddSizes();
    RPanel& panel = RAddPanel(*this, "colors", "Color settings");
    panel.layoutRatio.y = 0;
    AddColors(panel);
}

void RStyleWindow::AddStyles() {
    auto& list = Add<RListBox>("styles");
    list.SetCaption(RTranslate("Available styles"), RCaptionType::Small);
    list.minimalVisibleRows = 8;
    list.minimalClientSize.width = 300;
    for (const RString& name : style.GetStyleNames())
        list.AddItem(std::make_shared<RStringListBoxItem>(name));
    RPlaceInLayout(list);
    list.onSelectionChange.Connect(this, [&list](RStyleWindow& self) {
        RTry(self, [&] {
            const auto& chosen =
                dynamic_cast<RStringListBoxItem&>(*list.GetItems()[size_t(list.GetSelected())]);
            self.Set("Style", chosen.GetText());
        });
    });
    RUpdateOnRefresh(
        list, [this, &list] { list.SetSelected(list.FindItemByText(GetSettings().GetAttribute("Style"))); });
}

// A new size also changes the sliders themselves, so it is applied only when the mouse releases them.
void RStyleWindow::AddSizes() {
    RPanel& panel = RAddPanel(*this, "size", "Size");
    panel.layoutRatio.y = 0;
    for (const auto& [name, label, setting] :
         {std::array{"resizex", "X", "ResizeX"}, {"resizey", "Y", "ResizeY"}}) {
        const RString factor = RString::FromStaticText(setting);
        const auto value = std::make_shared<RValueStepPercents>(1.0, 0.8, 2.0);
        auto& tracker = panel.Add<RTracker>(RString::FromStaticText(name), value);
        RPlaceInLayout(tracker, RString::FromStaticText(label));
        const auto apply = [this, &tracker, value, factor] {
            if (!tracker.IsPressed()) Set(factor, RString::FromDouble(value->GetNumber(), 12));
        };
        RBind(tracker, *value, {{}, [apply](double) { apply(); }});
        tracker.onMouseReleased.Connect(this, [apply](RStyleWindow& self) { RTry(self, apply); });
        RUpdateOnRefresh(tracker, [this, &tracker, value, factor] {
            if (tracker.IsPressed()) return;
            value->Bind(GetSettings().GetAttribute(factor).ToDouble());
            tracker.Actualise();
        });
    }
}

void RBaseStyleWindow::AddColors(RControl& parent) {
    RAddPresetButtons(parent, colors, {.picture = &RMakeStylePresetPicture});
    parent.AddLayout<RLayoutGrid>(4);
    for (size_t index = 0; index < colorRoles.size(); ++index) {
        const RString setting = WithIndex("maincolor", index);
        RAddColor(parent, WithIndex("maincoloreditor", index), RString::FromStaticText(colorRoles[index]),
                  {[this, setting] { return RColor::FromHexText(GetSettings().GetAttribute(setting)); },
                   [this, setting](RColor color) { Set(setting, color.ToHexText()); }})
            .Help("<name>Color button</name> shows a color editor to configure particular color.")
            .control.minimalClientSize = {64, 32};
    }
}

// --- Changing the style ----------------------------------------------------------------------------------

RXMLItem RBaseStyleWindow::GetSettings() const {
    RXMLItem settings;
    style.StoreSettings(settings);
    return settings;
}

void RBaseStyleWindow::Set(const RString& setting, const RString& text) {
    RXMLItem settings = GetSettings();
    if (settings.GetAttribute(setting) == text) return;
    settings.SetAttribute(setting, text);
    Change(settings);
}

void RBaseStyleWindow::LoadColors(const RXMLItem& preset) {
    RXMLItem settings = GetSettings();
    for (size_t index = 0; index < colorRoles.size(); ++index)
        if (const RString* const color = preset.FindAttribute(WithIndex("value", index)))
            settings.SetAttribute(WithIndex("maincolor", index), RColor::FromHexText(*color).ToHexText());
    Change(settings);
}

void RBaseStyleWindow::SaveColors(RXMLItem& preset) const {
    const RXMLItem settings = GetSettings();
    for (size_t index = 0; index < colorRoles.size(); ++index)
        preset.SetAttribute(WithIndex("value", index), settings.GetAttribute(WithIndex("maincolor", index)));
}

void RBaseStyleWindow::Change(const RXMLItem& settings) {
    style.Change([&] { style.LoadSettings(settings); });
}

// Closes the window first, so that it closes even if the old settings can't be restored.
void RBaseStyleWindow::Cancel() {
    RBaseStyle& changed = style;
    const RXMLItem before = originalSettings;
    const auto definition = originalDefinition;
    CloseWithResult(RModalValue::Cancel);
    changed.Change([&] {
        if (definition) changed.LoadResources(*definition);
        changed.LoadSettings(before);
    });
}

void RConfigureStyle(RControl& owner) {
    auto& style = dynamic_cast<RBaseStyle&>(RStyle::GetDefault());
    if (dynamic_cast<RTexturedStyle*>(&style))
        RStyleWindow(&owner).ShowModal();
    else
        RBaseStyleWindow(&owner, style).ShowModal();
    style.SaveForUser();
}
