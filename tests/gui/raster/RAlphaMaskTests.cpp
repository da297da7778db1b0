#include "gui/raster/RAlphaMask.h"

#include <gtest/gtest.h>

#include <string>

#include "MessageOf.h"
#include "gui/raster/RBitmap.h"

namespace {

std::string Number(int32_t value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

std::string MakeFile(int32_t width, int32_t height, const std::string& squares) {
    return Number(width) + Number(height) + std::string(12, '\0') + squares + "MASK";
}

std::string LoadingError(const std::string& file) {
    RAlphaMask mask({2, 2});
    const std::string message =
        MessageOf([&] { mask.LoadFromMemory(file.data(), static_cast<int32_t>(file.size())); },
                  RException::InvalidData);
    EXPECT_TRUE(mask.IsEmpty());
    return message;
}

}  // namespace

// The mask has 24 by 12 pixels: a square with single values, and right of it the half of a plain one that
// fits.
TEST(RAlphaMask, LoadsPlainAndDetailedSquares) {
    std::string values;
    for (int i = 0; i < 256; ++i)
        values += static_cast<char>(i);
    const std::string file = MakeFile(24, 12, Number(1) + values + Number(0) + Number(0x1107));

    RAlphaMask mask;
    mask.LoadFromMemory(file.data(), static_cast<int32_t>(file.size()));
    ASSERT_EQ(mask.Size(), (RSize{24, 12}));
    for (int32_t y = 0; y < 12; ++y)
        for (int32_t x = 0; x < 24; ++x)
            ASSERT_EQ(*mask.At(x, y), x < 16 ? y * 16 + x : 7);
}

TEST(RAlphaMask, RefusesDamagedFiles) {
    const std::string plain = Number(0) + Number(9);
    EXPECT_EQ(LoadingError(MakeFile(16, 16, Number(2) + Number(9))),
              "Invalid file contents. Invalid sector state.");
    EXPECT_EQ(LoadingError(MakeFile(16, 16, plain + "x")),
              "Invalid file contents. No alpha mask terminator found.");
    for (const RSize size : {RSize{0, 1}, RSize{1, -1}, RSize{32'768, 1}})
        EXPECT_EQ(LoadingError(MakeFile(size.width, size.height, plain)), "Invalid file contents. ");
    const std::string gigantic = MakeFile(32'767, 32'767, plain);
    EXPECT_EQ(LoadingError(gigantic), "Could not read required data from stream.");
    const std::string whole = MakeFile(16, 16, plain);
    for (size_t length = 0; length < whole.size(); ++length)
        EXPECT_EQ(LoadingError(whole.substr(0, length)), "Could not read required data from stream.");
}

TEST(RAlphaMask, BecomesABitmapAndComesBack) {
    RAlphaMask mask({3, 1});
    std::copy_n("\xFF\x80\x00", 3, mask.At(0, 0));
    const RBitmap opaque = mask.ToBitmap({1, 2, 3, 255});
    EXPECT_EQ(*opaque.At(1, 0), (RColor{1, 2, 3, 128}));
    EXPECT_EQ(*opaque.At(2, 0), (RColor{1, 2, 3, 0}));
    const RAlphaMask extracted = opaque.ExtractAlphaMask();
    EXPECT_TRUE(std::equal(mask.At(0, 0), mask.At(2, 0) + 1, extracted.At(0, 0)));
    EXPECT_EQ(mask.ToBitmap({1, 2, 3, 100}).At(0, 0)->alpha, 100);
}
