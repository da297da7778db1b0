#pragma once

#include <algorithm>
#include <type_traits>

#include "values/RStoreContext.h"

// Stores a number as RStoreContext::Store does, and keeps what a file holds within the limits.
template <class T, class... Fallback>
void RStoreLimited(const RStoreContext& context, const RString& name, T& field,
                   std::type_identity_t<T> lowest, std::type_identity_t<T> highest,
                   const Fallback&... fallback) {
    context.Store(name, field, fallback...);
    if (!context.saving) RWriteField(field, std::clamp(field, lowest, highest));
}
