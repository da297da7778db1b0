#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "streams/xml/RXMLItem.h"

class RAudioEffectPluginToAudioPluginAdapter;

// Mixes what the first four slots hold. They are the corners of a square, and each point in it stands for a
// mixture of their parameters:
//
//     RSlotMorph morph(plugin);
//     morph.Mix(0.5, 0.5);  // all alike
//     morph.Undo();
class RSlotMorph {
public:
    static constexpr size_t cornerCount = 4;  // top left, top right, bottom left, bottom right

    // Reads them from a copy of the plug-in, so that nobody hears that. It takes a moment.
    explicit RSlotMorph(RAudioEffectPluginToAudioPluginAdapter& morphedPlugin);

    void Mix(double x, double y);  // from 0 to 1, to the right and down
    void Undo();                   // as it was before the first mixture

    // The mixture can go on in a slot behind the four, and the present one keeps what it had: in the first
    // one that nobody has changed. When there is none, it takes the place of what is in the next one.
    struct Destination {
        int32_t slot;
        bool isUnchanged;
    };
    Destination FindDestination() const;
    void MoveTo(const Destination& destination);

    // Other settings have been loaded meanwhile: a song, or a preset by MIDI. Then nothing here changes them.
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
