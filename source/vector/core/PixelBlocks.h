#pragma once
#include "vector/RVecTypes.h"

// Rectangles of 4-byte pixels inside larger images. A step is the distance in bytes between the starts of two
// rows, negative when the image is stored from its last row on; what lies between the rows stays untouched.
// -8 for a null pointer, -6 for a width or height below 1.

// The two rectangles must not overlap.
RVecStatus RVecCopyImagePixel32(const uint8_t* src, int32_t srcStep, uint8_t* dst, int32_t dstStep,
                                RVecImageSize size);

// `value` points to the 4 bytes of one pixel.
RVecStatus RVecFillImagePixel32(const uint8_t* value, uint8_t* dst, int32_t dstStep, RVecImageSize size);
