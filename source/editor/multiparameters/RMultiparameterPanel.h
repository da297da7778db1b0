#pragma once

#include <optional>
#include <span>
#include <vector>

#include "gui/controls/RPanel.h"

class RAudioEffectPluginToAudioPluginAdapter;

// The simple editor beside the active presets: a large knob or button for each multiparameter that has a
// name, arranged in groups. Multiparameters whose name begins with * are hidden.
class RMultiparameterPanel final : public RPanel {
public:
    RMultiparameterPanel(RControl& newParent, const RString& newName,
                         RAudioEffectPluginToAudioPluginAdapter& editedPlugin);

private:
    struct Entry {
        int32_t index;
        RString name;
        RString group;
        RString info;
        bool isSwitch;
        bool operator==(const Entry&) const = default;
    };

    std::vector<Entry> FindEntries() const;  // in the order of their groups
    void Show();
    void Fill(const std::vector<Entry>& entries);
    void AddNote();
    RControl& AddGroup(const RString& group);
    void AddRow(RControl& area, std::span<const Entry> entries);
    void AddButton(RControl& cell, const Entry& entry);
    void AddKnob(RControl& cell, const Entry& entry);

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    std::optional<std::vector<Entry>> shown;
};
