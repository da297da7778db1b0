#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "adapter/RSlots.h"

// The actions of a "Random" button for something with settings: the plug-in, a band, a modulator. The last
// change can be undone, as long as no other settings have been loaded in their place.
//
//     RRandomizer randomizer = plugin.MakeBandRandomizer(2);
//     randomizer.Randomize(RRandomizer::Everything);
//     randomizer.Undo();
class RRandomizer {
public:
    enum Kind : int32_t { Mixture, Everything, ALittle };  // Mixture mixes the user's presets

    struct Target {
        std::function<void(Kind kind)> randomize;
        std::function<void(RXMLItem& settings)> save;
        std::function<void(RXMLItem& settings)> load;
        std::function<RSlots::Stamp()> getStamp;  // differs once other settings have been loaded
    };
    explicit RRandomizer(Target randomized) : target(std::move(randomized)) {}

    void Randomize(Kind kind);
    bool Undo();  // false when there is nothing to take back

    // Decides whether to use a mixture of presets with this weight. Returns false if there was nothing to
    // mix, and sometimes at random, so that settings come up that no preset has.
    static bool ChoosesMixture(int32_t weight);

private:
    Target target;
    std::optional<RXMLItem> before;
    RSlots::Stamp stamp;
};
