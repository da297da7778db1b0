// Tests of picture files: PNG and TGA.
#include <gtest/gtest.h>

#include <string>

#include "MessageOf.h"
#include "TestFiles.h"
#include "gui/raster/RBitmap.h"
#include "streams/RMemoryStream.h"
#include "streams/RStdFileStream.h"

namespace {

constexpr char readError[] = "Could not read required data from stream.";
constexpr char pngError[] = "Error loading a PNG file.";
constexpr char tgaError[] = "Invalid file contents. Invalid TGA header.";

// The picture that files/make writes with another program.
RColor ExpectedPixel(int32_t x, int32_t y) {
    if ((x == 0 && y == 0) || (x == 20 && y == 8)) return {255, 255, 255, 255};
    return x >= 3 && y < 5 ? RColor{240, 128, 16, 255} : RColor{80, 8, 248, 255};
}

void ExpectPicture(const RBitmap& picture, uint8_t alphaOfWhite = 255) {
    ASSERT_EQ(picture.Size(), (RSize{21, 9}));
    EXPECT_EQ(picture.ClipRect(), picture.Bounds());
    for (int32_t y = 0; y < 9; ++y) {
        for (int32_t x = 0; x < 21; ++x) {
            RColor expected = ExpectedPixel(x, y);
            if (expected.green == 255) expected.alpha = alphaOfWhite;
            ASSERT_EQ(*picture.At(x, y), expected) << x << ", " << y;
        }
    }
}

std::string ReadFile(const std::string& name) {
    RStdFileStream file(RString::FromUTF8(GetTestFile(name)), RFileMode::Read);
    std::string bytes(static_cast<size_t>(file.GetSize()), '\0');
    file.ReadExactly(bytes.data(), static_cast<int32_t>(bytes.size()));
    return bytes;
}

template <auto load>
auto Load(const std::string& bytes) {
    RMemoryStream stream;
    stream.AttachBuffer(bytes.data(), static_cast<int32_t>(bytes.size()));
    RBitmap picture({3, 3});
    (picture.*load)(stream);
    return picture;
}
constexpr auto LoadPNG = Load<&RBitmap::LoadPNG>;
constexpr auto LoadTGA = Load<&RBitmap::LoadTGA>;

// Returns an image of 2 by 2 pixels. The upper row comes first, unless `descriptor` says otherwise.
std::string MakeTGA(int imageType, int pixelBits, const std::string& content, int descriptor = 0x20) {
    std::string file(18, '\0');
    file[2] = static_cast<char>(imageType);
    file[12] = file[14] = 2;
    file[16] = static_cast<char>(pixelBits);
    file[17] = static_cast<char>(descriptor);
    return file + content;
}

}  // namespace

TEST(RPictureFiles, PNGFilesOfAnotherProgram) {
    for (const char* const name : {"rgb", "rgba", "palette", "16", "interlaced"}) {
        SCOPED_TRACE(name);
        ExpectPicture(LoadPNG(ReadFile(std::string(name) + ".png")));
    }
    ExpectPicture(LoadPNG(ReadFile("transparent.png")), 0);
}

TEST(RPictureFiles, TGAFilesOfAnotherProgram) {
    for (const char* const name : {"24", "32", "packed", "palette", "packed-palette"}) {
        SCOPED_TRACE(name);
        ExpectPicture(LoadTGA(ReadFile(std::string(name) + ".tga")));
    }
}

