#include "foundation/texts/REncoding.h"

#include <gtest/gtest.h>

#include "foundation/RException.h"
#include "foundation/texts/RCodePage.h"

namespace {

std::u16string Decode(const RString& encoding, std::string_view bytes) {
    std::u16string text;
    REncoding::GetCodec(encoding).Decode(bytes, text);
    return text;
}

std::string Encode(const RString& encoding, std::u16string_view text) {
    std::string bytes;
    REncoding::GetCodec(encoding).Encode(text, bytes);
    return bytes;
}

TEST(REncoding, FindsCodecsByAnyOfTheirNames) {
    const std::pair<const char*, const char*> names[] = {
        {"", "ascii"},
        {"Utf8", "utf8"},
        {"UTF-8", "utf8"},
        {"utf-16", "utf16"},
        {"LATIN2", "ISO-8859-2"},
        {"iso-8859-1", "windows-1252"},
        {"CP866", "IBM866"},
        {"koi8-ru", "KOI8-U"},
        {"ISO 8859-8-I", "ISO-8859-8"},
        {"asmo-708", "ISO-8859-6"},
        {"hp-roman8", "roman8"},
    };
    for (const auto& [name, codec] : names)
        EXPECT_EQ(REncoding::GetCodec(RString::FromStaticText(name)).GetName(), codec) << name;
    try {
        REncoding::GetCodec("ebcdic");
        FAIL();
    } catch (const RException& exception) {
        EXPECT_EQ(exception.GetMessageText(), "No codec found for encoding ebcdic.");
    }
}

TEST(REncoding, DecodesUTF8AndMarksWhatIsBroken) {
    const std::pair<std::string_view, std::u16string_view> cases[] = {
        {"\xEF\xBB\xBF"
         "A",
         u"A"},  // a byte-order mark
        {"\xC3\xA9\xE2\x82\xAC", u"é€"},
        {"\xF0\x9F\x8E\xB5", u"\xD83C\xDFB5"},
        {"\xC3(", u"\x0001("},  // the byte that breaks a sequence keeps its meaning
        {"\xC3\xC3\xA9", u"\x0001é"},
        {"a\xE2\x82", u"a\x0001"},
        {"\x80"
         "a\xFF",
         u"a"},
        {{"a\0b", 3}, u"a"},
    };
    for (const auto& [bytes, text] : cases)
        EXPECT_EQ(Decode("utf8", bytes), text) << bytes;
}

TEST(REncoding, EncodesUTF8) {
    EXPECT_EQ(Encode("utf8", u"aé€"), "a\xC3\xA9\xE2\x82\xAC");
    EXPECT_EQ(Encode("utf8",
                     u"\xD834\xDD1E"
                     u"A"),
              "\xF0\x9D\x84\x9E"
              "A");
    EXPECT_EQ(Encode("utf8", u"\xDBFF\xDE3C"),
              "\xF4\x8F\xB8\xBC");  // the low byte of \xDE3C must not come out as a plain '<'
    EXPECT_EQ(Encode("utf8",
                     u"\xDD1E"
                     u"A\xD834"
                     u"B\xD834"),
              "AB");
}

TEST(REncoding, UTF16IsLittleEndian) {
    EXPECT_EQ(Decode("utf16", {"H\0\x04\x01!", 5}), u"HĄ");
    EXPECT_EQ(Encode("utf16", u"Hi"), std::string("H\0i\0", 4));
    EXPECT_EQ(REncoding::GetCodec("utf16").GetHeader(), "\xFF\xFE");
    EXPECT_EQ(REncoding::GetCodec("utf8").GetHeader(), "");
}

TEST(REncoding, ASCIIDropsAccents) {
    EXPECT_EQ(Encode("", u"Café"), "Cafe");
    EXPECT_EQ(Decode("", "a\xE9"), u"a\xFFE9");
}

TEST(REncoding, CodePagesFollowTheirStandards) {
    struct Case {
        RString encoding;
        const char* bytes;
        const char16_t* text;
    };
    const Case cases[] = {
        {"KOI8-R", "\xF0\xD2\xC9", u"При"},
        {"KOI8-U", "\xA4\xB4", u"єЄ"},
        {"ISO-8859-2", "\xA1\xB9", u"Ąš"},
        {"ISO-8859-7", "\xA4\xAA\xE1", u"\xFFFD\xFFFDα"},
        {"ISO-8859-8", "\xAF\xE0\xFD", u"‾א\xFFFD"},
        {"ISO-8859-1", "\x80\xE9", u"€é"},
        {"CP850", "\x81\x9B", u"üø"},
        {"CP874", "\x80\xA1", u"€ก"},
        {"windows-1251", "\xCF\xB9", u"П№"},
        {"Apple Roman", "\x8A\xDB", u"ä€"},
        {"roman8", "\x85\xCC", u"\xFFFDä"},
    };
    for (const Case& row : cases)
        EXPECT_EQ(Decode(row.encoding, row.bytes), row.text) << row.encoding;
    EXPECT_EQ(Encode("ISO-8859-2", u"A€Ą"), "A\xA1");  // characters that the code page lacks are left out
}

TEST(REncoding, EveryCodePageReadsBackWhatItWrites) {
    std::string allBytes;
    for (int byte = 1; byte < 256; ++byte)
        allBytes.push_back(static_cast<char>(byte));
    for (const RCodePage& page : RCodePages) {
        const RString name = RString::FromStaticText(page.names[0]);
        const std::u16string text = Decode(name, allBytes);
        ASSERT_EQ(text.size(), 255u) << name;
        EXPECT_EQ(Decode(name, Encode(name, text)), text) << name;
    }
}

}  // namespace
