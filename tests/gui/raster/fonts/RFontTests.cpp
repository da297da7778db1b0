#include "gui/raster/fonts/RFont.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "MessageOf.h"
#include "streams/RStdFileStream.h"
#include "streams/TestDisk.h"

namespace {

RString GetInter(const char* style) {
    return "/usr/share/fonts/opentype/inter/Inter-" + RString::FromCText(style) + ".otf";
}

RSharedBuffer ReadInter(const char* style) {
    RStdFileStream file(GetInter(style), RFileMode::Read);
    RMemoryStream bytes;
    file.CopyTo(bytes);
    return bytes.GetBuffer();
}

int64_t CountInk(const RAlphaMask& mask) {
    int64_t ink = 0;
    for (int32_t y = 0; y < mask.Height(); ++y)
        for (int32_t x = 0; x < mask.Width(); ++x)
            ink += *mask.At(x, y);
    return ink;
}

}  // namespace

TEST(RFont, LettersOfAFontInMemory) {
    RFont font;
    EXPECT_EQ(font.GetGlyph(u'a').advance, 0);  // no font is open yet
    font.OpenFromMemory(ReadInter("Regular"));  // the font keeps the bytes
    font.SetSize(20);
    EXPECT_EQ(font.GetDescriptor().faceName, "Inter");
    EXPECT_GE(font.GetLineHeight(), font.GetAscent() + font.GetDescent());
    EXPECT_NEAR(font.GetLineHeight(), 24, 1);

    const RFontGlyph::Shape& bar = font.GetGlyph(u'|').GetShape(0);
    EXPECT_LT(bar.mask.Width(), bar.mask.Height() / 4);
    const RFontGlyph::Shape& capital = font.GetGlyph(u'H').GetShape(0);
    EXPECT_EQ(capital.offset.y + capital.mask.Height(), font.GetAscent());  // it stands on the baseline
    EXPECT_TRUE(font.GetGlyph(u' ').GetShape(0).mask.IsEmpty());
    EXPECT_GT(font.GetGlyph(u' ').advance, 0);

    const int32_t width = font.GetTextWidth("Echo");
    font.SetCharacterSpacing(2);
    EXPECT_EQ(font.GetTextWidth("Echo"), width + 8);
    font.SetCharacterSpacing(0);
    font.SetSize(40);
    EXPECT_NEAR(font.GetTextWidth("Echo"), 2 * width, 4);
    font.SetSize(20, 40);  // twice as wide as high
    const int32_t wide = font.GetTextWidth("Echo");
    EXPECT_NEAR(wide, 2 * width, 4);
    EXPECT_NEAR(font.GetLineHeight(), 24, 1);
    font.SetSize(-20.9, -40.9);  // rounded down to whole pixels
    EXPECT_EQ(font.GetTextWidth("Echo"), wide);
}

TEST(RFont, TextsAreAsWideAsTheyAreDesigned) {
    const RString text = "Maximum quality, extreme CPU hit, artifacts: -12.5 dB";
    RFont font;
    font.OpenFromMemory(ReadInter("SemiBold"));
    font.SetSize(500);
    const double width = font.GetTextWidth(text) / 500.0;
    for (const double size : {8.8, 10.4, 13.0, 19.5, 26.0}) {
        font.SetSize(size);
        EXPECT_NEAR(font.GetTextWidth(text), width * size, 1) << size;
    }
}

// The smallest shapes are a full stop and a thin stem.
TEST(RFont, SmallLettersStayVisibleAtAnyPosition) {
    RFont font;
    font.OpenFromMemory(ReadInter("Regular"));
    for (const int32_t size : {8, 10, 13, 20})
        for (const char16_t letter : {u'.', u'l'})
            for (const double place : {7.0, 7.25, 7.5, 7.75}) {
                font.SetSize(size);
                const RAlphaMask& mask = font.GetGlyph(letter).GetShape(place).mask;
                uint8_t strongest = 0;
                for (int32_t y = 0; y < mask.Height(); ++y)
                    strongest =
                        std::max(strongest, *std::max_element(mask.At(0, y), mask.At(0, y) + mask.Width()));
                EXPECT_GT(strongest, 180) << size << " " << place;
            }
}

// Texts can come from anywhere: names of presets, paths, the clipboard.
TEST(RFont, InvisibleCharactersAreNotShownAsBoxes) {
    RFont font;
    font.OpenFromFile(GetInter("Regular"));
    font.SetSize(20);
    EXPECT_GT(font.GetAdvance(u'\u0635'), 0);  // an Arabic letter, which this font lacks
    EXPECT_TRUE(font.GetGlyph(u'\t').GetShape(0).mask.IsEmpty());
    EXPECT_EQ(font.GetAdvance(u'\t'), font.GetAdvance(u' '));
    const std::pair<const char16_t*, const char16_t*> equallyWide[] = {
        {u"\U0001F3B8", u"\u0635"},    // a guitar
        {u"\u2764\uFE0F", u"\u2764"},  // a red heart
        {u"\u202A\u200E\r\n", u""},    // found in paths that are copied from a dialog of the system
    };
    for (const auto& [text, other] : equallyWide)
        EXPECT_EQ(font.GetTextWidth(RString::FromWideText(text)),
                  font.GetTextWidth(RString::FromWideText(other)));
}

