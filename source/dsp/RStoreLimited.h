#pragma once

#include <algorithm>
#include <type_traits>

#include "values/RStoreContext.h"

// Saves or loads a number like RStoreContext::Store, and clamps loaded numbers to the given range.
template <class T, class... Fallback>
void RStoreLimited(const RStoreContext& context, const RString& name, T& field,
                   std::type_identity_t<T> lowest, std::type_identity_t<T> highest,
                   const Fallback&... fallback) {
    context.Store(name, field, fallback...);
    if (!context.saving) field = std::clamp(field, lowest, highest);
}
