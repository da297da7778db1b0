#include "effect/RBandPass.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// Returns tan(pi cutoff / sample rate), computed from the poles.
double GetG(const RAudioFilters::Filter& design) {
    return std::sqrt((1 - design.negA1 - design.negA2) / (1 + design.negA1 - design.negA2));
}

// Returns whether the cutoff falls by more than two octaves.
bool FallsFar(const RAudioFilters::Filter& from, const RAudioFilters::Filter& to) {
    return GetG(to) < GetG(from) / 4;
}

}  // namespace

void RBandPass::Reset() noexcept {
    if (nextDesign) filters.SetDesign(*std::exchange(nextDesign, {}));
    fade.Finish();
    for (int32_t signal = 0; signal < maximalSignalCount; ++signal)
        Reset(signal);
}

void RBandPass::Reset(int32_t signal) noexcept {
    for (Filters* const each : {&filters, &oldFilters})
        for (Filters::Rows* const rows : {&each->highPasses, &each->lowPasses}) {
            auto& memory = (*rows)[signal / 4].filters[signal / 2 % 2].GetMemory();
            memory.w1[signal % 2] = memory.w2[signal % 2] = memory.w3[signal % 2] = 0;
        }
}

void RBandPass::SetDesign(const Design& design, int32_t fadeLength) noexcept {
    if (design == nextDesign.value_or(filters.design)) return;
    nextDesign = design;
    nextFadeLength = fadeLength;
    if (fadeLength == 0) Reset();
}

int32_t RBandPass::GetRun(int32_t count) noexcept {
    if (nextDesign && !fade.IsMoving()) {
        oldFilters = filters;
        filters.SetDesign(*std::exchange(nextDesign, {}));
        fade.Move(0, 0);
        fade.Move(1, nextFadeLength);
    }
    return fade.GetRun(count);
}

void RBandPass::Process(Signals signals, float limit, int32_t count) noexcept {
    if (!fade.IsMoving()) return filters.Process(signals, limit, count);
    std::array<std::array<float, RMaximalRun>, maximalSignalCount> memory;
    std::array<float*, maximalSignalCount> oldSignals;
    for (size_t i = 0; i < signals.size(); ++i) {
        oldSignals[i] = signals[i] ? memory[i].data() : nullptr;
        if (signals[i]) std::copy_n(signals[i], count, oldSignals[i]);
    }
    filters.Process(signals, limit, count);
    oldFilters.Process(std::span(oldSignals).first(signals.size()), limit, count);
    const auto [start, step] = fade.Advance(count);
    for (size_t i = 0; i < signals.size(); ++i)
        if (signals[i]) RCrossfade({1 - start, -step}, oldSignals[i], signals[i], count);
}

// Running filters keep their memory, which is converted to the new design. But if the cutoff falls far, the
// high sound in it would ring on as a low thump. So such a filter starts from silence while it fades in.
void RBandPass::Filters::SetDesign(const Design& newDesign) noexcept {
    const auto set = [](Rows& rows, const auto& old, const auto& next) {
        for (RFilterRow& row : rows)
            for (RTwoFilters& two : row.filters) {
                if (!old || (next && FallsFar(*old, *next))) two.Reset();
                if (next) two.SetDesign(*next);
            }
    };
    set(highPasses, design.highPass, newDesign.highPass);
    set(lowPasses, design.lowPass, newDesign.lowPass);
    design = newDesign;
}

// Processes four signals at a time, which takes little longer than one.
void RBandPass::Filters::Process(Signals signals, float limit, int32_t count) noexcept {
    if (!IsOn()) return;
    for (size_t row = 0; 4 * row < signals.size(); ++row) {
        std::array<float*, 4> four;
        std::array<float, RMaximalRun> silence;
        size_t found = 0;
        for (size_t i = 0; i < 4; ++i) {
            const size_t signal = 4 * row + i;
            const bool isUsed = signal < signals.size() && signals[signal];
            four[i] = isUsed ? signals[signal] : silence.data();
            found += isUsed;
        }
        if (found == 0) continue;
        if (found < 4) std::fill_n(silence.data(), count, 0.0f);

        std::array<RFilterRow*, 2> rows;
        int32_t rowCount = 0;
        if (design.highPass) rows[rowCount++] = &highPasses[row];
        if (design.lowPass) rows[rowCount++] = &lowPasses[row];
        RFilterSignals(rows.data(), rowCount, four.data(), limit, count);
    }
}
