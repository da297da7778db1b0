#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>

// The level of a channel, for a meter. One thread adds peaks while others read the level, without locks:
//
//     level.Prepare(sampleRate);
//     level.Add(0.5, 256);  // the highest of 256 samples
//     level.Get();          // rises at once, and falls to 37% within 0.6 seconds
class RPeakLevel {
public:
    // Don't call this while peaks are being added.
    void Prepare(double sampleRate) noexcept {
        fallFrames = 0.3 * sampleRate;
        holdFrames = 2 * sampleRate;
        Reset();
    }
    void Reset() noexcept {
        Clear();
        ResetHighest();
        framesSinceHeld = 0;
    }
    // Clears the level and the held peak, but not the highest one. Can be called at any time.
    void Clear() noexcept {
        energy.store(0, std::memory_order_relaxed);
        held.store(0, std::memory_order_relaxed);
    }

    void Add(double peak, int32_t frames) noexcept {
        if (!std::isfinite(peak)) return;
        constexpr double silence = 1e-15;  // keeps the energy above the denormals, which are slow
        const double left = fallFrames > 0 ? Read(energy) * std::exp(-frames / fallFrames) : 0;
        energy.store(std::max(peak * peak, left) + silence, std::memory_order_relaxed);
        framesSinceHeld += frames;
        if (peak > Read(held) || framesSinceHeld >= holdFrames) {
            held.store(peak, std::memory_order_relaxed);
            framesSinceHeld = 0;
        }
        if (peak > Read(highest)) highest.store(peak, std::memory_order_relaxed);
    }

    double Get() const noexcept { return std::sqrt(Read(energy)); }
    // Each peak is held for two seconds, unless a higher one follows.
    double GetHeld() const noexcept { return Read(held); }
    double GetHighest() const noexcept { return Read(highest); }  // since the last ResetHighest()
    void ResetHighest() noexcept { highest.store(0, std::memory_order_relaxed); }

private:
    static double Read(const std::atomic<double>& part) noexcept {
        return part.load(std::memory_order_relaxed);
    }

    double fallFrames = 256;
    double holdFrames = 256;
    double framesSinceHeld = 0;
    std::atomic<double> energy = 0;
    std::atomic<double> held = 0;
    std::atomic<double> highest = 0;
};
