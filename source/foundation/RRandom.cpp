#include "foundation/RRandom.h"

#include <atomic>

#include "foundation/RDateTime.h"
#include "platform/RClock.h"

namespace {

uint64_t MakeSeed() {
    const RDateTime now = RDateTime::Now();
    const auto microseconds = static_cast<uint64_t>(now.GetTotalSeconds() * 1'000'000 + now.time.fraction);
    return (microseconds + 1) * (microseconds * 2'882'400'018);
}

std::atomic<uint32_t> randomState = static_cast<uint32_t>(RClock::GetMilliseconds());
std::atomic<uint64_t> seedState = MakeSeed();

template <class T>
T Step(std::atomic<T>& state) {
    const T next = state.load(std::memory_order_relaxed) * 214'013 + 2'531'011;
    state.store(next, std::memory_order_relaxed);
    return next;
}

// The low bits of this generator repeat after a short time, so numbers are made from the upper half.
uint32_t GetUpperHalf() {
    return Step(randomState) >> 16;
}

constexpr uint32_t largest = 32'767;

}  // namespace

uint32_t RRandom::Next() noexcept {
    return Step(randomState);
}

void RRandom::SetState(uint32_t state) noexcept {
    randomState = state;
}

int32_t RRandom::GetIndex(int32_t count) noexcept {
    return static_cast<int32_t>(GetUpperHalf() % static_cast<uint32_t>(count));
}

bool RRandom::FlipCoin() noexcept {
    return GetUpperHalf() & 1;
}

double RRandom::GetUniform() noexcept {
    return (GetUpperHalf() & largest) * (1.0 / largest);
}

double RRandom::GetSymmetric() noexcept {
    return (static_cast<int32_t>(GetUpperHalf() & largest) - 16'383) * 0x1p-14;
}

uint64_t RRandomSeed::Next() noexcept {
    return Step(seedState);
}

void RRandomSeed::SetState(uint64_t state) noexcept {
    seedState = state;
}
