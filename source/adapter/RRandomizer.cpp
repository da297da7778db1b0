#include "adapter/RRandomizer.h"

#include <utility>

#include "foundation/RRandom.h"

void RRandomizer::Randomize(Kind kind) {
    RXMLItem settings("settings");
    target.save(settings);
    target.randomize(kind);
    before = std::move(settings);
    stamp = target.getStamp();
}

bool RRandomizer::Undo() {
    if (!before || target.getStamp() != stamp) return false;
    RXMLItem settings = *std::exchange(before, {});
    target.load(settings);
    return true;
}

bool RRandomizer::ChoosesMixture(int32_t weight) {
    return weight > 1 && RRandom::GetIndex(weight) != 0;
}
