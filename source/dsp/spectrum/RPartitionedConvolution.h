#pragma once

#include <array>
#include <cstdint>

#include "dsp/spectrum/RFftRealHolder.h"

// How filters with hundreds of taps are applied here: as products of spectra, a hop of sound at a time. What
// comes in during one hop is worked on during the next, in small tasks while the frames go by, and leaves
// during the one after that. So no block pays for a whole hop: that would be felt when many instances, which
// a host starts together, do so in the same block.
//
// Let X be the spectrum of the last two hops, X' what it was a hop ago, and K0 and K1 the spectra of the
// first and the second half of the taps, each with zeros in place of the other. K0 X + K1 X', transformed
// back, is the filtered sound of the last hop: the first half of the taps reaches back into the hop before,
// the second half into the one before that, which X' still knows. Where the other hop was, the result is
// wrapped around and of no use (overlap-save).

// Two hops of sound, or their spectrum. The sound is a ring: each hop replaces the one before the last.
template <int32_t hop>
struct alignas(32) RConvolutionFrame : std::array<float, 2 * hop> {};

// What filters need to know of a channel.
template <int32_t hop>
struct RConvolutionInput {
    RConvolutionFrame<hop> ring{};
    // Of the ring, when its first half was the last hop, and when the second half was.
    std::array<RConvolutionFrame<hop>, 2> spectra{};
};

template <int32_t hop>
struct RConvolutionTaps {
    // The spectrum of the filtered sound. `last` is the half of the ring that has the last hop.
    void Filter(const RConvolutionInput<hop>& input, int32_t last, RConvolutionFrame<hop>& result) const {
        RAddFilteredSpectra(input.spectra[last], first, input.spectra[1 - last], second, result);
    }

    RConvolutionFrame<hop> first{}, second{};  // K0 and K1
};
