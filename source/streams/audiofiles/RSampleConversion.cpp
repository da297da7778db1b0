#include "streams/audiofiles/RSampleConversion.h"

#include <algorithm>

#include "foundation/RException.h"
#include "vector/core/Vectors.h"
#include "vector/math/Conversions.h"

void RConvertAndScaleInt32(float* destination, const int32_t* source, int32_t count, float factor) {
    RVecConvertInt32ToFloat(source, destination, count);
    RVecMulConstInPlaceFloat(factor, destination, count);
}

void RSwapSampleBytes(void* buffer, int32_t byteCount, int32_t valueSize) {
    if (valueSize < 2) return;
    char* value = static_cast<char*>(buffer);
    for (int32_t left = byteCount / valueSize; left > 0; --left, value += valueSize)
        std::reverse(value, value + valueSize);
}

void RCheckSourceBits(int32_t bits) {
    if (bits != 8 && bits != 16 && bits != 24 && bits != 32) throw RException("Invalid source bitrate.");
}
