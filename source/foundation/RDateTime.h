#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"

// Times and dates, and their text form: "2013-06-17 09:05:00", or "09:05:00.250000" with the fraction.
// Parse() keeps the default values of all parts that are missing at the end of the text.

struct RTime {
    uint8_t hour = 0;
    uint8_t minute = 0;
    uint8_t second = 0;
    int32_t fraction = 0;  // microseconds; texts show them without leading zeros

    RString ToText(bool withFraction = false) const;
    static RTime Parse(const RString& text);
    bool operator==(const RTime&) const = default;
};

struct RDate {
    int16_t year = 1980;
    uint8_t month = 1;
    uint8_t day = 1;

    int32_t ToDayNumber() const noexcept;  // 1 January of year 1 is day 0
    RString ToText() const;
    static RDate Parse(const RString& text);
    bool operator==(const RDate&) const = default;
};

struct RDateTime {
    RTime time;
    RDate date;

    static RDateTime Now();
    static RDateTime NowUTC();
    int64_t GetTotalSeconds() const noexcept;  // since the beginning of day 0
    RString ToText() const;
    static RDateTime Parse(const RString& text);  // throws if there is no blank between date and time
    bool operator==(const RDateTime&) const = default;
};
