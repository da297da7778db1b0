#pragma once

#include <cstddef>
#include <span>
#include <vector>

// The mean of the last samples.
class RMovingAverage {
public:
    // In samples, at least 1. Allocates, and starts again from silence.
    void Prepare(double length);
    void Reset() noexcept;  // the samples
    // For sound that goes on: a window of another length begins full of `mean`, one of the same stays.
    void ChangeLength(double length, float mean);

    // Takes the next samples and puts the mean with each in its place.
    void Process(std::span<float> block) noexcept;

private:
    std::vector<float> window{0.0f};
    size_t next = 0;  // the oldest sample, and the one that is replaced
    double sum = 0;
    // Of the samples since the window began anew. Once it is full this is the sum, without the rounding
    // errors that adding and subtracting for ever would gather.
    double freshSum = 0;
};
