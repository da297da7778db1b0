#pragma once

#include <cstdint>

// Counts how deeply a request is nested on one thread, such as one for a text that depends on other texts:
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
