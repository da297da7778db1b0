#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"
#include "plugin/RAudioPlugin.h"
#include "values/RStoreContext.h"

// Refers to a parameter of the plug-in. Settings use its identifier, because its number can change.
class RParameterReference {
public:
    // -1: none has been chosen, or the parameter doesn't exist any more. Call on any thread.
    int32_t GetIndex() const noexcept { return index; }
    const RString& GetIdentifier() const noexcept { return identifier; }
    bool IsChosen() const noexcept { return !identifier.IsEmpty(); }

    void Set(const RAudioPlugin& plugin, int32_t newIndex);
    void Store(const RStoreContext& context, const RAudioPlugin& plugin);

    // Texts for values of the parameter, from 0 to 1, in its own format.
    RString GetText(const RAudioPlugin& plugin, double value) const;
    bool ReadText(const RAudioPlugin& plugin, const RString& text, double& value) const;

private:
    RAtomicValue<int32_t> index = -1;
    RString identifier;
};