// Names of presets and folders can have any letters.
TEST(RFont, MissingLettersComeFromFontsOfTheSystem) {
    TestDisk disk;
    const RString path = RFile::GetSystemPath(RFile::Fonts) + "/segoeui.ttf";
    RFile::CreatePath(RFile::GetDirectory(path));
    {
        RStdFileStream hebrew("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", RFileMode::Read);
        RFile::Save(path, [&](RStream& file) { hebrew.CopyTo(file); });
        RFont::ReScanSystemFonts();
        RFont font, other;
        font.OpenFromFile(GetInter("Regular"));
        other.OpenFromFile(path);
        for (const double size : {13, 26}) {
            font.SetSize(size);
            other.SetSize(size);
            EXPECT_EQ(font.GetAdvance(u'\u05D0'), other.GetAdvance(u'\u05D0'));
            EXPECT_EQ(CountInk(font.GetGlyph(u'\u05D0').GetShape(0).mask),
                      CountInk(other.GetGlyph(u'\u05D0').GetShape(0).mask));
            EXPECT_NE(font.GetAdvance(u'W'), other.GetAdvance(u'W'));
        }
    }
    RFont::ReScanSystemFonts();  // closes the file of the font
}

TEST(RFont, ForgettingLettersDoesNotChangeThem) {
    RFont font;
    font.OpenFromFile(GetInter("Regular"));
    font.SetSize(10);
    const double advance = font.GetAdvance(u'W');
    const int64_t ink = CountInk(font.GetGlyph(u'W').GetShape(0).mask);
    for (int32_t character = 0; character < 0x10000; character += 5)
        font.GetGlyph(static_cast<char16_t>(character));
    EXPECT_EQ(font.GetAdvance(u'W'), advance);
    EXPECT_EQ(CountInk(font.GetGlyph(u'W').GetShape(0).mask), ink);
}

TEST(RFont, CharactersInWidth) {
    RFont font;
    font.OpenFromFile(GetInter("Regular"));
    font.SetSize(13);
    const int32_t three = font.GetTextWidth("abc");
    EXPECT_EQ(font.CountCharsInWidth("abcd", three), 3);
    EXPECT_EQ(font.CountCharsInWidth("abcd", three - 1), 2);
    EXPECT_EQ(font.CountCharsInWidth("abcd", -1), 0);
    EXPECT_EQ(font.CountCharsInWidth("ab\ncd", 1000), 2);
    EXPECT_EQ(font.CountCharsInWidth("a\rbcd", three), 4);  // other control characters have no width
}

TEST(RFont, RefusesWhatIsNoFont) {
    RFont font;
    const auto load = [&](const std::string& bytes) {
        return MessageOf([&] { font.OpenFromMemory(std::make_shared<const std::string>(bytes)); },
                         RException::InvalidData);
    };
    EXPECT_EQ(load(""), "Invalid file contents. Invalid font file format.");
    EXPECT_EQ(load(std::string(1000, 'x')), "Invalid file contents. Unknown font file format.");
    EXPECT_EQ(MessageOf([&] { font.SetSize(12); }), "Unable to accept required font size.");
    font.OpenFromFile(GetInter("Regular"));
    EXPECT_EQ(MessageOf([&] { font.SetSize(1e9); }), "Unable to accept required font size.");
}

TEST(RFont, FontsOfTheSystem) {
    TestDisk disk;
    const RString folder = RFile::GetSystemPath(RFile::Fonts) + "/more";
    RFile::CreatePath(folder);
    for (const char* const style : {"Regular", "Bold", "SemiBold", "Italic"}) {
        const RSharedBuffer bytes = ReadInter(style);
        RFile::Save(folder + "/" + RString::FromCText(style),
                    [&](RStream& file) { file.Write(bytes->data(), static_cast<int32_t>(bytes->size())); });
    }
    RFile::Save(folder + "/no font", [](RStream& file) { file.WriteText("desktop.ini"); });
    RFont::ReScanSystemFonts();

    const struct {
        RString faceName;
        bool bold, italic;
        const char* file;
    } cases[] = {
        {"Inter", false, false, "Regular"},
        {"inter", true, false, "Bold"},
        {"Inter", false, true, "Italic"},
        {"Inter", true, true, "Regular"},  // the regular font, which is then made bold and slanted
        {"Inter Semi Bold", false, false, "SemiBold"},
    };
    for (const auto& [faceName, bold, italic, file] : cases)
        EXPECT_EQ(RFile::GetFileName(RFont::FindSystemFont(faceName, bold, italic, true).file),
                  RString::FromCText(file));
    EXPECT_EQ(MessageOf([] { RFont::FindSystemFont("Inter", true, true, false); }),
              "Font Inter was not found in the system with correct styles.");
    EXPECT_EQ(MessageOf([] { RFont::FindSystemFont("Arial", true, true, true); }),
              "Font Arial was not found in the system.");

    RFont plain, made;
    plain.OpenByName("Inter", false, false, false);
    made.OpenByName("Inter", true, true, true);
    for (RFont* const font : {&plain, &made})
        font->SetSize(40);
    EXPECT_TRUE(made.GetDescriptor().isBold && made.GetDescriptor().isItalic);
    EXPECT_NEAR(made.GetAdvance(u'l'), plain.GetAdvance(u'l') * 1.25, 1);
    EXPECT_GT(made.GetGlyph(u'l').GetShape(0).mask.Width(),
              plain.GetGlyph(u'l').GetShape(0).mask.Width() + 5);  // the letter is slanted
}
