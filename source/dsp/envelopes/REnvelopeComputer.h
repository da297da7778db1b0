#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "dsp/envelopes/REnvelopeItem.h"

// Gives the values of an envelope. It remembers where it was asked last, so that it is fast when x changes by
// small steps. Building and asking are for one thread at a time: the owner's lock guards both. Until it is
// built the value is 0.
class REnvelopeComputer {
public:
    using Item = REnvelopeItem;

    // Throws for a curve of unknown type and then keeps the old curve. Allocates only for more points than
    // ever before, or than there is room for: hosts move envelopes while sound runs.
    void BuildFromPoints(const REnvelope& envelope);
    void Reserve(size_t pointCount);

    double GetValue(double x) noexcept {
        RewindTo(x);
        return GetValueForward(x);
    }
    // The two halves of GetValue, for those who know that x does not fall.
    void RewindTo(double x) noexcept {
        while (cursor > 0 && x < items[cursor - 1].end)
            --cursor;
    }
    double GetValueForward(double x) noexcept {
        MoveForward(x);
        return items[cursor].GetValue(x);
    }

    // The values at x, x + step, x + 2 step ...
    void RenderFloatBlock(float* dst, double x, double step, int32_t count) noexcept {
        Render(dst, x, step, count);
    }
    void RenderRange(double* dst, double x, double step, int32_t count) noexcept {
        Render(dst, x, step, count);
    }

    // From here on the value stays 0; beyond every x when it does not.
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
    size_t cursor = 0;  // the item that was asked last

    // Where BuildFromPoints works. They keep their memory for the next time.
    std::vector<Item> curves;
    std::vector<Item> built;
};
