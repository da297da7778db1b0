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

// The parameters as the host sees them: one list, numbered from 0, with values from 0 to 1. It is complete
// before the host or the sound begins; from then on any thread may look parameters up.
//
//     parameters.Add(wet);
//     parameters.AddEffect(delay, dataLock, "Band 1");
//     parameters.Arrange(false);
class RHostParameters {
public:
    explicit RHostParameters(RAutomationReceiver* automationReceiver = nullptr)
        : receiver(automationReceiver) {}

    void Add(std::unique_ptr<RAutomationAdapter> adapter);
    // A parameter that the plug-in keeps for itself. The prefix comes before its name: "LFO 1 - Frequency".
    RAutomationAdapter& Add(RPluginParameter& descriptor, const RString& prefix = {});
    // Everything that an effect lets the host set. The effect outlives the list, and from now on it uses the
    // lock, which keeps changes away from a block of sound.
    void AddEffect(RPlugin& effect, RSynchronizer& lock, const RString& prefix);

    // After the last one. Songs know the parameters by their numbers, so those that came with later versions
    // go behind all others, whoever they belong to. In automation compatibility mode all of them are sorted
    // by their compatibilityOrder.
    void Arrange(bool isCompatibilityMode);

    // A parameter, as its adapter knows it.
    struct Entry {
        RAutomationAdapter* adapter;
        int32_t index;
    };
    int32_t Count() const noexcept { return static_cast<int32_t>(entries.size()); }
    // Null for a number without a parameter.
    const Entry* Find(int32_t index) const noexcept {
        return index >= 0 && index < Count() ? &entries[static_cast<size_t>(index)] : nullptr;
    }
    RAutomationAdapter* Find(const RPluginParameter& descriptor) const noexcept;
    // A setting of a run, by where its object keeps it. The index is the adapter's.
    std::optional<Entry> FindField(const void* field) const noexcept;
    const RParameterNames& GetNames() const;

    const std::vector<std::unique_ptr<RAutomationAdapter>>& GetAdapters() const noexcept { return adapters; }

private:
    void Number(RAutomationAdapter& adapter);

    RAutomationReceiver* const receiver;
    std::vector<std::unique_ptr<RAutomationAdapter>> adapters;
    std::vector<Entry> entries;

    // Made when somebody asks: a host that only looks at its plug-ins does not.
    mutable RLock namesLock;
    mutable std::optional<RParameterNames> names;
};
