#include "editor/frame/RAddActivePresets.h"

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "adapter/RSoundLevels.h"
#include "editor/frame/RSettingsTabs.h"
#include "editor/multiparameters/RMultiparameterPanel.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/controls/scrolling/RScroller.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RPeakMeter.h"

namespace {

void AddNames(RControl& simple, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    constexpr int32_t rowHeight = 44;
    const RActivePresets& presets = plugin.GetActivePresets();
    simple.AddLayout<RLayoutLeft>();
    RAddSwitch(simple, "Edit", "Edit", RStdIcon::Process,
               {[&presets] { return presets.isWholeEditorShown; },
                [&plugin](double isOn) { plugin.ShowWholeEditor(isOn != 0); }})
        .control.layoutRatio.y = 0;

    std::vector<RString> names;
    for (int32_t preset = 0; preset < presets.Count(); ++preset)
        names.push_back(presets.GetName(preset));
    auto& scroller = simple.Add<RScroller>("Presets", RStretch{false, true}, RControlType::Empty);
    RPlaceInLayout(scroller);
    auto& tabs = scroller.contents.Add<RSettingsTabs>("Selector", std::move(names));
    tabs.minimalClientSize = {170, presets.Count() * rowHeight};
    scroller.contents.AddLayout<RLayoutTop>().AddControl(tabs);
    RBind(tabs, {[&presets] { return presets.current; },
                 [&plugin](double preset) { plugin.LoadActivePreset(static_cast<int32_t>(preset)); }});
}

void AddMeters(RControl& simple, const RAudioEffectPluginToAudioPluginAdapter& plugin, RSoundLevels& levels) {
    constexpr int32_t maximalChannels = 8, gap = 2;
    auto& meters = simple.Add<RPeakMeters>("Meters", maximalChannels, true);
    meters.countChannels = [&levels] { return levels.GetChannelCount(); };
    meters.SetHelp(RTranslate(
        "<name>Meters panel</name> contains a powerful metering system for up to 8 surround channels. The "
        "meter always shows actual channels being processed, thus in M/S mode, it shows mono and stereo "
        "channels. Each of the meters contains a box with maximum value. Click on the box to reset the "
        "value. <p><value>In</value> shows an input peak meter. <p><value>Out</value> shows an output peak "
        "meter. It is recommended to keep the output below 0dB."));
    const bool hasReduction = plugin.GetEffectHost().GetDescription().reportsGainReduction;
    if (hasReduction) {
        meters.AddReductionScale(false);
        meters.AddMeter("R", levels.Get(RSoundListener::GainReduction), RPeakMeter::ReductionInDecibels);
        meters.AddSpace(gap);
    }
    meters.AddScale(false);
    meters.AddMeter("In", levels.Get(RSoundListener::Input));
    meters.AddSpace(gap);
    if (plugin.GetInputChannelNames().Count() == 2 * plugin.GetGroupChannels()) {
        meters.AddMeter("Side", levels.Get(RSoundListener::SideChain));
        meters.AddSpace(gap);
    }
    meters.AddMeter("Out", levels.Get(RSoundListener::Output));
    if (!hasReduction) meters.AddScale(true);
    meters.Actualise();  // shows as many channels as there are now
    simple.AddLayout<RLayoutRight>().AddControl(meters);
}

}  // namespace

RControl& RAddActivePresets(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin,
                            RSoundLevels& levels) {
    auto& simple = parent.Add<RPanel>("ActivePresets", false);
    AddNames(simple, plugin);
    constexpr int32_t border = 10;
    simple.AddLayout<RLayoutOccupyBorder>(border, border, border, border);
    AddMeters(simple, plugin, levels);
    simple.SetClientControl(&simple.Add<RMultiparameterPanel>("Editors", plugin));

    auto& whole = parent.Add<RPanel>("ActivePresetsEditor", false);
    auto& pages = parent.AddLayout<RLayoutSwitch>();
    pages.AddControl(simple);
    pages.AddControl(whole);
    RUpdateOnRefresh(parent, [&plugin, &pages, &simple, &whole] {
        RPanel& visiblePanel = plugin.GetActivePresets().isWholeEditorShown ? whole : simple;
        if (!visiblePanel.IsVisible()) pages.SelectControl(&visiblePanel);
    });
    return whole;
}
