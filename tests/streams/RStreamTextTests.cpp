#include <gtest/gtest.h>

#include <string>

#include "foundation/RException.h"
#include "foundation/texts/RCodePage.h"
#include "streams/RMemoryStream.h"
#include "streams/RStreamTextReader.h"
#include "streams/RStreamTextWriter.h"

namespace {

RMemoryStream Holding(const std::string& bytes) {
    RMemoryStream stream;
    stream.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
    stream.Seek(0);
    return stream;
}

std::u16string ReadLines(RStream& stream, const RString& encoding, int32_t bufferSize) {
    RStreamTextReader reader(stream, encoding, bufferSize);
    std::u16string all;
    for (std::u16string line; reader.ReadLine(line);)
        all += line + u'|';
    return all;
}

}  // namespace

TEST(RStreamText, ReadsBackWhatItWroteInEveryEncoding) {
    std::vector<std::pair<RString, std::u16string>> encodings{
        {RString(), u"plain"},
        {RString("UTF-8"), u"\u00e9\u20ac\U0001D11E"},
        {RString("utf16"), u"\u010a\u0a00\u00e9\U0001D11E"}};
    for (const RCodePage& page : RCodePages) {
        std::u16string characters;
        for (const char16_t character : page.upperHalf)
            if (character != u'\ufffd') characters += character;
        encodings.emplace_back(RString::FromCText(page.names[0]), characters);
    }
    ASSERT_EQ(encodings.size(), 31u);

    for (const auto& [encoding, characters] : encodings)
        for (const int32_t bufferSize : {1, 2, 3, 7, 4096}) {
            RMemoryStream stream;
            RStreamTextWriter writer(stream, encoding, bufferSize);
            writer.WriteLine("first");
            writer.Write(characters + u"\r\n\n");
            writer.Write("last");
            writer.Close();
            stream.Seek(0);
            EXPECT_EQ(ReadLines(stream, encoding, bufferSize), u"first|" + characters + u"||last|")
                << encoding.ConvertToUTF8() << ", " << bufferSize;
        }
}

TEST(RStreamText, MarksTheByteOrderOfUTF16) {
    RMemoryStream stream;
    { RStreamTextWriter(stream, "utf16").WriteLine("Hi"); }  // the destructor writes what is still buffered
    EXPECT_EQ(*stream.GetBuffer(), std::string("\xff\xfeH\0i\0\n\0", 8));

    RMemoryStream swapped = Holding(std::string("\xfe\xff\0H", 4));
    EXPECT_THROW(RStreamTextReader(swapped, "utf-16"), RException);
    RMemoryStream cut = Holding("\xff");
    EXPECT_THROW(RStreamTextReader(cut, "utf-16"), RException);
    RMemoryStream odd = Holding(std::string("\xff\xfeH\0i", 5));
    EXPECT_EQ(ReadLines(odd, "utf-16", 4096), u"H|");
}

TEST(RStreamText, EndsLinesAtZerosToo) {
    RMemoryStream stream =
        Holding(std::string("\xef\xbb\xbf"
                            "ab\r\nc\0d\n",
                            10));
    EXPECT_EQ(ReadLines(stream, "utf-8", 4096), u"ab|c|d|");
}

TEST(RStreamText, ChangesItsEncodingBetweenLines) {
    RMemoryStream stream = Holding("\xc3\xa9\n\xa1\nrest");
    RStreamTextReader reader(stream, "utf-8", 1);
    RString line;
    EXPECT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line.ToWide(), u"\u00e9");
    reader.SetEncoding("latin2");
    EXPECT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line.ToWide(), u"\u0104");
    EXPECT_EQ(stream.ReadAllAsText(false),
              RString("rest"));  // with a buffer of one byte, the reader has taken no more than the line
    EXPECT_THROW(reader.SetEncoding("ebcdic"), RException);
}
