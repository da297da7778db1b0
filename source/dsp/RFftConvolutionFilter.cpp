#include "dsp/RFftConvolutionFilter.h"

#include <algorithm>
#include <array>
#include <functional>

template <int32_t Size>
void RFftConvolutionFilter<Size>::ComputeSpectrum(std::span<const float> taps, std::span<float> result) {
    const size_t tapCount = std::min<size_t>(taps.size(), MaximalTapCount);
    std::fill(std::copy_n(taps.begin(), tapCount, result.begin()), result.end(), 0.0f);
    fft.Forward(result);
}

template <int32_t Size>
void RFftConvolutionFilter<Size>::SetTaps(std::span<const float> taps) {
    ComputeSpectrum(taps, spectrum);
}

template <int32_t Size>
void RFftConvolutionFilter<Size>::AddTapsInSeries(std::span<const float> taps) {
    alignas(32) std::array<float, Size> second;
    ComputeSpectrum(taps, second);
    RMultiplySpectrum(spectrum, second);
}

template <int32_t Size>
void RFftConvolutionFilter<Size>::Process(Channel& channel, const float* src, float* dst, int32_t count) {
    if (channel.hop.empty()) channel.Reset();
    if (src != dst) std::copy_n(src, count, dst);
    while (count > 0) {
        // New samples change places with those that were finished a hop ago.
        const int32_t run = std::min(count, Hop - channel.position);
        std::swap_ranges(dst, dst + run, channel.hop.begin() + channel.position);
        dst += run;
        count -= run;
        channel.position += run;
        if (channel.position == Hop) {
            ProcessHop(channel);
            channel.position = 0;
        }
    }
}

template <int32_t Size>
void RFftConvolutionFilter<Size>::ProcessHop(Channel& channel) {
    alignas(32) std::array<float, Size> frame;
    const auto middle = std::copy(channel.hop.begin(), channel.hop.end(), frame.begin());
    std::fill(middle, frame.end(), 0.0f);

    fft.Forward(frame);
    RMultiplySpectrum(frame, spectrum);
    fft.InverseWithGain(frame);

    std::transform(frame.begin(), middle, channel.tail.begin(), channel.hop.begin(), std::plus<>());
    std::copy(middle, frame.end(), channel.tail.begin());
}

template class RFftConvolutionFilter<4096>;
template class RFftConvolutionFilter<1024>;
