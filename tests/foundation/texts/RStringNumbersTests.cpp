#include <gtest/gtest.h>

#include <clocale>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <random>

#include "foundation/RComplex.h"
#include "foundation/RException.h"
#include "foundation/texts/RString.h"

namespace {

TEST(RStringNumbers, IntegersToText) {
    EXPECT_EQ(RString::FromInteger(255, 16, 4, '0'), "00FF");
    EXPECT_EQ(RString::FromInteger(-5, 10, 3, '0'), "-005");
    EXPECT_EQ(RString::FromInteger(-123, 10, 2), "-123");
    EXPECT_EQ(RString::FromInteger(7, 10, 3), "  7");
    EXPECT_EQ(RString::FromInteger(0), "0");
    EXPECT_EQ(RString::FromInteger(5, 2), "101");
    EXPECT_EQ(RString::FromInteger(INT64_MIN), "-9223372036854775808");
    EXPECT_EQ(RString::FromInteger(INT64_MIN, 2, 100, '0').Length(), 65);
    EXPECT_EQ(RString::FromUnsigned(UINT64_MAX), "18446744073709551615");
    EXPECT_EQ(RString::FromHex64(0xABC), "0000000000000ABC");
}

TEST(RStringNumbers, TextToIntegers) {
    struct Case {
        const char* text;
        int radix;
        int64_t value;
        int32_t read;
    };
    const Case cases[] = {
        {"-1aZ", 16, -26, 3}, {"12.5", 10, 12, 2}, {"abc", 10, 0, 0},
        {"-", 10, 0, 1},      {" 1", 10, 0, 0},    {"1012", 2, 5, 3},
        {"", 10, 0, 0},       {"Ff", 16, 255, 2},  {"-9223372036854775808", 10, INT64_MIN, 20}};
    for (const Case& row : cases) {
        int32_t read = -1;
        EXPECT_EQ(RString::FromStaticText(row.text).ToInteger(row.radix, &read), row.value) << row.text;
        EXPECT_EQ(read, row.read) << row.text;
    }
}

TEST(RStringNumbers, FractionsToText) {
    EXPECT_EQ(RString::FromDouble(2.5, 4), "2.5000");
    EXPECT_EQ(RString::FromDouble(-0.126, 2), "-0.13");
    EXPECT_EQ(RString::FromDouble(0.000123456, 12), "0.000123456");
    EXPECT_EQ(RString::FromDouble(1e20, 12), "1e+20");
    EXPECT_EQ(RString::FromDouble(-std::numeric_limits<double>::max(), 9).Length(), 1 + 309 + 1 + 9);
}

TEST(RStringNumbers, TextToFractions) {
    const double infinity = std::numeric_limits<double>::infinity();
    const std::pair<const char*, double> cases[] = {{"12.5 dB", 12.5},
                                                    {"abc", 0.0},
                                                    {"1e3", 1000.0},
                                                    {"\t +.5", 0.5},
                                                    {"-5.", -5.0},
                                                    {"1e", 1.0},
                                                    {"1e+x", 1.0},
                                                    {"1,5", 1.0},
                                                    {"nan", 0.0},
                                                    {"inf", 0.0},
                                                    {"0x10", 0.0},
                                                    {"1d5", 1.0},
                                                    {"+-5", 0.0},
                                                    {"--5", 0.0},
                                                    {".", 0.0},
                                                    {"", 0.0},
                                                    {"-1e999", -infinity},
                                                    {"1e-999", 0.0},
                                                    {"0.001e9999999999", infinity},
                                                    {"12345e-9999", 0.0},
                                                    {"1.2.3", 1.2}};
    for (const auto& [text, value] : cases) {
        EXPECT_EQ(RString::FromStaticText(text).ToDouble(), value) << text;
        EXPECT_EQ(RString::FromCText(text).ToDouble(), value) << text;
    }
}

TEST(RStringNumbers, FractionsTellWhereTheyEnd) {
    const std::pair<RString, int32_t> cases[] = {
        {RString("12.5 dB"), 4}, {RString(" -5."), 4}, {RString("1e+x"), 1}, {RString("1e999"), 5},
        {RString("abc"), 0},     {RString("-"), 0},    {RString("."), 0},    {RString(), 0}};
    for (const auto& [text, end] : cases) {
        int32_t charactersRead = -1;
        text.ToDouble(&charactersRead);
        EXPECT_EQ(charactersRead, end) << text;
    }
}

// Any finite double survives 17 significant digits, whatever decimal point the host has set.
TEST(RStringNumbers, FractionsSurviveTheirTextInAnyLocale) {
    const std::string before = std::setlocale(LC_ALL, nullptr);
    const bool hasComma = std::setlocale(LC_ALL, "German") || std::setlocale(LC_ALL, "de_DE.UTF-8");
#ifdef _WIN32
    ASSERT_TRUE(hasComma);  // other systems need not have it installed
#else
    static_cast<void>(hasComma);
#endif
    std::mt19937_64 random(1);
    for (int round = 0; round < 20000; ++round) {
        const auto value = std::bit_cast<double>(random());
        if (std::isfinite(value)) {
            ASSERT_EQ(RString::FromDouble(value, 17).ToDouble(), value);
        }
    }
    EXPECT_EQ(RString::FromDouble(0.5, 1), "0.5");
    std::setlocale(LC_ALL, before.c_str());
}

TEST(RHexDigitValue, RefusesWhatIsNoDigit) {
    EXPECT_EQ(RHexDigitValue('f'), 15);
    EXPECT_EQ(RHexDigitValue('9'), 9);
    EXPECT_THROW(RHexDigitValue('g'), RException);
    EXPECT_THROW(RHexDigitValue(0xFF11), RException);
}

TEST(RComplex, DividesWithoutOverflow) {
    RComplex number{1.0, 2.0};
    number.DivideAssign({3.0, 4.0});
    EXPECT_NEAR(number.real, 0.44, 1e-15);
    EXPECT_NEAR(number.imaginary, 0.08, 1e-15);

    number = {1e300, 1e300};
    number.DivideAssign({1e300, -1e300});
    EXPECT_EQ(number.real, 0.0);
    EXPECT_EQ(number.imaginary, 1.0);

    EXPECT_THROW(number.DivideAssign({0.0, 0.0}), RException);
    EXPECT_EQ(number.imaginary, 1.0);
}

}  // namespace
