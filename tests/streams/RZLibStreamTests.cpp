#include <gtest/gtest.h>
#include <zlib.h>

#include <random>
#include <string>

#include "foundation/RException.h"
#include "streams/RHexaStream.h"
#include "streams/RMemoryStream.h"
#include "streams/RZLibStream.h"

namespace {

std::string Compress(const std::string& bytes, int32_t quality = 100) {
    RMemoryStream target;
    RZLibStream packer;
    packer.Open(&target, true, quality);
    packer.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
    packer.Finish();
    packer.Close();
    return *target.GetBuffer();
}

std::string Decompress(const std::string& bytes, int32_t pieceSize) {
    RMemoryStream source;
    source.AttachBuffer(bytes.data(), static_cast<int32_t>(bytes.size()));
    RZLibStream unpacker;
    unpacker.Open(&source, false);
    std::string result;
    std::string piece(static_cast<size_t>(pieceSize), 0);
    while (const int32_t count = unpacker.Read(piece.data(), pieceSize))
        result.append(piece, 0, static_cast<size_t>(count));
    EXPECT_EQ(unpacker.GetPosition(), static_cast<int64_t>(result.size()));
    EXPECT_TRUE(unpacker.IsEndOfStream());
    return result;
}

// Words that repeat, so that they compress like settings do.
std::string MakeText(size_t length) {
    std::minstd_rand random(static_cast<uint32_t>(length) + 1);
    std::string text;
    while (text.size() < length)
        text += std::to_string(random() % 1000) + " delay=\"";
    text.resize(length);
    return text;
}

}  // namespace

TEST(RZLibStream, WritesWhatZLibReads) {
    for (const size_t length : {0, 1, 4095, 4096, 4097, 100000}) {
        const std::string text = MakeText(length);
        const std::string packed = Compress(text);
        std::string unpacked(length + 1, 0);
        uLongf unpackedLength = unpacked.size();
        ASSERT_EQ(uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &unpackedLength,
                             reinterpret_cast<const Bytef*>(packed.data()), packed.size()),
                  Z_OK);
        EXPECT_EQ(unpacked.substr(0, unpackedLength), text);
    }
}

// A reader must also find an end that coincides with the end of its block.
TEST(RZLibStream, ReadsBackWhatItWroteInBlocksOfAnySize) {
    for (const size_t length : {0, 1, 4095, 4096, 8192, 100000})
        for (const int32_t pieceSize : {1, 64, 4096, 200000})
            EXPECT_EQ(Decompress(Compress(MakeText(length)), pieceSize), MakeText(length));
}

TEST(RZLibStream, TakesTheLevelFromTheQuality) {
    const std::string text = MakeText(20000);
    for (const auto& [quality, level] : {std::pair{100, 9}, {50, 4}, {11, 1}, {10, 0}, {0, 0}, {-50, 0}}) {
        std::string expected(compressBound(text.size()), 0);
        uLongf length = expected.size();
        compress2(reinterpret_cast<Bytef*>(expected.data()), &length,
                  reinterpret_cast<const Bytef*>(text.data()), text.size(), level);
        EXPECT_EQ(Compress(text, quality), expected.substr(0, length)) << quality;
    }
}

TEST(RZLibStream, RefusesDamagedAndCutData) {
    const std::string packed = Compress(MakeText(20000));
    const auto codeOf = [](const std::string& bytes) {
        try {
            Decompress(bytes, 4096);
        } catch (const RException& exception) {
            EXPECT_EQ(exception.GetMessageText(), RString("Source compressed stream has invalid content."));
            return exception.GetCode();
        }
        return -1;
    };
    EXPECT_EQ(codeOf("<?xml version"), RException::InvalidData);
    EXPECT_EQ(codeOf(""), RException::General);
    for (size_t length = 1; length < packed.size(); length += 97)
        EXPECT_EQ(codeOf(packed.substr(0, length)), RException::General);
    std::string damaged = packed;
    damaged.back() ^= 1;  // a byte of the checksum
    EXPECT_EQ(codeOf(damaged), RException::InvalidData);
}

TEST(RZLibStream, StopsDataThatGrowsWithoutEnd) {
    const std::string packed = Compress(std::string(1 << 20, 0));
    EXPECT_LT(packed.size(), 2000u);
    RMemoryStream source;
    source.AttachBuffer(packed.data(), static_cast<int32_t>(packed.size()));
    RZLibStream unpacker;
    unpacker.Open(&source, false, 100, 1 << 19);
    RMemoryStream target;
    EXPECT_THROW(unpacker.CopyTo(target), RException);
    EXPECT_EQ(target.GetSize(), 1 << 19);
}

TEST(RZLibStream, MustBeFinished) {
    RMemoryStream target;
    RZLibStream packer;
    packer.Open(&target, true);
    packer.Write("abc", 3);
    EXPECT_THROW(packer.Close(), RException);
    packer.Finish();
    packer.Close();
    EXPECT_THROW(packer.Write("abc", 3), RException);

    packer.Open(&target, true);  // may be destroyed unfinished, in case something else has failed
}

TEST(RZLibStream, CompressesToTheBytesThatStoredFilesHold) {
    RMemoryStream digits;
    RHexaStream hexa(digits);
    RZLibStream packer;
    packer.Open(&hexa, true);
    packer.Write("abc", 3);
    packer.Finish();
    EXPECT_EQ(*digits.GetBuffer(), "78DA4B4C4A0600024D0127");
}
