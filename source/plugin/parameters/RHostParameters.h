#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "platform/RLock.h"
#include "plugin/parameters/RAutomationAdapter.h"
#include "plugin/parameters/RParameterNames.h"

class RPlugin;
struct RPluginParameter;

// The parameters as the host sees them: one list, numbered from 0, with values from 0 to 1. Add all of them
// before the host or the sound starts; from then on any thread may look parameters up.
//
//     parameters.Add(wet);
//     parameters.AddEffect(delay, dataLock, "Band 1");
//     parameters.Arrange(false);
class RHostParameters {
public:
    explicit RHostParameters(RAutomationReceiver* automationReceiver = nullptr)
        : receiver(automationReceiver) {}

    void Add(std::unique_ptr<RAutomationAdapter> adapter);
    // Adds a parameter of the plug-in itself. The prefix comes before its name: "LFO 1 - Frequency".
    RAutomationAdapter& Add(RPluginParameter& descriptor, const RString& prefix = {});
    // Adds everything that an effect lets the host set. The effect must outlive the list. From now on it uses
    // `lock`, which prevents changes during a block of sound.
    void AddEffect(RPlugin& effect, RSynchronizer& lock, const RString& prefix);

    // Call after adding the last parameter. Songs refer to parameters by number, so those from later versions
    // are placed after all others, whatever they belong to. In automation compatibility mode, all parameters
    // are sorted by compatibilityOrder.
    void Arrange(bool isCompatibilityMode);

    // A parameter's adapter, and its index there.
    struct Entry {
        RAutomationAdapter* adapter;
        int32_t index;
    };
    int32_t Count() const noexcept { return static_cast<int32_t>(entries.size()); }
    // Returns null if there is no parameter with this index.
    const Entry* Find(int32_t index) const noexcept {
        return index >= 0 && index < Count() ? &entries[static_cast<size_t>(index)] : nullptr;
    }
    RAutomationAdapter* Find(const RPluginParameter& descriptor) const noexcept;
    // Finds a setting of an RSettingParameters by the address of its field. The index is the adapter's.
    std::optional<Entry> FindField(const void* field) const noexcept;
    const RParameterNames& GetNames() const;

    const std::vector<std::unique_ptr<RAutomationAdapter>>& GetAdapters() const noexcept { return adapters; }

private:
    void AddEntries(RAutomationAdapter& adapter);

    RAutomationReceiver* const receiver;
    std::vector<std::unique_ptr<RAutomationAdapter>> adapters;
    std::vector<Entry> entries;

    // Created when first needed: a host that only scans its plug-ins never asks for it.
    mutable RLock namesLock;
    mutable std::optional<RParameterNames> names;
};
