#pragma once

#include <cstdint>

// Counts how deep a request is in itself, on one thread. A text that is asked of others, who may ask back:
//     if (textRequests > 0) return RPercentToText(position);
//     const RReentrancyGuard guard(textRequests);
//     return plugin.GetParameterValueNameFrom01(index, position);
class RReentrancyGuard {
public:
    explicit RReentrancyGuard(int32_t& requests) noexcept : counter(requests) { ++counter; }
    ~RReentrancyGuard() { --counter; }
    RReentrancyGuard(const RReentrancyGuard&) = delete;
    RReentrancyGuard& operator=(const RReentrancyGuard&) = delete;

private:
    int32_t& counter;
};
