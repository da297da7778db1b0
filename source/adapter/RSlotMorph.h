#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "streams/xml/RXMLItem.h"

class RAudioEffectPluginToAudioPluginAdapter;

// Mixes the settings in the first four slots. These are the corners of a square, and each point in it is a
// mixture of their parameters:
//
//     RSlotMorph morph(plugin);
//     morph.Mix(0.5, 0.5);  // equal parts of all four
//     morph.Undo();
class RSlotMorph {
public:
    static constexpr size_t cornerCount = 4;  // top left, top right, bottom left, bottom right

    // Reads the slots with a copy of the plug-in, so that the sound isn't disturbed. This takes a moment.
    explicit RSlotMorph(RAudioEffectPluginToAudioPluginAdapter& morphedPlugin);

    void Mix(double x, double y);  // from 0 to 1, to the right and down
    void Undo();                   // to the settings before the first mixture

    // The mixture continues in the fifth slot, whose settings are lost. The current one gets its old settings
    // back.
    void MoveToNextSlot();

    // Returns true if a song or MIDI has loaded other settings meanwhile. Nothing here changes them then.
    bool IsOutdated() const noexcept;

private:
    struct Parameter {
        int32_t index;
        std::array<double, cornerCount> values;
    };
    void FindParameters();
    void PutMultiParametersFirst();

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    const int32_t loadCount;
    RXMLItem before;  // the settings
    std::vector<Parameter> parameters;
    bool hasMixed = false;
};
