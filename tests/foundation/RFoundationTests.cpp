// Tests of small classes: character filters, translation, memory functions, exceptions, owned pointers.
#include <gtest/gtest.h>

#include "foundation/RException.h"
#include "foundation/RMemoryFunctions.h"
#include "foundation/ROwnedPointer.h"
#include "foundation/RThrow.h"
#include "foundation/texts/RCharFilter.h"
#include "foundation/texts/RStringList.h"
#include "foundation/texts/RTranslate.h"
#include "foundation/texts/RTranslationDictionary.h"

namespace {

TEST(RCharFilter, AcceptsExactlyItsCharacters) {
    struct Case {
        const RCharFilter& filter;
        int accepted;  // how many of the 65,536 characters pass
        const char16_t* some;
        const char16_t* others;
        int keyGroups;
    };
    const Case cases[] = {
        {RCharFilter::AllFilter, 65536, u"aé-\xFFFF", u"", 23},
        {RCharFilter::LettersFilter, 52, u"azAZ", u"0é ", 1},
        {RCharFilter::AlphaFilter, 65, u"aZ09 -.", u",+é", 7},
        {RCharFilter::AlphaStrictFilter, 62, u"aZ09", u" -.", 3},
        {RCharFilter::IntegerHexaFilter, 22, u"09afAF", u"gŁ-", 10},
        {RCharFilter::IntegerFilter, 11, u"09-", u"+.", 2},
        {RCharFilter::FloatFilter, 12, u".-7", u"+,e ", 6},
    };
    for (const Case& row : cases) {
        int accepted = 0;
        for (int unit = 0; unit < 65536; ++unit)
            accepted += row.filter.Accepts(static_cast<char16_t>(unit));
        EXPECT_EQ(accepted, row.accepted);
        for (const char16_t* unit = row.some; *unit; ++unit)
            EXPECT_TRUE(row.filter.Accepts(*unit));
        for (const char16_t* unit = row.others; *unit; ++unit)
            EXPECT_FALSE(row.filter.Accepts(*unit));
        EXPECT_EQ(row.filter.GetKeyGroups(), row.keyGroups);
    }
}

TEST(RTranslate, LooksUpTextAndContext) {
    EXPECT_EQ(RTranslate("Cancel", "Menu"), "Cancel");

    auto dictionary = std::make_unique<RTranslationDictionary>();
    for (const RString& text : RStringList{"Open", "Cancel", "Apply"})
        dictionary->Add(text, "", RString("de:") + text);
    dictionary->Add("Open", "Menu", "other");
    RTranslationDictionary::Install(std::move(dictionary));
    EXPECT_EQ(RTranslate("CANCEL"), "de:Cancel");
    EXPECT_EQ(RTranslate("Cancel", "Menu"), "Cancel");
    EXPECT_EQ(RTranslate("Open", "menu"), "other");
    EXPECT_EQ(RTranslate("Open"), "de:Open");
    RTranslationDictionary::Install(nullptr);
    EXPECT_EQ(RTranslate("Open"), "Open");
}

TEST(RMemoryFunctions, ReallocateCallsReplacedFunctions) {
    static int calls;
    calls = 0;
    const RMemoryFunctions old = RMemoryFunctions::shared;
    RMemoryFunctions::shared.allocate = [](uint64_t size) {
        return ++calls, RMemoryFunctions::Allocate(size);
    };
    RMemoryFunctions::shared.release = [](void* block) { ++calls, RMemoryFunctions::Release(block); };

    EXPECT_EQ(RMemoryFunctions::Reallocate(nullptr, 0), nullptr);
    EXPECT_EQ(calls, 0);
    void* block = RMemoryFunctions::Reallocate(nullptr, 10);
    EXPECT_EQ(calls, 1);
    block = RMemoryFunctions::Reallocate(block, 1000);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(RMemoryFunctions::Reallocate(block, 0), nullptr);
    EXPECT_EQ(calls, 2);
    RMemoryFunctions::shared = old;

    EXPECT_THROW(RMemoryFunctions::Release(nullptr), RException);
}

TEST(RException, ReportsWhatAnEntryPointCaught) {
    static RString report;
    RReportException("Nobody listens");
    RExceptionListener = [](const RString& text) { report = text; };
    RReportException("RThreadProc");
    RExceptionListener = nullptr;
    EXPECT_EQ(report, "SYSTEM EXCEPTION! RThreadProc");
    EXPECT_FALSE(RGetLastErrorText().IsEmpty());
}

TEST(ROwnedPointer, DeletesOnlyWhatItOwns) {
    struct Witness {
        int& deaths;
        ~Witness() { ++deaths; }
    };
    int deaths = 0;
    Witness guest{deaths};
    {
        ROwnedPointer<Witness> place(new Witness{deaths});
        place = ROwnedPointer<Witness>(&guest, false);
        EXPECT_EQ(deaths, 1);
        ROwnedPointer<Witness> other = std::move(place);
        EXPECT_EQ(other.Get(), &guest);
        EXPECT_FALSE(place);
    }
    EXPECT_EQ(deaths, 1);
}

}  // namespace