TEST(RPictureFiles, WhatIsSavedAsPNGComesBack) {
    RBitmap picture({50, 30});
    uint32_t value = 1;
    for (int32_t y = 0; y < 30; ++y)
        for (int32_t x = 0; x < 50; ++x) {
            value = value * 1664525 + 1013904223;
            const auto byte = [value](int shift) { return static_cast<uint8_t>(value >> shift); };
            *picture.At(x, y) = {byte(0), byte(8), byte(16), byte(24)};
        }
    RMemoryStream stream;
    picture.SavePNG(stream);
    const RBitmap loaded = LoadPNG(*stream.GetBuffer());
    ASSERT_EQ(loaded.Size(), picture.Size());
    EXPECT_TRUE(std::equal(picture.At(0, 0), picture.At(49, 29) + 1, loaded.At(0, 0)));

    EXPECT_EQ(MessageOf([&] { RBitmap().SavePNG(stream); }), "Empty image cannot be saved to PNG.");
}

TEST(RPictureFiles, CutFilesLeaveAnEmptyBitmap) {
    const auto expectRefusal = [](const std::string& bytes, auto load, const char* message, int32_t code) {
        for (size_t length = 0; length < bytes.size(); ++length) {
            RMemoryStream stream;
            stream.AttachBuffer(bytes.data(), static_cast<int32_t>(length));
            RBitmap picture({3, 3});
            ASSERT_EQ(MessageOf([&] { (picture.*load)(stream); }, code),
                      length < 18 && code ? "Invalid file contents. No TGA header present." : message)
                << length;
            ASSERT_TRUE(picture.IsEmpty());
        }
    };
    // A PNG file may end after its last row.
    const std::string png = ReadFile("palette.png");
    expectRefusal(png.substr(0, png.find("IEND") - 12), &RBitmap::LoadPNG, pngError, RException::General);
    for (const char* const name : {"24.tga", "packed.tga", "packed-palette.tga"})
        expectRefusal(ReadFile(name), &RBitmap::LoadTGA, readError, RException::InvalidData);
}

TEST(RPictureFiles, FormsOfTGAPixels) {
    const RBitmap bits16 = LoadTGA(MakeTGA(2, 16, {"\x1F\x80\x00\x7C\xE0\x03\x00\x00", 8}));
    EXPECT_EQ(*bits16.At(0, 0), (RColor{248, 0, 0, 128}));
    EXPECT_EQ(*bits16.At(1, 0), (RColor{0, 0, 248, 0}));
    EXPECT_EQ(*bits16.At(0, 1), (RColor{0, 248, 0, 0}));

    const RBitmap grey = LoadTGA(MakeTGA(3, 8, "abcd", 0));
    EXPECT_EQ(*grey.At(0, 1), (RColor{'a', 'a', 'a', 255}));
    EXPECT_EQ(*grey.At(1, 0), (RColor{'d', 'd', 'd', 255}));

    // A packet that goes on beyond the last pixel is cut off.
    const RBitmap packed = LoadTGA(MakeTGA(11, 8, "\x80q\xFFr"));
    EXPECT_EQ(packed.At(0, 0)->red, 'q');
    EXPECT_EQ(packed.At(1, 1)->red, 'r');
}

TEST(RPictureFiles, InvalidTGAHeaders) {
    const std::string image(100, 'x');
    EXPECT_EQ(MessageOf([&] { LoadTGA(MakeTGA(2, 15, image)); }, RException::InvalidData), tgaError);

    std::string palette = MakeTGA(1, 8, image);
    palette[1] = 1;
    palette[7] = 16;
    EXPECT_EQ(MessageOf([&] { LoadTGA(palette); }, RException::InvalidData), tgaError);
    palette[7] = 24;
    palette[5] = palette[6] = 1;  // 257 colours
    EXPECT_EQ(MessageOf([&] { LoadTGA(palette); }, RException::InvalidData), tgaError);

    // A file of a few bytes must not get memory for a gigantic picture.
    std::string gigantic = MakeTGA(10, 32, image);
    gigantic[13] = gigantic[15] = 0x7F;
    EXPECT_EQ(MessageOf([&] { LoadTGA(gigantic); }, RException::InvalidData), readError);

    std::string empty = MakeTGA(2, 24, image);
    empty[12] = 0;
    EXPECT_TRUE(LoadTGA(empty).IsEmpty());
}
