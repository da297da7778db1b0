#include "Pages.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/forms/RRows.h"
#include "values/RValueChoice.h"
#include "values/RValueNumber.h"

namespace {

struct Settings {
    RAtomicValue<bool> isOn = true;
    RAtomicValue<bool> isInverted = false;
    RAtomicValue<int32_t> channels = 1;
    RAtomicValue<int32_t> page = 0;
    RString name = "Echoes";
};

void FillSwitches(RPanel& panel, Settings& settings) {
    RAddPanelSwitch(panel, settings.isOn);
    RAddCaptionSwitch(panel, "learn", "Learn", {}, settings.isInverted);
    RAddOption(panel, "tablet", "Tablet mode",
               "Enables better support for tablets at the expense of worse support for mouse.",
               settings.isOn);
    RAddCheckBox(panel, "invert", "Invert", settings.isInverted);
    RAddSwitch(panel, "hold", "Hold", RStdIcon::Pencil, settings.isInverted);
    RAddButton(panel, "reset", "Reset", RStdIcon::Delete, [&settings] {
        settings.isInverted = false;
        settings.channels = 1;
    }).EnableWhile([&settings] { return settings.isInverted || settings.channels != 1; });
}

void FillValues(RPanel& panel, Settings& settings) {
    RAddEdit(
        panel, "name", "Name",
        {[&settings] { return settings.name; }, [&settings](const RString& name) { settings.name = name; }});
    RAddValue<RSwitcher>(
        panel, "switcher", "Channels",
        std::make_shared<RValueList>(settings.channels.Link(), RStringList{"Left + Right", "Left", "Right"}));
    RAddValue<RTracker>(panel, "tracker", "The same",
                        std::make_shared<RValueNumber<int32_t>>(settings.channels.Link(), 0, 2));
}

void FillRows(RControl& page) {
    auto& settings = Keep<Settings>(page);
    page.AddLayout<RLayoutGrid>(2);
    FillSwitches(RAddPanel(page, "switches", "Switches", "<name>Switches</name> are on or off."), settings);
    FillValues(RAddPanel(page, "values", "Values", {}, RCaptionType::Normal), settings);

    RPanel& choices = RAddPanel(page, "choices", "Channel mode");
    const char* const names[] = {"Left + Right", "Left", "Right"};
    for (int32_t index = 0; index < 3; ++index)
        RAddChoice(choices, "choice" + RString::FromInteger(index), RString::FromCText(names[index]),
                   "Default setting for stereo (or mono) processing.", settings.channels, index);

    const RPages pages = RAddPages(RAddPanel(page, "pages"), "tabs", settings.page);
    RAddInfo(pages.Add("normal", "Normal"), "A text that is long enough to wrap where there is little room.");
    FillValues(pages.Add("random", "Random"), settings);
}

constexpr Page pages[] = {{"rows", FillRows}};

}  // namespace

std::span<const Page> GetFormPages() {
    return pages;
}
