#include "foundation/texts/RFormatter.h"

#include <gtest/gtest.h>

#include "foundation/RException.h"
#include "foundation/texts/RStringList.h"
#include "foundation/texts/RTextScanner.h"

namespace {

TEST(RFormatter, PutsArgumentsWhereTheirNumbersStand) {
    EXPECT_EQ(RFormat("{0} of {1}", 3, 7), "3 of 7");
    EXPECT_EQ(RFormat("{1} before {0}", "a", "b"), "b before a");
    EXPECT_EQ(RFormat("{0}{1}", "x", "y"), "xy");
    EXPECT_EQ(RFormat("{1}{0}", "x", "y"), "yx");
    EXPECT_EQ(RFormat("{2}{0}{1}-{3}", "a", "b", "c", "d"), "cab-d");
    EXPECT_EQ(RFormat("{0}-{0}", "a"), "-a");
    EXPECT_EQ(RFormat("{1}", "a", "b", "c"), "b");
    EXPECT_EQ(RFormat("{0}+{1}", RString("{1}"), "b"), "{1}+b");
    EXPECT_EQ(RFormat("{0}, {1}", "a"), "a, ");
    EXPECT_EQ(RFormat("[{40}{31}]", 1), "[]");
}

TEST(RFormatter, ShapesNumbers) {
    EXPECT_EQ(RFormat("{0:02}:{1:02}", 5, 7), "05:07");
    EXPECT_EQ(RFormat("{0x;02}", 10), "0A");
    EXPECT_EQ(RFormat("{+0.2} dB", 3.14159), "+3.14 dB");
    EXPECT_EQ(RFormat("{+0.2} dB", -1.5), "-1.50 dB");
    EXPECT_EQ(RFormat("{+0.2} dB", 0.0), "0.00 dB");
    EXPECT_EQ(RFormat("{0}", 2.5), "2.5000");
    EXPECT_EQ(RFormat("{0;.12}", 2.5f), "2.5");
    EXPECT_EQ(RFormat("{0: 4}|{1:010}|{2+}", -5, 7, uint64_t{8}), "-   5|0000000007|+8");
    EXPECT_EQ(RFormat("{0x}", uint8_t{255}), "FF");
}

TEST(RFormatter, DoubledBracesAreText) {
    EXPECT_EQ(RFormat("{{0}}", 1), "{0}");
    EXPECT_EQ(RFormat("100}}%"), "100}%");
    EXPECT_EQ(RFormat("a{{{0}}}", 1), "a{1}");
}

TEST(RFormatter, RefusesAnOpenPlaceholder) {
    for (const RString& format : RStringList{"{0:02", "{", "{0", "text {+"}) {
        try {
            RFormat(format, 1);
            FAIL() << format;
        } catch (const RException& exception) {
            EXPECT_EQ(exception.GetMessageText(), "Formatting string ends in an argument specification.");
            EXPECT_EQ(exception.GetCode(), RException::General);
        }
    }
}

TEST(RTextScanner, ReadsBackWhatTheFormatterWrites) {
    double decibels = 0.0;
    RTextScanner("{0;.2} dB", "-3.5 dB").GetDouble(decibels);
    EXPECT_EQ(decibels, -3.5);

    int32_t hours = 0, minutes = 0;
    RTextScanner("{0:02}:{1:02}", "12:30").GetInt32(hours).GetInt32(minutes);
    EXPECT_EQ(hours, 12);
    EXPECT_EQ(minutes, 30);

    // Fields are read by number, whatever their order in the text.
    uint8_t first = 0;
    int64_t second = 0;
    RTextScanner("at {1} , {0x}", "at  -12 ,\t1Fg").GetByte(first).GetInt64(second);
    EXPECT_EQ(first, 0x1F);
    EXPECT_EQ(second, -12);

    float value = 0.0f;
    RTextScanner("{{{0}}", "{0.25}").GetFloat(value);
    EXPECT_EQ(value, 0.25f);
}

TEST(RTextScanner, LeavesValuesAloneThatItDidNotReach) {
    int32_t first = -1, second = -1;
    RTextScanner("{0}:{1}", "12-34").GetInt32(first).GetInt32(second);
    EXPECT_EQ(first, 12);
    EXPECT_EQ(second, -1);

    int32_t none = 5, after = 5;
    RTextScanner("{0} {1}", "abc 7").GetInt32(none).GetInt32(after);
    EXPECT_EQ(none, 0);
    EXPECT_EQ(after, 5);

    int64_t wide = 5;
    RTextScanner("{0} {1}", "abc 7").GetInt64(wide).GetInt32(after);
    EXPECT_EQ(wide, 0);
    EXPECT_EQ(after, 7);

    RTextScanner("x{0}", "y1").GetInt32(after);
    EXPECT_EQ(after, 7);
    EXPECT_THROW(RTextScanner("{0", "1"), RException);
}

}  // namespace
