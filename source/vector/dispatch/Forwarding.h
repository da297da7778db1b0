#pragma once
#include <cstddef>
#include <tuple>

#include "vector/dispatch/RVecDispatch.h"

// RVEC_OPERATION(4, RVecAddFloat) defines the public function RVecAddFloat, declared with 4 parameters in
// its header: it calls the function of the same name that the kernel files define for the chosen variant.
#define RVEC_OPERATION(count, name)                                                                        \
    RVEC_ENTRY(Sse2, name)                                                                                 \
    RVEC_ENTRY(Sse3, name)                                                                                 \
    RVEC_ENTRY(Ssse3, name)                                                                                \
    RVEC_ENTRY(Sse41, name)                                                                                \
    RVEC_ENTRY(Avx, name)                                                                                  \
    RVecResult<decltype(::name)>::type name(RVEC_PARAMETERS_##count(decltype(::name))) {                   \
        static constexpr decltype(&::name) variants[] = {Sse2::name, Sse3::name, Ssse3::name, Sse41::name, \
                                                         Avx::name};                                       \
        return variants[RVecDispatchIndex](RVEC_ARGUMENTS_##count);                                        \
    }

#define RVEC_ENTRY(variant, name) \
    namespace variant {           \
    decltype(::name) name;        \
    }

template <class Function>
struct RVecResult;
template <class Result, class... Types>
struct RVecResult<Result(Types...)> {
    using type = Result;
};
template <size_t index, class Function>
struct RVecParameter;
template <size_t index, class Result, class... Types>
struct RVecParameter<index, Result(Types...)> : std::tuple_element<index, std::tuple<Types...>> {};

#define RVEC_PARAMETERS_1(function) RVecParameter<0, function>::type a
#define RVEC_PARAMETERS_2(function) RVEC_PARAMETERS_1(function), RVecParameter<1, function>::type b
#define RVEC_PARAMETERS_3(function) RVEC_PARAMETERS_2(function), RVecParameter<2, function>::type c
#define RVEC_PARAMETERS_4(function) RVEC_PARAMETERS_3(function), RVecParameter<3, function>::type d
#define RVEC_PARAMETERS_5(function) RVEC_PARAMETERS_4(function), RVecParameter<4, function>::type e
#define RVEC_PARAMETERS_6(function) RVEC_PARAMETERS_5(function), RVecParameter<5, function>::type f
#define RVEC_ARGUMENTS_1 a
#define RVEC_ARGUMENTS_2 a, b
#define RVEC_ARGUMENTS_3 a, b, c
#define RVEC_ARGUMENTS_4 a, b, c, d
#define RVEC_ARGUMENTS_5 a, b, c, d, e
#define RVEC_ARGUMENTS_6 a, b, c, d, e, f
