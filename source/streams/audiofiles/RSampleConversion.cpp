#include "streams/audiofiles/RSampleConversion.h"

#include <utility>

#include "foundation/RException.h"
#include "vector/core/Vectors.h"
#include "vector/math/Conversions.h"

void RConvertAndScaleInt32(float* destination, const int32_t* source, int32_t count, float factor) {
    RVecConvertInt32ToFloat(source, destination, count);
    RVecMulConstInPlaceFloat(factor, destination, count);
}

void RSwapSampleBytes(void* buffer, int32_t byteCount, int32_t valueSize) {
    if (valueSize < 2 || valueSize > 4) return;
    char* value = static_cast<char*>(buffer);
    for (int32_t left = byteCount / valueSize; left > 0; --left, value += valueSize) {
        std::swap(value[0], value[valueSize - 1]);
        if (valueSize == 4) std::swap(value[1], value[2]);
    }
}

void RCheckSourceBits(int32_t bits) {
    if (bits != 8 && bits != 16 && bits != 24 && bits != 32) throw RException("Invalid source bitrate.");
}
