#pragma once

#include <vector>

#include "dsp/filters/REqualizerProcessor.h"

// What the filters of an equalizer do to each frequency, as they were designed when this was made.
class REqualizerResponse {
public:
    REqualizerResponse() = default;
    explicit REqualizerResponse(const REqualizerProcessor& equalizer);  // takes its lock

    // Gives NaN where a filter has no answer.
    double GetDecibels(double frequency) const noexcept;

    bool operator==(const REqualizerResponse&) const = default;

private:
    double sampleRate = 0;
    std::vector<RAudioFilters::Filter> sections;
};
