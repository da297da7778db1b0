#pragma once

#include <cstdint>
#include <vector>

#include "plugin/parameters/RHostParameters.h"
#include "plugin/processing/RChangedParameters.h"

// Moves parameters smoothly within a long block, from their values in the last block to those set since, so
// that they don't jump at its start. They move between the parts of the block:
//
//     if (glides.Begin(1024)) ...  // split the block
//     process(256); glides.Advance(256); process(256); ...
//     glides.End();
class RParameterGlides {
public:
    explicit RParameterGlides(RChangedParameters& changedParameters) : changed(changedParameters) {}

    // Finds the parameters that can glide. Allocates.
    void Prepare(const RHostParameters& parameters);

    // Call on the audio thread. Returns true if anything glides. Parameters jump if `frames` is 0, or if all
    // of them were set at once.
    bool Begin(int32_t frames);
    void Advance(int32_t frames);
    void End();
    // Call when a parameter gets a value within the block that applies at once.
    void Jump(int32_t parameter, double value);

private:
    struct Parameter {
        RHostParameters::Entry entry;
        double current = 0;  // the value that the sound has now
        double step = 0;     // for each frame; 0: it does not move
    };

    Parameter* Find(int32_t parameter);
    void FollowChange(int32_t parameter, int32_t frames);

    RChangedParameters& changed;
    std::vector<Parameter> gliding;
    std::vector<int32_t> glideIndexes;  // of each parameter of the host; -1: it cannot glide
    std::vector<Parameter*> moving;
    int32_t framesLeft = 0;
};
