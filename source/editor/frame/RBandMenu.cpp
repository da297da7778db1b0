#include "editor/frame/RBandMenu.h"

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/frame/RBandEditor.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RShowMenu.h"
#include "streams/RClipboard.h"

namespace {

// The commands of the menu. Those for its band have to check whether the band still exists, because it may
// have been deleted while the menu was open.
class Commands {
public:
    Commands(RBandEditor& bandEditor, RTalvoreAudioEffectPlugin& editedPlugin, int32_t newBand)
        : editor(bandEditor), plugin(editedPlugin), band(newBand), guard(editor) {}

    void Insert(double logFrequency, bool isBelow) const {
        if (!Exists() || plugin.GetBands().Count() == RBands::maximalCount) return;
        plugin.ChangeBands([&](RBands& bands) { bands.Insert(band, logFrequency, isBelow); });
        editor.Select(isBelow ? band : band + 1);
    }
    void Delete() const {
        if (!Exists() || plugin.GetBands().Count() == 1) return;
        plugin.ChangeBands([&](RBands& bands) { bands.Delete(band); });
    }

    void Copy() const {
        RXMLItem layout("Settings");
        plugin.GetBands().SaveLayout(layout);
        layout.SaveToClipboard(GetFormat());
    }
    void Paste() const {
        RXMLItem layout("Settings");
        if (layout.LoadFromClipboard(GetFormat()))
            plugin.ChangeBands([&](RBands& bands) { bands.LoadLayout(layout); });
    }

    void Toggle(RBandToggle toggle) const {
        if (!Exists()) return;
        RToggleBand(editor, plugin, band, toggle);
    }
    void Expand() const {
        if (!Exists()) return;
        plugin.ChangeBands(
            [&](RBands& bands) { bands.SetExpanded(bands.GetExpanded() == band ? -1 : band); });
    }

    void Reset(RPluginParameter RBand::*parameter) const {
        if (Exists()) Reset(parameter, band, band + 1);
    }
    void ResetAll(RPluginParameter RBand::*parameter, const RString& question) const {
        if (RConfirm(editor, question)) Reset(parameter, 0, RBands::maximalCount);
    }
    void SetDefault(int32_t count) const {
        const RString question =
            RTranslate("Are you sure you want to clear current band settings and create {0} default bands?");
        if (!RConfirm(editor, RFormat(question, count))) return;
        plugin.ChangeBands([&](RBands& bands) { bands.SetDefault(count); });
        editor.Select(count / 2);
    }
    void EditPanoramas() const {
        plugin.ChangeMix([](RMixSettings& mix) { mix.isEditingPanorama = !mix.isEditingPanorama; });
    }

private:
    static int32_t GetFormat() { return RRegisterClipboardFormat("RMultiBandBandSettings"); }
    bool Exists() const { return guard.Check() && band < plugin.GetBands().Count(); }
    void Reset(RPluginParameter RBand::*parameter, int32_t first, int32_t end) const {
        plugin.ChangeBands([&](RBands& bands) {
            for (int32_t index = first; index < end; ++index)
                (bands[index].*parameter).value.Set(0);
        });
    }

    RBandEditor& editor;
    RTalvoreAudioEffectPlugin& plugin;
    int32_t band;
    RStaleAnswerGuard guard;
};

}  // namespace

void RToggleBand(RBandEditor& editor, RTalvoreAudioEffectPlugin& plugin, int32_t band, RBandToggle toggle) {
    plugin.ChangeBands([&](RBands& bands) {
        switch (toggle) {
            case RBandToggle::Mute:
                bands[band].isMuted = !bands[band].isMuted;
                break;
            case RBandToggle::Solo:
                bands.SetSoloed(band, !bands.IsSoloed(band));
                break;
            case RBandToggle::Bypass:
                bands[band].isBypassed = !bands[band].isBypassed;
                break;
        }
    });
    if (toggle == RBandToggle::Solo && plugin.GetBands().IsSoloed(band)) editor.Select(band);
}

void RShowBandMenu(RBandEditor& editor, RTalvoreAudioEffectPlugin& plugin, int32_t band,
                   double logFrequency) {
    const RBands& bands = plugin.GetBands();
    const Commands commands(editor, plugin, band);
    const auto toggle = [&](const char* on, const char* off, bool isOn, RStdIcon icon,
                            RBandToggle bandToggle) {
        return RMenuRow{.title = RString::FromStaticText(isOn ? off : on), .icon = icon, .choose = [=] {
                            commands.Toggle(bandToggle);
                        }};
    };
    std::vector<RMenuRow> rows{
        {.title = "Insert band (before)",
         .icon = RStdIcon::Plus,
         .choose = [=] { commands.Insert(logFrequency, true); },
         .isEnabled = bands.Count() < RBands::maximalCount},
        {.title = "Insert band (after)",
         .icon = RStdIcon::Plus,
         .choose = [=] { commands.Insert(logFrequency, false); },
         .isEnabled = bands.Count() < RBands::maximalCount},
        {.title = "Delete band",
         .icon = RStdIcon::Minus,
         .choose = [=] { commands.Delete(); },
         .isEnabled = bands.Count() > 1},
        {},
        {"Copy bands", {}, RStdIcon::ClipboardCopy, [=] { commands.Copy(); }},
        {"Paste bands", {}, RStdIcon::ClipboardPaste, [=] { commands.Paste(); }},
        {},
        toggle("Solo band", "Unsolo band", bands.IsSoloed(band), RStdIcon::Play, RBandToggle::Solo),
        toggle("Mute band", "Unmute band", bands[band].isMuted, RStdIcon::Pause, RBandToggle::Mute),
        toggle("Bypass band", "Unbypass band", bands[band].isBypassed, RStdIcon::Process,
               RBandToggle::Bypass),
        {},
        {"Reset input gain", {}, RStdIcon::Process, [=] { commands.Reset(&RBand::gain); }},
        {"Reset input gain of all bands",
         {},
         RStdIcon::Process,
         [=] { commands.ResetAll(&RBand::gain, "Are you sure you want to reset gain of all bands?"); }},
        {},
        {.title = "Edit input panorama",
         .choose = [=] { commands.EditPanoramas(); },
         .isChecked = plugin.GetMix().isEditingPanorama},
        {"Reset input panorama", {}, RStdIcon::Process, [=] { commands.Reset(&RBand::panorama); }},
        {"Reset input panorama of all bands",
         {},
         RStdIcon::Process,
         [=] {
             commands.ResetAll(&RBand::panorama, "Are you sure you want to reset panorama of all bands?");
         }},
        {},
        {.title = "Expand band",
         .choose = [=] { commands.Expand(); },
         .isChecked = bands.GetExpanded() == band},
        {}};
    for (int32_t count = 1; count <= RBands::maximalCount; ++count)
        rows.push_back({RFormat(RTranslate("Default {0} bands"), count), {}, RStdIcon::Process, [=] {
                            commands.SetDefault(count);
                        }});
    RShowMenu(editor, rows);
}
