#include "foundation/RDateTime.h"

#include <algorithm>
#include <array>

#include "foundation/RException.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTextScanner.h"
#include "platform/RClock.h"

namespace {

RDateTime FromCalendar(const RClock::Calendar& now) {
    return {{static_cast<uint8_t>(now.hour), static_cast<uint8_t>(now.minute),
             static_cast<uint8_t>(now.second), now.millisecond * 1000},
            {static_cast<int16_t>(now.year), static_cast<uint8_t>(now.month), static_cast<uint8_t>(now.day)}};
}

}  // namespace

RString RTime::ToText(bool withFraction) const {
    return withFraction ? RFormat("{0:02}:{1:02}:{2:02}.{3}", hour, minute, second, fraction)
                        : RFormat("{0:02}:{1:02}:{2:02}", hour, minute, second);
}

RTime RTime::Parse(const RString& text) {
    RTime time;
    RTextScanner("{0:02}:{1:02}:{2:02}.{3}", text)
        .GetByte(time.hour)
        .GetByte(time.minute)
        .GetByte(time.second)
        .GetInt32(time.fraction);
    return time;
}

int32_t RDate::ToDayNumber() const noexcept {
    static constexpr std::array<int32_t, 12> daysBefore = {0,   31,  59,  90,  120, 151,
                                                           181, 212, 243, 273, 304, 334};
    const int32_t validMonth = std::clamp<int32_t>(static_cast<int8_t>(month), 1, 12);
    const bool isLeapYear = year > 0 && year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
    const int32_t dayOfYear =
        daysBefore[static_cast<size_t>(validMonth - 1)] + (isLeapYear && validMonth > 2) + day;
    const int32_t pastYears = year - 1;
    return 365 * pastYears + pastYears / 4 - pastYears / 100 + pastYears / 400 + dayOfYear - 1;
}

RString RDate::ToText() const {
    return RFormat("{0:04}-{1:02}-{2:02}", year, month, day);
}

RDate RDate::Parse(const RString& text) {
    RDate date;
    RTextScanner("{0:04}-{1:02}-{2:02}", text).GetInt16(date.year).GetByte(date.month).GetByte(date.day);
    return date;
}

RDateTime RDateTime::Now() {
    return FromCalendar(RClock::GetLocalTime());
}

RDateTime RDateTime::NowUTC() {
    return FromCalendar(RClock::GetUTC());
}

int64_t RDateTime::GetTotalSeconds() const noexcept {
    return date.ToDayNumber() * INT64_C(86'400) + time.hour * 3'600 + time.minute * 60 + time.second;
}

RString RDateTime::ToText() const {
    return RFormat("{0} {1}", date.ToText(), time.ToText());
}

RDateTime RDateTime::Parse(const RString& text) {
    const RString trimmed = text.Trimmed();
    const int32_t blank = trimmed.FindChar(u' ');
    if (blank < 0) throw RException("Invalid datetime format.");
    return {RTime::Parse(trimmed.SubString(blank + 1)), RDate::Parse(trimmed.SubString(0, blank))};
}
