#include "editor/settings/RStyleWindow.h"

#include <array>

#include "foundation/texts/RStringList.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/colors/RColorButton.h"
#include "gui/forms/RAnswers.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RRows.h"
#include "gui/presets/RColorPresetPictures.h"
#include "gui/presets/RPresetBar.h"
#include "values/RUnitValues.h"

namespace {

// What the user's main colors are for, by their index.
constexpr std::array colorRoles{"General control background", "Control title background",
                                "Background of editors", "Highlight of selectors"};

RString WithIndex(const RString& name, size_t index) {
    return name + RString::FromUnsigned(index);
}

}  // namespace

RStyleWindow::RStyleWindow(RControl* newOwner)
    : RWindow(newOwner, "RBaseStyleConfiguration", RTranslate("Style configuration")),
      style(dynamic_cast<RTexturedStyle&>(RStyle::GetDefault())),
      colors("RBaseStyleConfiguration", {.load = [this](RXMLItem& preset) { LoadColors(preset); },
                                         .save = [this](RXMLItem& preset) { SaveColors(preset); }}) {
    for (RWindow* const each : GetAll())
        if (each->IsOpen()) sizesBefore.emplace_back(each, each->GetSize());
    savesStateOfChildren = false;
    RRemember(*this);
    RAddOkAndCancel(*this, {.takeBack = [this] { Cancel(); }});
    AddLayout<RLayoutVertical>();
    RAddInfo(
        *this,
        "When you select different style, size of most control will change. However some of the properties "
        "cannot be adjusted correctly, so the style will be fully updated after you restart the application.")
        .control.layoutRatio.y = 0;
    AddStyles();
    AddSizes();
    AddColors();
}

void RStyleWindow::AddStyles() {
    auto& list = Add<RListBox>("styles");
    list.SetCaption(RTranslate("Available styles"), RCaptionType::Small);
    list.minimalVisibleRows = 8;
    list.minimalClientSize.width = 300;
    for (const RString& name : style.GetStyleNames())
        list.AddItem(std::make_shared<RStringListBoxItem>(name));
    RPlace(list);
    list.onSelectionChange.Connect(this, [&list](RStyleWindow& self) {
        RTry(self, [&] {
            const auto& chosen =
                dynamic_cast<RStringListBoxItem&>(*list.GetItems()[size_t(list.GetSelected())]);
            self.Set("Style", chosen.GetText());
        });
    });
    RKeepShown(list,
               [this, &list] { list.SetSelected(list.FindItemByText(GetSettings().GetAttribute("Style"))); });
}

// They change the size of the sliders as well: those wait until the mouse lets them go.
void RStyleWindow::AddSizes() {
    RPanel& panel = RAddPanel(*this, "size", "Size");
    panel.layoutRatio.y = 0;
    for (const auto& [name, label, setting] :
         {std::array{"resizex", "X", "ResizeX"}, {"resizey", "Y", "ResizeY"}}) {
        const RString factor = RString::FromStaticText(setting);
        const auto value = std::make_shared<RValueStepPercents>(1.0, 0.8, 2.0);
        auto& tracker = panel.Add<RTracker>(RString::FromStaticText(name), value);
        RPlace(tracker, RString::FromStaticText(label));
        const auto apply = [this, &tracker, value, factor] {
            if (!tracker.IsPressed()) Set(factor, RString::FromDouble(value->GetNumber(), 12));
        };
        RBind(tracker, *value, {{}, [apply](double) { apply(); }});
        tracker.onMouseFreed.Connect(this, [apply](RStyleWindow& self) { RTry(self, apply); });
        RKeepShown(tracker, [this, &tracker, value, factor] {
            if (tracker.IsPressed()) return;
            value->Bind(GetSettings().GetAttribute(factor).ToDouble());
            tracker.Actualise();
        });
    }
}

void RStyleWindow::AddColors() {
    RPanel& panel = RAddPanel(*this, "colors", "Color settings");
    panel.layoutRatio.y = 0;
    RAddPresetButtons(panel, colors, {.picture = &RMakeStylePresetPicture});
    panel.AddLayout<RLayoutGrid>(4);
    for (size_t index = 0; index < colorRoles.size(); ++index) {
        const RString setting = WithIndex("maincolor", index);
        RAddColor(panel, WithIndex("maincoloreditor", index), RString::FromStaticText(colorRoles[index]),
                  {[this, setting] { return RColor::FromHexText(GetSettings().GetAttribute(setting)); },
                   [this, setting](RColor color) { Set(setting, color.ToHexText()); }})
            .Help("<name>Color button</name> shows a color editor to configure particular color.")
            .control.minimalClientSize = {64, 32};
    }
}

// --- What they change ------------------------------------------------------------------------------------

RXMLItem RStyleWindow::GetSettings() const {
    RXMLItem settings;
    style.StoreSettings(settings);
    return settings;
}

void RStyleWindow::Set(const RString& setting, const RString& text) {
    RXMLItem settings = GetSettings();
    if (settings.GetAttribute(setting) == text) return;
    settings.SetAttribute(setting, text);
    style.Change(settings);
}

void RStyleWindow::LoadColors(const RXMLItem& preset) {
    RXMLItem settings = GetSettings();
    for (size_t index = 0; index < colorRoles.size(); ++index)
        if (const RString* const color = preset.FindAttribute(WithIndex("value", index)))
            settings.SetAttribute(WithIndex("maincolor", index), RColor::FromHexText(*color).ToHexText());
    style.Change(settings);
}

void RStyleWindow::SaveColors(RXMLItem& preset) const {
    const RXMLItem settings = GetSettings();
    for (size_t index = 0; index < colorRoles.size(); ++index)
        preset.SetAttribute(WithIndex("value", index), settings.GetAttribute(WithIndex("maincolor", index)));
}

// It closes whatever becomes of the settings.
void RStyleWindow::Cancel() {
    RTexturedStyle& changed = style;
    const RXMLItem before = settingsBefore;
    const auto sizes = sizesBefore;
    CloseWithResult(RModalValue::Cancel);
    changed.Change(before);
    for (const auto& [window, size] : sizes)
        if (window) window->SetSize(size);
}

void RConfigureStyle(RControl& owner) {
    auto& style = dynamic_cast<RTexturedStyle&>(RStyle::GetDefault());
    RStyleWindow(&owner).ShowModal();
    style.SaveForUser();
}
