#pragma once
#include <gtest/gtest.h>

#include <cstddef>
#include <tuple>
#include <type_traits>
#include <utility>

#include "vector/RVecTypes.h"

// Calls an operation of the vector library with a length of 0 and expects -6; then once more for each of its
// pointers, with that pointer null, and expects -8. Nothing may be written.
template <class... Parameters>
void ExpectChecks(const char* name, RVecStatus (*operation)(Parameters...)) {
    SCOPED_TRACE(name);
    alignas(32) unsigned char memory[64] = {};
    const auto argument = [&]<class Parameter>(std::type_identity<Parameter>) {
        if constexpr (std::is_pointer_v<Parameter>) {
            return Parameter(memory);
        } else {
            return Parameter{};
        }
    };
    const std::tuple<Parameters...> valid{argument(std::type_identity<Parameters>())...};
    EXPECT_EQ(RVecStatusBadLength, std::apply(operation, valid));

    const auto withNull = [&]<size_t index>(std::integral_constant<size_t, index>) {
        if constexpr (std::is_pointer_v<std::tuple_element_t<index, std::tuple<Parameters...>>>) {
            auto arguments = valid;
            std::get<index>(arguments) = nullptr;
            EXPECT_EQ(RVecStatusNullPointer, std::apply(operation, arguments)) << "argument " << index;
        }
    };
    [&]<size_t... indices>(std::index_sequence<indices...>) {
        (withNull(std::integral_constant<size_t, indices>()), ...);
    }
    (std::index_sequence_for<Parameters...>());
    for (const unsigned char byte : memory)
        EXPECT_EQ(0, byte);
}
