// Tests of what every stream can do, and of the streams that are not files.
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>

#include "MessageOf.h"
#include "streams/RHexaStream.h"
#include "streams/RMD5Stream.h"
#include "streams/RMemoryStream.h"

namespace {

std::string Bytes(RMemoryStream& stream) {
    return *stream.GetBuffer();
}

RMemoryStream Holding(const std::string& bytes) {
    RMemoryStream stream;
    stream.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
    stream.Seek(0);
    return stream;
}

// A stream that can only be read, like a connection, and gives at most three bytes at a time.
class Connection final : public RStream {
public:
    explicit Connection(std::string text) : bytes(std::move(text)) {}
    int32_t Read(void* buffer, int32_t count) override {
        const size_t given = std::min({bytes.size() - position, static_cast<size_t>(count), size_t{3}});
        bytes.copy(static_cast<char*>(buffer), given, position);
        position += given;
        return static_cast<int32_t>(given);
    }

private:
    std::string bytes;
    size_t position = 0;
};

}  // namespace

TEST(RStream, NamesWhatAStreamCannotDo) {
    Connection connection("abc");
    EXPECT_EQ(MessageOf([&] { connection.Write("x", 1); }, 1),
              "Service \"write to stream\" is not implemented.");
    EXPECT_EQ(MessageOf([&] { connection.GetSize(); }, 1),
              "Service \"stream size detection\" is not implemented.");
    EXPECT_EQ(MessageOf([&] { connection.Seek(-1, RStream::FromCurrent); }, 1),
              "Service \"backward seek in a stream\" is not implemented.");
    EXPECT_EQ(MessageOf([&] { connection.Seek(0, 3); }, 2), "Invalid seek origin.");
}

TEST(RStream, SeeksForwardByReadingAndStopsAtTheEnd) {
    Connection connection("abcdef");
    connection.Seek(2, RStream::FromCurrent);
    EXPECT_EQ(connection.ReadAllAsText(false), RString("cdef"));
    connection.Seek(10, RStream::FromCurrent);
}

TEST(RStream, ReadsLinesInPieces) {
    struct Case {
        const char* text;
        int32_t size;
        std::vector<std::pair<std::string, int32_t>> lines;
    };
    const Case cases[] = {{"ab\r\ncd", 256, {{"ab", 0}, {"cd", 0}, {"", 2}}},
                          {"abcd\n", 3, {{"ab", 1}, {"cd", 1}, {"", 0}, {"", 2}}},
                          {"ab\n", 3, {{"ab", 1}, {"", 0}, {"", 2}}}};
    for (const Case& test : cases) {
        Connection connection(test.text);
        RMemoryStream memory = Holding(test.text);
        for (const auto& [text, status] : test.lines)
            for (RStream* stream : {static_cast<RStream*>(&connection), static_cast<RStream*>(&memory)}) {
                char buffer[256];
                const int32_t got = stream->ReadLineToBuffer(buffer, test.size);
                EXPECT_EQ(std::string(buffer), text);
                EXPECT_EQ(got, status) << test.text;
            }
    }

    const std::string longLine(1000, 'x');
    Connection text(longLine + "\n\nlast");
    EXPECT_EQ(text.ReadLine().ConvertToUTF8(), longLine);
    EXPECT_TRUE(text.ReadLine().IsEmpty());
    EXPECT_EQ(text.ReadLine(), RString("last"));
    EXPECT_EQ(MessageOf([&] { text.ReadLine(); }, 256), "Could not load a line from stream.");
}

TEST(RStream, ReadsEverythingAsTextOrDigits) {
    EXPECT_EQ(Connection(std::string("a\0b\r\n\x01", 6)).ReadAllAsText(false), RString("a\nb\n"));
    EXPECT_EQ(Connection(std::string("\0\xab\x10 more", 8)).ReadAllAsHex(false), RString("00AB10206D6F7265"));

    RMemoryStream source = Holding(std::string(8192, 'x'));
    RMemoryStream target;
    source.CopyTo(target);
    EXPECT_EQ(Bytes(target), Bytes(source));
}

