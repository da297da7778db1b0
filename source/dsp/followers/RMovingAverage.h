#pragma once

#include <cstddef>
#include <span>
#include <vector>

// A moving average: the mean of the last samples.
class RMovingAverage {
public:
    // The length is in samples, at least 1. Allocates, and starts from silence.
    void Prepare(double length);
    void Reset() noexcept;  // fills the window with silence
    // Changes the length while audio is running: a window of another length starts filled with `mean`, one of
    // the same length stays as it is.
    void ChangeLength(double length, float mean);

    // Replaces each of the next samples by the mean of the window that ends with it.
    void Process(std::span<float> block) noexcept;

private:
    std::vector<float> window{0.0f};
    size_t next = 0;  // the oldest sample, which is replaced next
    double sum = 0;
    // The sum of the samples since `next` was last 0. Whenever the window has been replaced completely, this
    // becomes `sum`. It is free of the rounding errors that would accumulate there.
    double freshSum = 0;
};
