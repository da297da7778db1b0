#pragma once
#include <cstdint>

// The result of every vector operation: 0 for success, a negative number for an error (nothing was written),
// or a positive number for a warning (all results were written).
enum RVecStatus : int32_t {
    RVecStatusOk = 0,
    RVecStatusBadLength = -6,
    RVecStatusNullPointer = -8,
    RVecStatusNoMemory = -9,
    RVecStatusDivideByZero = -10,  // a leading filter tap of 0
    RVecStatusBadFftOrder = -15,
    RVecStatusBadFftFlag = -16,
    RVecStatusWrongContext = -17,  // a state or context that belongs to another operation
    RVecStatusBadSectionCount = -25,
    RVecStatusMathSingularity = 18,  // an input where the function is infinite
    RVecStatusMathDomain = 19,       // an input outside a function's domain; its result is NaN
    // Only functions in vector/dispatch return these, and may not have written a result then.
    RVecStatusOtherCpuVendor = 20,
    RVecStatusUnknownCpuCode = 21,
    RVecStatusNoCpuInfo = 36,
    RVecStatusCacheSizeUnknown = 37,
};

struct RVecComplex {
    float re;
    float im;
};

struct RVecImageSize {
    int32_t width;   // in pixels
    int32_t height;  // in rows
};
