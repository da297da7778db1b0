#pragma once

#include <cstdint>
#include <functional>

#include "foundation/texts/RString.h"
#include "plugin/RAudioPlugin.h"
#include "values/RLiveValue.h"

// A parameter of the plug-in, as settings refer to it: by its identifier, since its number can change.
class RParameterReference {
public:
    // -1: nobody has chosen one, or there is no such parameter any more. On any thread.
    int32_t GetIndex() const noexcept { return index; }
    const RString& GetIdentifier() const noexcept { return identifier; }
    bool IsChosen() const noexcept { return !identifier.IsEmpty(); }

    void Set(const RAudioPlugin& plugin, int32_t newIndex);
    // When parameters have come to other places, as those of a band do: the answer is the new one, or -1 when
    // the parameter is gone. Then this gives false.
    using Find = std::function<int32_t(int32_t parameter)>;
    bool Follow(const RAudioPlugin& plugin, const Find& find);
    void Store(const RStoreContext& context, const RAudioPlugin& plugin);

    // Values of the parameter, from 0 to 1, as it shows and reads them itself.
    RString GetText(const RAudioPlugin& plugin, double value) const;
    bool ReadText(const RAudioPlugin& plugin, const RString& text, double& value) const;

private:
    RLiveValue<int32_t> index = -1;
    RString identifier;
};
