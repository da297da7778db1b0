#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "plugin/parameters/RAutomationAdapter.h"

// The parameters as the host sees them: one list, numbered from 0, with values from 0 to 1. It is complete
// before the host or the sound begins; from then on any thread may look parameters up.
class RHostParameters {
public:
    void Add(std::unique_ptr<RAutomationAdapter> adapter) {
        for (int32_t index = 0; index < adapter->GetParameterCount(); ++index)
            places.push_back({adapter.get(), index});
        adapters.push_back(std::move(adapter));
    }

    // A parameter, as its adapter knows it.
    struct Place {
        RAutomationAdapter* adapter;
        int32_t index;
    };
    int32_t Count() const noexcept { return static_cast<int32_t>(places.size()); }
    // Null for a number without a parameter.
    const Place* Find(int32_t index) const noexcept {
        return index >= 0 && index < Count() ? &places[static_cast<size_t>(index)] : nullptr;
    }

private:
    std::vector<std::unique_ptr<RAutomationAdapter>> adapters;
    std::vector<Place> places;
};
