#include "adapter/RChance.h"

#include <utility>

#include "foundation/RRandom.h"

void RChance::Randomize(Kind kind) {
    RXMLItem present("settings");
    target.save(present);
    target.randomize(kind);
    before = std::move(present);
    stamp = target.getStamp();
}

bool RChance::Undo() {
    if (!before || target.getStamp() != stamp) return false;
    RXMLItem settings = *std::exchange(before, {});
    target.load(settings);
    return true;
}

bool RChance::TakesMixture(int32_t weight) {
    return weight > 1 && RRandom::GetIndex(weight) != 0;
}
