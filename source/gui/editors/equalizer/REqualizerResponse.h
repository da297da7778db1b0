#pragma once

#include <vector>

#include "dsp/filters/REqualizerProcessor.h"

// The frequency response of an equalizer, with its filters as they were when this object was constructed.
class REqualizerResponse {
public:
    REqualizerResponse() = default;
    explicit REqualizerResponse(const REqualizerProcessor& equalizer);  // locks the equalizer

    // Returns NaN where the response is undefined.
    double GetDecibels(double frequency) const noexcept;

    bool operator==(const REqualizerResponse&) const = default;

private:
    double sampleRate = 0;
    std::vector<RAudioFilters::Filter> sections;
};
