#pragma once

#include <array>
#include <atomic>
#include <bit>
#include <cstddef>
#include <cstdint>

// The parameters that have been set since the last block, by anyone.
class RChangedParameters {
public:
    // --- On any thread ------------------------------------------------------------------------------------
    void Add(int32_t parameter) noexcept {
        words[GetWord(parameter)].fetch_or(GetBit(parameter), std::memory_order_release);
    }
    void AddAll() noexcept { areAllChanged = true; }  // after many were set at once, as by a preset

    // --- On the audio thread, for each block --------------------------------------------------------------
    // TakeAll and Take also clear what they return. TakeAll tells whether all parameters were set.
    bool TakeAll() noexcept { return areAllChanged.exchange(false); }
    // Calls work(parameter) for each changed parameter below parameterCount, and perhaps for some others.
    template <class Work>
    void Take(size_t parameterCount, const Work& work) {
        for (size_t word = 0; word < words.size(); ++word) {
            if (words[word].load(std::memory_order_relaxed) == 0) continue;
            uint64_t bits = words[word].exchange(0, std::memory_order_acquire);
            for (; bits != 0; bits &= bits - 1)
                for (size_t parameter = word * 64 + static_cast<size_t>(std::countr_zero(bits));
                     parameter < parameterCount; parameter += words.size() * 64)
                    work(static_cast<int32_t>(parameter));
        }
    }

private:
    size_t GetWord(int32_t parameter) const noexcept {
        return static_cast<size_t>(parameter) / 64 % words.size();
    }
    static uint64_t GetBit(int32_t parameter) noexcept { return uint64_t{1} << parameter % 64; }

    // One bit for each parameter. Parameters share a bit if their indices differ by 2,048.
    std::array<std::atomic<uint64_t>, 32> words{};
    std::atomic<bool> areAllChanged = true;
};
