#include "gui/presets/RPresetButtons.h"

#include <utility>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RPluginParameters.h"
#include "gui/forms/RRows.h"
#include "gui/presets/RPresetWindow.h"
#include "presets/RPresetManager.h"
#include "streams/xml/RXMLItemIterator.h"

namespace {

void AddPreset(RControl& owner, RPresetManager& presets, bool hasName) {
    const std::optional<RString> name = hasName ? RAskPresetName(owner, 0) : RString();
    if (name) presets.AddCurrentAsPreset(*name);
}

// Shows a menu of the presets that are in no folder.
void ShowPresetMenu(RControl& owner, RPresetManager& presets, const RPresetPicture& picture) {
    std::shared_ptr<const RXMLItem> file;
    try {
        file = presets.GetStore().Read();
    } catch (const RException&) {
        return RShowPresets(owner, presets, picture);  // the window tells what is wrong
    }
    auto& menu = RHoldWindow<RMenu>(owner).Make(&owner);
    const auto choose = [&owner](RMenuItem& item, std::function<void()> work) {
        item.onChosen.Connect(&owner, [work = std::move(work)](RControl& target) { RTry(target, work); });
    };
    RXMLItemIterator items(*file, "preset");
    while (const RXMLItem* const preset = items.Next()) {
        RContentDataRef content = RMakePresetContent(*preset, picture, menu);  // can be empty
        content.Change().alignment = RAlignment::LeftCenter;
        choose(menu.AddItem(std::move(content)),
               [file, preset, &presets] { presets.LoadPreset(*preset, false); });
    }

    const auto addRow = [&](const RString& title, const RString& info, RStdIcon icon) -> RMenuItem& {
        return menu.AddItem(RTranslate(title), RTranslate(info), icon, 0);
    };
    choose(addRow("Add", "Saves the current settings as a new preset.", RStdIcon::Add),
           [&owner, &presets, hasName = !picture] { AddPreset(owner, presets, hasName); });
    choose(addRow("Edit", "Shows a preset editor providing additional features.", RStdIcon::Process),
           [&owner, &presets, picture] { RShowPresets(owner, presets, picture); });
    addRow("Close", "Closes this menu.", RStdIcon::Close);
    menu.ShowModeless();
}

}  // namespace

void RShowPresets(RControl& owner, RPresetManager& presets, const RPresetPicture& picture) {
    RHoldWindow<RPresetWindow>(owner).Make(&owner, presets, picture).ShowModeless();
}

RRow RAddPresetButtons(RControl& captionedControl, RPresetManager& presets,
                       const RPresetButtonOptions& options) {
    if (options.hasRandom)
        RAddCaptionButton(captionedControl, "Random", "Random", {},
                          [&presets] { presets.GenerateRandomSettingsFromPresets(); })
            .Help("<name>Random button</name> generates random settings using existing presets.")
            .EndGroup();

    const auto open = [&captionedControl, &presets, picture = options.picture,
                       opensMenu = options.opensMenu] {
        if (opensMenu)
            ShowPresetMenu(captionedControl, presets, picture);
        else if (RControl::GetKeyState() & RSystemEvent::Control)
            presets.LoadRandomPreset();
        else
            RShowPresets(captionedControl, presets, picture);
    };
    const RRow button =
        RAddCaptionButton(captionedControl, "presetbutton",
                          options.isCompact ? RString() : RString("Presets"), RStdIcon::Process, open);
    button.Help(
        "<name>Presets button</name> displays a window where you can load and manage available presets. Hold "
        "<control>Ctrl</control> to load a random preset instead.");
    if (options.isCompact) {
        button.EndGroup();
    } else {
        const auto step = [&presets](int32_t offset) {
            return [&presets, offset] { presets.LoadPresetByOffset(offset); };
        };
        RAddCaptionButton(captionedControl, "presetprevious", {}, RStdIcon::Left, step(-1))
            .Help("<name><img icon=left> button</name> loads previous preset.");
        RAddCaptionButton(captionedControl, "presetnext", {}, RStdIcon::Right, step(1))
            .Help("<name><img icon=right> button</name> loads next preset.")
            .EndGroup();
    }
    presets.presetLoaded.Connect(&captionedControl.GetWindow(), &RWindow::Refresh);
    return button;
}

void RAddGroupPresets(const RPluginParameters& panel, RPlugin& effect, const RPluginParameter& group,
                      const RString& name) {
    constexpr int32_t groupTag = 0x50726547;  // "PreG": presets of a group, tagged to its panel
    auto presets = std::make_unique<RPresetManager>(
        name,
        RPresetManager::Target{
            .load = [&effect, &group](RXMLItem& settings) { effect.LoadParameterGroup(group, settings); },
            .save = [&effect, &group](RXMLItem& settings) { effect.SaveParameterGroup(group, settings); }});
    RControl& captionedControl = *panel.FindControl(group);
    RAddPresetButtons(captionedControl, *presets, {.hasRandom = true, .isCompact = true});
    captionedControl.tags.Set(groupTag, std::move(presets));
}
