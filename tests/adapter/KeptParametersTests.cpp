// Every parameter that a host sees must be saved and loaded, except the triggers for the next preset.
#include <gtest/gtest.h>

#include "adapter/PlayedPlugin.h"

namespace {

// Gives each parameter a value that differs from the default and from those of its neighbours.
void SetAllParameters(RAudioPlugin& plugin) {
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index) {
        const bool isLimit = plugin.GetParameterID(index).FindNoCase("Band limit") == 0;
        const double value = isLimit ? index / 30.0 : (index * 37 % 64 + 1) / 100.0;
        const bool isOff = plugin.GetParameter(index) < 0.5;
        plugin.SetParameter(index, plugin.GetParameterType(index) == RParameterType::Switch ? isOff : value);
    }
}

std::vector<std::string> FindLost(const RAudioPlugin& plugin, const std::vector<double>& values) {
    std::vector<std::string> lost;
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index)
        if (std::abs(plugin.GetParameter(index) - values[static_cast<size_t>(index)]) > 1e-6 &&
            plugin.GetParameterID(index).FindNoCase("Preset trigger") < 0)
            lost.push_back(plugin.GetParameterID(index).ConvertToUTF8());
    return lost;
}

}  // namespace

TEST(AllParameters, AreSavedWithSongsSlotsAndPresets) {
    PlayedPlugin plugin;
    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(RBands::maximalCount); });
    SetAllParameters(*plugin);
    const std::vector<double> values = plugin->GetUserValues();

    RXMLItem song("song"), preset("preset");
    plugin->Store(RStoreContext::Save(song));
    plugin->SaveSettings(preset);
    PlayedPlugin tomorrow;
    tomorrow->Store(RStoreContext::Load(song));
    EXPECT_EQ(FindLost(*tomorrow, values), std::vector<std::string>());

    plugin->SelectSlot(1);
    EXPECT_GT(FindLost(*plugin, values).size(), 500u) << "another slot is as new";
    plugin->SelectSlot(0);
    EXPECT_EQ(FindLost(*plugin, values), std::vector<std::string>());

    plugin->SelectSlot(1);
    plugin->LoadPresetItem(preset);
    EXPECT_EQ(FindLost(*plugin, values), std::vector<std::string>());
}
