#pragma once

#include <cstdint>
#include <string>

// The clipboard that all programs share. It holds one item at a time, in a format that is identified by a
// number. If a call fails, the system's last error stays set for the error message.
class RSystemClipboard {
public:
    enum class Result { Done, NotOpened, NoData, NoMemory, Refused };

    // Returns the number of a named format, which is the same in every program, or 0 if the system refuses.
    static int32_t RegisterFormat(const std::u16string& name);
    static Result Set(int32_t format, const std::string& bytes);
    static Result Get(int32_t format, std::string& bytes);  // may return more bytes than were stored
};
