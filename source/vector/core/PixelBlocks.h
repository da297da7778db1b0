#pragma once
#include "vector/RVecTypes.h"

// Operations on rectangles of 4-byte pixels inside larger images. A step is the distance in bytes between
// the starts of two rows, and is negative if the image is stored from the last row to the first. Bytes
// between the rows stay unchanged.
// These return -8 for a null pointer and -6 for a width or height below 1.

// The two rectangles must not overlap.
RVecStatus RVecCopyImagePixel32(const uint8_t* src, int32_t srcStep, uint8_t* dst, int32_t dstStep,
                                RVecImageSize size);

// `value` points to the 4 bytes of one pixel.
RVecStatus RVecFillImagePixel32(const uint8_t* value, uint8_t* dst, int32_t dstStep, RVecImageSize size);
