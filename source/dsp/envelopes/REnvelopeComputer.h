#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "dsp/envelopes/REnvelopeItem.h"

// Computes the values of an envelope. It remembers the last position, so it is fast if x changes in small
// steps. Not thread-safe: the owner's lock has to guard building and reading. At first, all values are 0.
class REnvelopeComputer {
public:
    using Item = REnvelopeItem;

    // Throws if a curve has an unknown type, and then keeps the old envelope. Only allocates for more points
    // than ever before or than reserved, because hosts automate envelopes while audio is running.
    void BuildFromPoints(const REnvelope& envelope);
    void Reserve(size_t pointCount);

    double GetValue(double x) noexcept {
        RewindTo(x);
        return GetValueForward(x);
    }
    // The two halves of GetValue. RewindTo can be left out if x hasn't decreased since the last call.
    void RewindTo(double x) noexcept {
        while (cursor > 0 && x < items[cursor - 1].end)
            --cursor;
    }
    double GetValueForward(double x) noexcept {
        MoveForward(x);
        return items[cursor].GetValue(x);
    }

    // Writes the values at x, x + step, x + 2 step ...
    void RenderFloatBlock(float* dst, double x, double step, int32_t count) noexcept {
        Render(dst, x, step, count);
    }
    void RenderRange(double* dst, double x, double step, int32_t count) noexcept {
        Render(dst, x, step, count);
    }

    // Returns the x from which on the value stays 0, or REnvelopeItem::noEnd if it doesn't.
    double GetZeroTailStart() const noexcept;

    // From left to right; the last one has no end.
    const std::vector<Item>& GetItems() const noexcept { return items; }

private:
    void MoveForward(double x) noexcept {
        while (cursor + 1 < items.size() && x >= items[cursor].end)
            ++cursor;
    }
    template <class Sample>
    void Render(Sample* dst, double x, double step, int32_t count) noexcept;

    std::vector<Item> items{Item::MakeConstant(Item::noEnd, 0)};
    size_t cursor = 0;  // the item that was used last

    // Working memory of BuildFromPoints, kept to avoid allocations.
    std::vector<Item> curves;
    std::vector<Item> newItems;
};