TEST(RMemoryStream, ActsLikeATextThatIsOverwritten) {
    std::minstd_rand random(1);
    RMemoryStream stream;
    std::string expected;
    size_t position = 0;
    for (int step = 0; step < 2000; ++step) {
        const std::string piece(random() % 40, static_cast<char>('a' + random() % 26));
        if (random() % 4 == 0) {
            position = std::min<size_t>(random() % 3000, expected.size());
            stream.Seek(static_cast<int64_t>(position));
        }
        stream.Write(piece.data(), static_cast<int32_t>(piece.size()));
        expected.replace(position, piece.size(), piece);
        position += piece.size();
        ASSERT_EQ(stream.GetPosition(), static_cast<int64_t>(position));
        if (step % 100 != 0) continue;  // looking shares the buffer, so the next write must copy it
        ASSERT_EQ(Bytes(stream), expected);
    }
}

TEST(RMemoryStream, StopsSeekingAtBothEnds) {
    RMemoryStream stream = Holding("0123456789");
    const std::tuple<int64_t, int32_t, int64_t> seeks[] = {{2, RStream::FromStart, 2},
                                                           {-5, RStream::FromCurrent, 0},
                                                           {3, RStream::FromEnd, 10},
                                                           {INT64_MIN, RStream::FromEnd, 0},
                                                           {int64_t{5} << 32, RStream::FromStart, 10}};
    for (const auto& [offset, origin, expected] : seeks) {
        stream.Seek(offset, origin);
        EXPECT_EQ(stream.GetPosition(), expected);
    }
}

TEST(RMemoryStream, WritesInPlaceOnlyWhereItMay) {
    char buffer[] = "0123";
    RMemoryStream stream;
    stream.AttachBuffer(buffer, 4);
    stream.Write("ab", 2);
    EXPECT_STREQ(buffer, "ab23");
    stream.Write("cdef", 4);  // needs more room, so the rest goes elsewhere
    EXPECT_STREQ(buffer, "ab23");
    EXPECT_EQ(Bytes(stream), "abcdef");

    stream.AttachBuffer("literal", 7);
    const RSharedBuffer lent = stream.GetBuffer();
    stream.Write("L", 1);
    EXPECT_EQ(*lent, "literal");
    EXPECT_EQ(Bytes(stream), "Literal");
}

TEST(RHexaStream, WritesDigitsAndReadsThemBack) {
    std::string all;
    for (int i = 0; i < 1000; ++i)
        all += static_cast<char>(i * 7);
    RMemoryStream digits;
    RHexaStream stream(digits);
    stream.Write(all.data(), 1000);
    EXPECT_EQ(Bytes(digits).substr(0, 10), "00070E151C");
    EXPECT_EQ(stream.GetSize(), 1000);

    stream.Seek(0);
    std::string read(1001, 0);
    EXPECT_EQ(stream.Read(read.data(), 1001), 1000);
    EXPECT_EQ(read.substr(0, 1000), all);
}

TEST(RHexaStream, TakesLowerCaseAndRefusesTheRest) {
    char bytes[4];
    RMemoryStream odd = Holding("fe01a");
    EXPECT_EQ(RHexaStream(odd).Read(bytes, 4), 2);
    EXPECT_EQ(std::string(bytes, 2), "\xfe\x01");
    RMemoryStream wrong = Holding("0g");
    EXPECT_EQ(MessageOf([&] { RHexaStream(wrong).Read(bytes, 1); }, 0),
              "Invalid character to be converted to a number.");
}

TEST(RMD5Stream, GivesTheDigestsOfTheStandard) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "D41D8CD98F00B204E9800998ECF8427E"},
        {"abc", "900150983CD24FB0D6963F7D28E17F72"},
        {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
         "57EDF4A22BE3C955AC49DA2E2107B67A"}};
    for (const auto& [text, digest] : cases)
        EXPECT_EQ(RMD5Stream::HashText(RString::FromStaticText(text)), digest);
    EXPECT_EQ(RMD5Stream::HashText(RString::FromWideText(u"caf\u00e9")), RMD5Stream::HashText("cafe"));
}

TEST(RMD5Stream, DoesNotCareHowTheBytesArrive) {
    const std::string text(200, 'x');
    for (int32_t length = 50; length < 70; ++length) {  // around the end of a block
        RMD5Stream whole;
        whole.Write(text.data(), length);
        whole.Finish();
        RMD5Stream pieces;
        for (int32_t done = 0; done < length; done += 7)
            pieces.Write(text.data(), std::min(7, length - done));
        pieces.Finish();
        EXPECT_EQ(pieces.GetDigestText(), whole.GetDigestText());
    }
}
