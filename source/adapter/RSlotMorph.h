#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "adapter/RSlots.h"

class RAudioEffectPluginToAudioPluginAdapter;

// Mixes the settings of slots A to D. These slots are the corners of a square, and each point in it is a
// mixture of their parameters:
//
//     RSlotMorph morph(plugin);
//     morph.Mix(0.5, 0.5);  // equal parts of all four slots
//     morph.Undo();
//
// For the GUI thread. The plug-in must outlive this object. As soon as a song, a preset or another slot is
// loaded, all methods do nothing, because they would change the new settings. Only Undo still restores the
// slot, if another one is selected.
class RSlotMorph {
public:
    static constexpr int32_t cornerCount = 4;  // A is at the top left, B at the top right, C and D below

    // Reads the slots in another instance of the plug-in, so that the sound continues. This takes a moment.
    explicit RSlotMorph(RAudioEffectPluginToAudioPluginAdapter& morphedPlugin);

    void Mix(double x, double y);  // from 0 to 1, to the right and down
    void Undo();                   // restores the original settings: those before the first mixture

    // Selects slot E and replaces its settings with the mixture. The slot that was selected until then gets
    // its original settings back.
    void MoveToSlotE();

    bool IsOutdated() const noexcept;  // true after other settings have been loaded

private:
    struct Parameter {
        int32_t index;
        std::array<double, cornerCount> values;  // in each slot
    };
    void FindParameters();
    void PutMultiParametersFirst();

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    const RSlots::Stamp stamp;  // differs after other settings have been loaded
    RXMLItem originalSettings;
    std::vector<Parameter> parameters;
    bool hasMixed = false;
};
