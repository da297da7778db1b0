#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <vector>

#include "plugin/parameters/RHostParameters.h"

// Within a long block, parameters glide from their values in the block before to those that were set since,
// instead of jumping where the block begins. They move between its parts:
//
//     if (glides.Begin(1024)) ...  // the block is worth cutting
//     process(256); glides.Advance(256); process(256); ...
//     glides.End();
class RParameterGlides {
public:
    // Finds the parameters that can glide. Allocates.
    void Prepare(const RHostParameters& parameters);

    // On any thread. After a value was set, by whomever:
    void NoteChange(int32_t parameter) noexcept {
        changes[GetWord(parameter)].fetch_or(uint64_t{1} << parameter % 64, std::memory_order_release);
    }
    // After many were set at once, as by a preset: the next block begins with them.
    void Skip() noexcept { isSkipping = true; }
    // Whether either has happened since Begin.
    bool HasChanged(int32_t parameter) const noexcept {
        return isSkipping || (changes[GetWord(parameter)] >> parameter % 64 & 1) != 0;
    }

    // On the audio thread. True when anything glides. With no frames to glide in, parameters jump.
    bool Begin(int32_t frames);
    bool Advance(int32_t frames);  // false at the end of the block, where nothing moves any more
    void End();
    // Within a block: this one has another value, and that counts at once.
    void Jump(int32_t parameter, double value);

private:
    struct Parameter {
        RHostParameters::Place place;
        double reached = 0;  // by the sound
        double step = 0;     // for each frame; 0: it does not move
    };

    static constexpr size_t wordCount = 32;
    static size_t GetWord(int32_t parameter) { return static_cast<size_t>(parameter) / 64 % wordCount; }
    Parameter* Find(int32_t parameter);
    void FollowChange(int32_t parameter, int32_t frames);

    std::vector<Parameter> gliding;
    std::vector<int32_t> placeInGliding;  // of each parameter of the host; -1: it cannot glide
    std::vector<Parameter*> moving;
    int32_t framesLeft = 0;

    // A bit for each parameter. Those 2,048 apart share one, and are looked at together.
    std::array<std::atomic<uint64_t>, wordCount> changes{};
    std::atomic<bool> isSkipping = true;
};
