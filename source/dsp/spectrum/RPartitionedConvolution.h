#pragma once

#include <array>
#include <cstdint>

#include "dsp/spectrum/RFftRealHolder.h"

// Convolution for filters with hundreds of taps: their spectra are multiplied, one hop of sound at a time.
// The input of one hop is processed during the next hop, in small tasks spread over its frames, and is output
// during the hop after that. So no single block has to process a whole hop. That would be noticeable if many
// instances, which a host starts together, did it in the same block.
//
// Let X be the spectrum of the last two hops, X' the same one hop earlier, and K0 and K1 the spectra of the
// first and the second half of the taps, each with zeros in place of the other half. The inverse transform of
// K0 X + K1 X' is the filtered sound of the last hop: the first half of the taps reaches back into the
// previous hop, the second half into the one before that, which X' still contains. The other half of the
// result is wrapped around and is discarded (overlap-save).

// Two hops of sound, or their spectrum. The sound is a ring buffer: each new hop replaces the older one.
template <int32_t hop>
struct alignas(32) RConvolutionFrame : std::array<float, 2 * hop> {};

// The latest input of one channel.
template <int32_t hop>
struct RConvolutionInput {
    RConvolutionFrame<hop> ring{};
    // The spectra of the ring: the first from when its first half was the last hop, the second from when its
    // second half was.
    std::array<RConvolutionFrame<hop>, 2> spectra{};
};

template <int32_t hop>
struct RConvolutionTaps {
    // Computes the spectrum of the filtered sound. `last` is the half of the ring that contains the last hop.
    void Filter(const RConvolutionInput<hop>& input, int32_t last, RConvolutionFrame<hop>& result) const {
        RAddFilteredSpectra(input.spectra[last], first, input.spectra[1 - last], second, result);
    }

    RConvolutionFrame<hop> first{}, second{};  // K0 and K1
};
