#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <type_traits>

#include "foundation/texts/RPlaceholder.h"
#include "foundation/texts/RString.h"

// Fills in texts with placeholders, such as "{0} of {1}", "{0;.2} dB" or "{0:02}". The first argument
// replaces "{0}", the second one "{1}", and so on, whatever their order in the text:
//   RFormatter("{1}: {0;.1} Hz").Add(frequency).Add(name).GetResult()
// or, shorter, RFormat("{1}: {0;.1} Hz", frequency, name).
// An argument without a placeholder is ignored.
class RFormatter {
public:
    explicit RFormatter(const RString& format);

    RFormatter& AddString(const RString& text);
    RFormatter& AddInteger(int64_t value);
    RFormatter& AddUnsigned(uint64_t value);
    RFormatter& AddDouble(double value);

    RFormatter& Add(const RString& text) { return AddString(text); }
    RFormatter& Add(const char* text) { return AddString(RString::FromCText(text)); }
    template <class T>
    requires(std::is_arithmetic_v<T> && !std::same_as<T, char16_t>) RFormatter& Add(T value) {
        if constexpr (std::is_floating_point_v<T>)
            return AddDouble(value);
        else if constexpr (std::is_signed_v<T>)
            return AddInteger(value);
        else
            return AddUnsigned(value);
    }

    const RString& GetResult() const noexcept { return result; }

private:
    struct Placeholder : RPlaceholder {
        int32_t position = -1;  // in the result; -1: the text has no such placeholder
        uint8_t order = 0;      // the order among placeholders at the same position
    };

    void ReadPlaceholder(const RString& format, int32_t& index);
    const RPlaceholder& GetNextPlaceholder() const noexcept;

    std::array<Placeholder, RPlaceholder::count> placeholders;
    int32_t placeholderCount = 0;  // the highest placeholder number, plus one
    RString result;
    int32_t nextArgument = 0;
};

template <class... Arguments>
RString RFormat(const RString& format, const Arguments&... arguments) {
    RFormatter formatter(format);
    (formatter.Add(arguments), ...);
    return formatter.GetResult();
}
