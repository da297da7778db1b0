#pragma once

#include <array>
#include <vector>

#include "adapter/RBands.h"
#include "gui/controls/RPanel.h"
#include "gui/forms/RParameterRows.h"

class RBandGraph;
class RBandPanel;
class RGraphEditor;
class RLayoutSwitch;
class RPeakMeter;
class RPeakMeters;
class RSoundLevels;
class RTalvoreAudioEffectPlugin;
struct ROnGraphClickParams;

// Edits the bands: a graph to arrange them, their meters, the controls for all bands together, and the effect
// of the selected band. Follows all changes of the plug-in.
class RBandEditor final : public RPanel {
public:
    RBandEditor(RControl& newParent, const RString& newName, RTalvoreAudioEffectPlugin& editedPlugin,
                const RParameterRows& parameterRows, RSoundLevels& levels);

    void Select(int32_t band);
    int32_t& GetFirstChannel() noexcept;  // the first one that the meters show; can be changed

private:
    void AddMeters(RControl& area, RSoundLevels& levels);
    void AddGraph(RControl& area);
    void AddPanels();

    // When one of these changes, the graph is set up again. Values that the graph can follow by itself are
    // not included.
    struct Layout {
        bool showsPanoramas = false;
        std::vector<std::vector<bool>> toggles;  // of each band
        bool operator==(const Layout&) const = default;
    };
    Layout FindLayout() const;
    void Show();
    void ShowBands();
    void ShowSelected();
    void ShowPanel(int32_t band);
    const RPluginParameter& GetGain(int32_t band) const;  // or its panorama, whichever the graph shows

    void OnChanges();
    void OnClick(const ROnGraphClickParams& click);
    void OnRightClick(const ROnClickParams& click);

    RTalvoreAudioEffectPlugin& plugin;
    const RParameterRows& rows;

    RGraphEditor* graphEditor = nullptr;
    RBandGraph* graph = nullptr;
    RPeakMeters* meterRow = nullptr;
    std::array<RPeakMeter*, RBands::maximalCount> meters{};
    RControl* panelArea = nullptr;
    RLayoutSwitch* pages = nullptr;
    std::array<RBandPanel*, RBands::maximalCount> panels{};  // null: not shown so far, so not created

    Layout layout;
    int32_t selected = 0;  // by the user; in a slot with fewer bands, the last band is shown instead
};
