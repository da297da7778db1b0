#include "foundation/texts/RString.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "foundation/texts/RCharReplacementTable.h"
#include "foundation/texts/RStringList.h"
#include "foundation/texts/RWordSimilarity.h"

namespace {

TEST(RString, LiteralsAndOwnedTextsAreTheSameValue) {
    const RString literal = "Gain";
    const RString owned = RString::FromWideText(u"Gain");
    EXPECT_EQ(literal, owned);
    EXPECT_EQ(literal.GetHash(), owned.GetHash());
    EXPECT_EQ(owned[4], 0);
    EXPECT_NE(literal, "gain");
    EXPECT_TRUE(RString::FromStaticText(nullptr).IsEmpty());
    EXPECT_TRUE(RString::FromCText(nullptr).IsEmpty());
    EXPECT_EQ(RString::FromCText("\xE9")[0], 0xFFE9);
    EXPECT_EQ(RString::FromStaticText("\xE9"), RString::FromCText("\xE9"));
}

TEST(RString, WritingToACopyLeavesTheOthersAlone) {
    RString first = RString::FromCText("one");
    RString second = first;
    second.AppendText(" two").AppendNewLine();
    EXPECT_EQ(first, "one");
    EXPECT_EQ(second, "one two\n");

    first = *&first;
    first += first;
    EXPECT_EQ(first, "oneone");
    RString literal = "ab";
    literal += literal;
    literal.Insert(1, literal);
    EXPECT_EQ(literal, "aababbab");

    const RString moved = std::move(second);
    EXPECT_EQ(moved, "one two\n");
    second = moved.SubString(0, 3) + "!";
    EXPECT_EQ(second, "one!");
}

TEST(RString, CopiesMayLiveOnDifferentThreads) {
    const RString shared = RString::FromCText("shared");
    std::vector<std::jthread> threads;
    for (int index = 0; index < 4; ++index)
        threads.emplace_back([text = shared] {
            for (int round = 0; round < 1000; ++round) {
                RString copy = text;
                copy += "!";
                ASSERT_EQ(copy.Length(), 7);
            }
        });
    threads.clear();
    EXPECT_EQ(shared, "shared");
}

TEST(RString, SubStringStaysInsideTheText) {
    const RString text = "hello";
    EXPECT_EQ(text.SubString(1, 100), "ello");
    EXPECT_EQ(text.SubString(1, 3), "ell");
    EXPECT_EQ(text.SubString(0), "hello");
    EXPECT_EQ(text.SubString(5, 1), "");
    EXPECT_EQ(text.SubString(-1, 2), "");
    EXPECT_EQ(text.SubString(2, -1), "");
}

TEST(RString, HashIgnoresCaseAndMostOfALongText) {
    EXPECT_EQ(RString().GetHash(), 0u);
    EXPECT_EQ(RString("ab").GetHash(), 'a' ^ ('b' << 1));
    EXPECT_EQ(RString("Delay Mode").GetHash(), RString("dELAY mODE").GetHash());
    EXPECT_EQ(RString("abcdefghijklmnop").GetHash(), RString("a").GetHash());
    EXPECT_EQ(RString("a---e---------------").GetHash(), 'a' ^ ('e' << 4));
    EXPECT_EQ(RString::FromStaticText("\xE9").GetHash(), 0xFFFFFFE9u);
}

TEST(RString, ComparisonFoldsAccentsAndOnRequestCase) {
    struct Case {
        const char16_t* a;
        const char16_t* b;
        int noCase;
        int exactCase;
    };
    const Case cases[] = {
        {u"Élan", u"elan", 0, -1}, {u"Müller", u"MULLER", 0, 1}, {u"Ç", u"C", 0, 0},
        {u"a", u"b", -1, -1},      {u"ab", u"a", 1, 1},          {u"", u"", 0, 0},
        {u"Й", u"и", -1, -1},  // accents of Cyrillic letters are folded, but not their case
        {u"ß", u"s", 1, 1},
    };
    const auto sign = [](int value) { return (value > 0) - (value < 0); };
    for (const Case& row : cases) {
        const RString a = RString::FromWideText(row.a);
        const RString b = RString::FromWideText(row.b);
        EXPECT_EQ(sign(a.CompareNoCase(b)), row.noCase) << a << " and " << b;
        EXPECT_EQ(sign(b.CompareNoCase(a)), -row.noCase) << a << " and " << b;
        EXPECT_EQ(sign(a.CompareNoAccents(b)), row.exactCase) << a << " and " << b;
    }
    EXPECT_EQ(RString("the LEVEL").CompareNoCaseAt(4, "level 2", 0, 5), 0);
    EXPECT_GT(RString("the LEVEL").CompareNoCaseAt(4, "level", 3, 5), 0);
    EXPECT_EQ(RString("a").CompareNoCaseAt(9, "b", 9, 5), 0);
}

TEST(RString, UpperAndLowerCaseChangeEnglishLettersOnly) {
    const RString text = RString::FromWideText(u"Straße É1");
    EXPECT_EQ(text.UpperCase(), RString::FromWideText(u"STRAßE É1"));
    EXPECT_EQ(text.LowerCase(), RString::FromWideText(u"straße É1"));
}

TEST(RString, Searches) {
    const RString text = "the Level/the level";
    EXPECT_EQ(text.FindNoCase("LEVEL"), 4);
    EXPECT_EQ(text.FindNoCase("LEVEL", 5), 14);
    EXPECT_EQ(text.FindNoCase("LEVEL", 15), -1);
    EXPECT_EQ(text.FindNoCase("LEVEL", 1000), -1);
    EXPECT_EQ(text.FindNoCase(""), -1);
    EXPECT_EQ(RString::FromWideText(u"é").FindNoCase("e"), -1);
    EXPECT_EQ(text.FindChar('/'), 9);
    EXPECT_EQ(text.FindChar('/', 10), -1);
    EXPECT_EQ(RString("a/b/c").FindLastChar('/'), 3);
    EXPECT_EQ(RString("a/b/c").FindLastChar('/', 2), 1);
    EXPECT_EQ(RString("a/b/c").FindLastChar('/', -1), -1);
}

TEST(RString, TextThatWasPutInIsNotReplacedAgain) {
    RString text = "Banana";
    EXPECT_EQ(text.ReplaceNoCase("A", "aa"), 3);
    EXPECT_EQ(text, "Baanaanaa");
    EXPECT_EQ(text.ReplaceNoCase("", "x"), 0);
    EXPECT_EQ(text.ReplaceChar('a', ""), 6);
    EXPECT_EQ(text, "Bnn");
    EXPECT_EQ(text.ReplaceChar('b', "x"), 0);
    text.Remove(1, 100);
    text.Remove(-1, 1);
    text.Remove(1, 1);
    EXPECT_EQ(text, "B");
}

TEST(RString, SplitsAndJoins) {
    const auto joined = [](auto split) {
        RStringList pieces;
        split(pieces);
        return pieces.Join("|");
    };
    const auto atComma = [&](const RString& text) {
        return joined([&](RStringList& pieces) { text.Split(',', pieces); });
    };
    const auto atText = [&](const RString& text, const RString& separator) {
        return joined([&](RStringList& pieces) { text.SplitAtText(separator, pieces); });
    };
    EXPECT_EQ(atComma(",,a,,b,"), "a||b");
    EXPECT_EQ(atComma(",,"), "");
    EXPECT_EQ(atComma("a"), "a");
    EXPECT_EQ(atText("xSEPy", "sep"), "x|y");
    EXPECT_EQ(atText("SEPx", "sep"), "|x");
    EXPECT_EQ(atText("xSEP", "sep"), "x");
    EXPECT_EQ(atText("x,y", ""), "x,y");

    RStringList growing{"a,b,c,d", ","};
    growing[0].Split(',', growing);
    growing[0].SplitAtText(growing[1], growing);
    EXPECT_EQ(growing.Join("|"), "a,b,c,d|,|a|b|c|d|a|b|c|d");
}

TEST(RString, TrimsBlanksAndControls) {
    RString text = " \t a b \r\n";
    text.Trim();
    EXPECT_EQ(text, "a b");
    text = " \t ";
    text.Trim();
    EXPECT_EQ(text, "");
    text = " a ";
    text.TrimLeft();
    EXPECT_EQ(text, "a ");
}

TEST(RString, SubstitutesByTable) {
    RCharReplacementTable table;
    table.Set('<', "&lt;");
    table.Set('&', "&amp;");
    EXPECT_EQ(RString::Substitute(table, "a<b&&"), "a&lt;b&amp;&amp;");
    EXPECT_EQ(RString::Substitute(table, RString::FromWideText(u"ļ<")), RString::FromWideText(u"ļ&lt;"));
}

TEST(RString, ConvertsToNarrowUTF8AndWideTexts) {
    const RString names = RString::FromWideText(u"Café Ñandú");
    EXPECT_EQ(names.ConvertToNarrow(), "Cafe Nandu");
    EXPECT_EQ(RString::FromWideText(u"€").ConvertToNarrow(), "\xAC");
    EXPECT_EQ(names.ConvertToUTF8(),
              "Caf\xC3\xA9 \xC3\x91"
              "and\xC3\xBA");
    EXPECT_EQ(RString::FromUTF8(names.ConvertToUTF8()), names);

    std::u16string wide;
    std::string narrow;
    EXPECT_EQ(names.GetWideBuffer(wide), u"Café Ñandú");
    EXPECT_EQ(RString("abc").GetWideBuffer(wide), u"abc");
    EXPECT_EQ(names.GetNarrowBuffer(narrow), "Cafe Nandu");
}

TEST(RWordSimilarity, CountsRunsOfCommonWords) {
    EXPECT_EQ(RWordSimilarity("Band 2 Gain", "Band 2 Level"), 1);
    EXPECT_EQ(RWordSimilarity("Delay time left", "delay time right"), 4 + 1);
    EXPECT_EQ(RWordSimilarity("delay (time)", "time delay"), INT32_MAX);
    EXPECT_EQ(RWordSimilarity("Gain", "Input Gain"), INT32_MAX);
    EXPECT_EQ(RWordSimilarity("", "Gain"), INT32_MAX);
    EXPECT_EQ(RWordSimilarity("Gain", "Level"), 0);
}

}  // namespace
