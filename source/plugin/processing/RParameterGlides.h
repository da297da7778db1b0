#pragma once

#include <cstdint>
#include <vector>

#include "plugin/parameters/RHostParameters.h"
#include "plugin/processing/RChangedParameters.h"

// Within a long block, parameters glide from their values in the block before to those that were set since,
// instead of jumping where the block begins. They move between its parts:
//
//     if (glides.Begin(1024)) ...  // the block is worth cutting
//     process(256); glides.Advance(256); process(256); ...
//     glides.End();
class RParameterGlides {
public:
    explicit RParameterGlides(RChangedParameters& changedParameters) : changed(changedParameters) {}

    // Finds the parameters that can glide. Allocates.
    void Prepare(const RHostParameters& parameters);

    // On the audio thread. True when anything glides. With no frames to glide in, parameters jump, and so
    // they do when all were set.
    bool Begin(int32_t frames);
    bool Advance(int32_t frames);  // false at the end of the block, where nothing moves any more
    void End();
    // Within a block: this one has another value, and that counts at once.
    void Jump(int32_t parameter, double value);

private:
    struct Parameter {
        RHostParameters::Entry entry;
        double reached = 0;  // by the sound
        double step = 0;     // for each frame; 0: it does not move
    };

    Parameter* Find(int32_t parameter);
    void FollowChange(int32_t parameter, int32_t frames);

    RChangedParameters& changed;
    std::vector<Parameter> gliding;
    std::vector<int32_t> placeInGliding;  // of each parameter of the host; -1: it cannot glide
    std::vector<Parameter*> moving;
    int32_t framesLeft = 0;
};
