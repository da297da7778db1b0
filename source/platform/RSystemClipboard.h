#pragma once

#include <cstdint>
#include <string>

// The clipboard that all programs share. It holds one thing at a time, in formats known by their numbers.
// What fails leaves the system's last error as it is, for the message.
class RSystemClipboard {
public:
    enum class Result { Done, NotOpened, NoData, NoMemory, Refused };

    // The same number for the same name, in every program; 0 when the system refuses.
    static int32_t RegisterFormat(const std::u16string& name);
    static Result Set(int32_t format, const std::string& bytes);
    static Result Get(int32_t format, std::string& bytes);  // there may be more bytes than were put there
};
