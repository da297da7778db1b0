#include "values/REnumNames.h"

#include <gtest/gtest.h>

#include "ExpectNames.h"
#include "values/REditorMode.h"
#include "values/RLocale.h"
#include "values/RSignalGeneratorShape.h"
#include "values/RThreadPriority.h"

namespace {

enum class Speed : int32_t { Slow, Usual, Fast };

}  // namespace

template <>
inline constexpr REnumTable<Speed::Fast> REnumNames<Speed>{{"Slow", "Usual", "Fast"}, 1};

namespace {

// Whether a table with these names compiles for an enumeration that ends with the entry `last`.
template <auto last, auto... names>
concept Compiles = requires {
    REnumTable<last>({names...});
};

TEST(REnumNames, ATableNeedsANameForEachEntry) {
    constexpr const char* name = nullptr;
    EXPECT_TRUE((Compiles<Speed::Fast, name, name, name>));
    EXPECT_FALSE((Compiles<Speed::Fast, name, name>));
    EXPECT_FALSE((Compiles<Speed::Usual, name, name>));
}

TEST(REnumNames, AreParsedBackToTheirEntries) {
    ExpectAllToReadBack<RSignalGeneratorShape, REditorMode, RLocale::Language, RLocale::Country,
                        RThread::Priority>();
}

// Files hold the names, and old files the numbers, so neither may change. These are samples.
TEST(REnumNames, EntriesKeepTheirNumbers) {
    EXPECT_EQ(RParseEnum<RThread::Priority>("critical"), RThread::Priority::Critical);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RLocale::Language>("English")), 31);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RLocale::Country>("unitedkingdom")), 224);
    EXPECT_EQ(RLocale::GetCountryName(static_cast<RLocale::Country>(225)), "UnitedStates");
}

TEST(REnumNames, UnknownNamesReadAsTheFallback) {
    EXPECT_EQ(RParseEnum<RSignalGeneratorShape>("SinePower8"), RSignalGeneratorShape::Exponential);
    EXPECT_EQ(RParseEnum<Speed>("faster"), Speed::Usual);
    EXPECT_EQ(RParseEnum<Speed>(""), Speed::Usual);
}

}  // namespace
