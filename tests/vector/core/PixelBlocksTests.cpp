#include "vector/core/PixelBlocks.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "vector/EveryVariant.h"

namespace {

struct Image {
    int32_t step;
    std::vector<uint8_t> bytes;

    Image(int32_t stepBytes, int32_t rows, uint8_t first)
        : step(stepBytes), bytes(size_t(stepBytes) * size_t(rows)) {
        for (size_t i = 0; i < bytes.size(); ++i)
            bytes[i] = uint8_t(first + i * 7 + i / 251);
    }
};

}  // namespace

TEST(PixelBlocks, CopyAndFillRectanglesOnly) {
    const uint8_t pixel[] = {1, 2, 3, 4};
    const struct {
        RVecImageSize size;
        int32_t srcStep, dstStep;
        int32_t offset;  // of the rectangle in the destination, in bytes
    } cases[] = {
        {{1, 1}, 4, 4, 0},
        {{3, 5}, 12, 12, 0},
        {{3, 5}, 16, 12, 0},
        {{15, 4}, 77, 90, 13},
        {{40, 3}, 160, 170, 5},
        {{2, 3}, 8, 8, 0},
        {{1100, 1000}, 4400, 4400, 0},
        {{1100, 1000}, 4401, 4500, 3},  // more than 4 MiB
    };
    InEveryVariant([&] {
        for (const auto& [size, srcStep, dstStep, offset] : cases) {
            const Image src(srcStep, size.height, 1);
            Image copied(dstStep, size.height + 1, 2), filled = copied, wantedCopy = copied,
                                                       wantedFill = copied;
            for (int32_t row = 0; row < size.height; ++row) {
                std::copy_n(&src.bytes[row * srcStep], size.width * 4,
                            &wantedCopy.bytes[offset + row * dstStep]);
                for (int32_t i = 0; i < size.width; ++i)
                    std::copy_n(pixel, 4, &wantedFill.bytes[offset + row * dstStep + 4 * i]);
            }
            EXPECT_EQ(RVecStatusOk,
                      RVecCopyImagePixel32(src.bytes.data(), srcStep, &copied.bytes[offset], dstStep, size));
            EXPECT_EQ(RVecStatusOk, RVecFillImagePixel32(pixel, &filled.bytes[offset], dstStep, size));
            EXPECT_TRUE(wantedCopy.bytes == copied.bytes) << size.width << " x " << size.height;
            EXPECT_TRUE(wantedFill.bytes == filled.bytes) << size.width << " x " << size.height;
        }
    });
}

TEST(PixelBlocks, CopyFromTheLastRowOn) {
    const std::vector<uint8_t> src = {1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3};
    InEveryVariant([&] {
        std::vector<uint8_t> dst(12);
        RVecCopyImagePixel32(&src[8], -4, dst.data(), 4, {1, 3});
        EXPECT_EQ((std::vector<uint8_t>{3, 3, 3, 3, 2, 2, 2, 2, 1, 1, 1, 1}), dst);
    });
}

TEST(PixelBlocks, CheckTheirArguments) {
    uint8_t a[4] = {1, 2, 3, 4}, b[4] = {};
    InEveryVariant([&] {
        for (const RVecImageSize size : {RVecImageSize{0, 1}, {1, 0}, {-1, 1}, {1, -1}}) {
            EXPECT_EQ(RVecStatusBadLength, RVecCopyImagePixel32(a, 4, b, 4, size));
            EXPECT_EQ(RVecStatusBadLength, RVecFillImagePixel32(a, b, 4, size));
        }
        EXPECT_EQ(RVecStatusNullPointer, RVecCopyImagePixel32(nullptr, 4, b, 4, {0, 0}));
        EXPECT_EQ(RVecStatusNullPointer, RVecCopyImagePixel32(a, 4, nullptr, 4, {0, 0}));
        EXPECT_EQ(RVecStatusNullPointer, RVecFillImagePixel32(nullptr, b, 4, {0, 0}));
        EXPECT_EQ(RVecStatusNullPointer, RVecFillImagePixel32(a, nullptr, 4, {0, 0}));
    });
    EXPECT_EQ(0, b[0]);
}
