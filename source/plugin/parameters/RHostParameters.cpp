#include "plugin/parameters/RHostParameters.h"

#include <algorithm>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"
#include "plugin/effects/RPlugin.h"
#include "plugin/parameters/RDescribedParameter.h"
#include "plugin/parameters/RSettingParameters.h"

void RHostParameters::Add(std::unique_ptr<RAutomationAdapter> adapter) {
    adapter->receiver = receiver;
    AddEntries(*adapter);
    adapters.push_back(std::move(adapter));
    names.reset();
}

void RHostParameters::AddEntries(RAutomationAdapter& adapter) {
    adapter.firstIndex = Count();
    for (int32_t index = 0; index < adapter.GetParameterCount(); ++index)
        entries.push_back({&adapter, index});
}

RAutomationAdapter& RHostParameters::Add(RPluginParameter& descriptor, const RString& prefix) {
    Add(std::make_unique<RDescribedParameter>(descriptor, prefix));
    return *adapters.back();
}

void RHostParameters::AddEffect(RPlugin& effect, RSynchronizer& lock, const RString& prefix) {
    effect.SetLock(lock);
    const auto update = [&effect](int32_t index) {
        return [&effect, index] { effect.RequestUpdate(index); };
    };
    int32_t index = 0;
    for (RPluginParameter* const descriptor : effect.GetDescription().parameters) {
        const int32_t type = descriptor->value.type;
        if (descriptor->isAutomatable && type != RParameterValue::None && type != RParameterValue::Text)
            Add(*descriptor, RJoinParameterName(prefix, descriptor->GetGroup())).onSet = update(index);
        ++index;
    }
    for (std::unique_ptr<RAutomationAdapter>& adapter : effect.MakeSpecialParameters()) {
        adapter->prefix = RJoinParameterName(prefix, adapter->prefix);
        adapter->onSet = update(-1);
        Add(std::move(adapter));
    }
}

void RHostParameters::Arrange(bool isCompatibilityMode) {
    constexpr int32_t highestOriginalOrder = 78;
    const auto getOrder = [&](const std::unique_ptr<RAutomationAdapter>& adapter) {
        return isCompatibilityMode ? adapter->compatibilityOrder
                                   : std::max(adapter->compatibilityOrder, highestOriginalOrder);
    };
    std::stable_sort(adapters.begin(), adapters.end(),
                     [&](const auto& a, const auto& b) { return getOrder(a) < getOrder(b); });
    entries.clear();
    for (const std::unique_ptr<RAutomationAdapter>& adapter : adapters)
        AddEntries(*adapter);
    names.reset();
}

RAutomationAdapter* RHostParameters::Find(const RPluginParameter& descriptor) const noexcept {
    for (const std::unique_ptr<RAutomationAdapter>& adapter : adapters) {
        const auto* const described = dynamic_cast<const RDescribedParameter*>(adapter.get());
        if (described && &described->GetDescriptor() == &descriptor) return adapter.get();
    }
    return nullptr;
}

std::optional<RHostParameters::Entry> RHostParameters::FindField(const void* field) const noexcept {
    for (const std::unique_ptr<RAutomationAdapter>& adapter : adapters) {
        const auto* const settings = dynamic_cast<const RSettingParameters*>(adapter.get());
        const int32_t index = settings ? settings->FindField(field) : -1;
        if (index >= 0) return Entry{adapter.get(), index};
    }
    return {};
}

const RParameterNames& RHostParameters::GetNames() const {
    const RSynchronizerLock guard(namesLock);
    if (!names) {
        std::vector<RString> identifiers;
        for (const Entry& entry : entries)
            identifiers.push_back(entry.adapter->GetParameterID(entry.index));
        names.emplace(std::move(identifiers));
    }
    return *names;
}
