#include "modulators/RParameterReference.h"

#include "modulators/RReentrancyGuard.h"
#include "values/RUnitText.h"

namespace {

// The parameter can be a range end of another modulator, which gets its texts from its own target, and so on,
// perhaps back to the first one. So the depth of these requests is limited.
thread_local int32_t requestDepth = 0;
constexpr int32_t maximalRequestDepth = 8;

}  // namespace

void RParameterReference::Set(const RAudioPlugin& plugin, int32_t newIndex) {
    index = newIndex;
    identifier = plugin.GetParameterID(newIndex);
}

void RParameterReference::Store(const RStoreContext& context, const RAudioPlugin& plugin) {
    if (!context.saving) identifier = {};
    context.Store("ParameterName", identifier);
    if (context.saving) return;
    const int32_t found = IsChosen() ? plugin.GetParameters().GetNames().Find(identifier) : -1;
    if (found < 0)
        index = found;  // the identifier stays, because another version may know it
    else
        Set(plugin, found);
}

RString RParameterReference::GetText(const RAudioPlugin& plugin, double value) const {
    if (index < 0 || requestDepth == maximalRequestDepth) return RPercentToText(value);
    const RReentrancyGuard guard(requestDepth);
    return plugin.GetParameterValueNameFrom01(index, value);
}

bool RParameterReference::ReadText(const RAudioPlugin& plugin, const RString& text, double& value) const {
    if (index < 0 || requestDepth == maximalRequestDepth) return RTextToPercent(text, value);
    const RReentrancyGuard guard(requestDepth);
    return plugin.ReadValueText(index, text, value);
}
