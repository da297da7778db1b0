#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "adapter/RSlots.h"

// What a "Random" button does with something that has settings: the plug-in, a band, a modulator. It is taken
// back once, as long as nothing else has come to the place of these settings.
//
//     RChance chance = plugin.MakeBandChance(2);
//     chance.Randomize(RChance::Everything);
//     chance.Undo();
class RChance {
public:
    enum Kind : int32_t { Mixture, Everything, ALittle };  // a mixture is one of the user's presets

    struct Target {
        std::function<void(Kind kind)> randomize;
        std::function<void(RXMLItem& settings)> save;
        std::function<void(RXMLItem& settings)> load;
        std::function<RSlots::Stamp()> getStamp;  // another one when other settings have come there
    };
    explicit RChance(Target randomized) : target(std::move(randomized)) {}

    void Randomize(Kind kind);
    bool Undo();  // false when there is nothing to take back

    // The weight is that of a mixture of presets. Now and then, something that no preset has is better, and
    // always when there is nothing to mix.
    static bool TakesMixture(int32_t weight);

private:
    Target target;
    std::optional<RXMLItem> before;
    RSlots::Stamp stamp;
};
