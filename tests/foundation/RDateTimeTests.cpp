#include "foundation/RDateTime.h"

#include <gtest/gtest.h>

#include <chrono>

#include "foundation/RException.h"
#include "platform/RClock.h"

TEST(RDate, CountsDaysLikeTheGregorianCalendar) {
    using namespace std::chrono;
    EXPECT_EQ((RDate{1980, 1, 1}.ToDayNumber()), 722'814);
    const sys_days first = January / 1 / 1;
    for (sys_days day = first; day < sys_days(January / 1 / 2401); day += days(1)) {
        const year_month_day date(day);
        const RDate ours{static_cast<int16_t>(static_cast<int>(date.year())),
                         static_cast<uint8_t>(static_cast<unsigned>(date.month())),
                         static_cast<uint8_t>(static_cast<unsigned>(date.day()))};
        ASSERT_EQ(ours.ToDayNumber(), (day - first).count()) << ours.ToText();
    }
    EXPECT_EQ((RDate{1980, 0, 1}.ToDayNumber()), 722'814);
    EXPECT_EQ((RDate{1980, 77, 1}.ToDayNumber()), (RDate{1980, 12, 1}.ToDayNumber()));
}

TEST(RDateTime, ReadsAndWritesItsTexts) {
    const RDateTime expected{{12, 34, 56}, {2013, 6, 17}};
    EXPECT_EQ(RDateTime::Parse(" \t2013-06-17 12:34:56\n"), expected);
    EXPECT_EQ(expected.ToText(), "2013-06-17 12:34:56");
    EXPECT_EQ((RDateTime{{0, 0, 1}, {1, 1, 2}}.GetTotalSeconds()), 86'401);
    EXPECT_EQ((RTime{1, 2, 3, 45}.ToText(true)), "01:02:03.45");
    EXPECT_EQ(RTime::Parse("01:02:03.45"), (RTime{1, 2, 3, 45}));
    EXPECT_EQ(RTime::Parse("7:8:9"), (RTime{7, 8, 9}));
    EXPECT_EQ(RTime::Parse("12:34"), (RTime{12, 34}));
    EXPECT_EQ(RDateTime::Parse("garbage here"), (RDateTime{{}, {0, 1, 1}}));
    EXPECT_THROW(RDateTime::Parse("2013-06-17T12:34:56"), RException);
}

TEST(RDateTime, NowReadsTheClock) {
    RClock::UseForTests({2013, 6, 17, 9, 5, 7, 250});
    EXPECT_EQ(RDateTime::Now(), (RDateTime{{9, 5, 7, 250'000}, {2013, 6, 17}}));
    EXPECT_EQ(RDateTime::NowUTC(), RDateTime::Now());
    RClock::UseSystemClock();
}
