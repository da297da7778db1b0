#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"

// The exception type of the whole system: a message for the user, and the kind of failure.
class RException {
public:
    enum Code : int32_t {
        General = 0,
        NotImplemented = 1,
        InvalidArgument = 2,
        InvalidData = 256,     // unreadable or malformed contents
        CannotOpen = 257,      // a file or stream that cannot be opened or initialised
        NotInitialized = 258,  // a stream used before it was opened
        Network = 512,
        HTTP = 513,
        Graphics = 768,
    };

    explicit RException(const RString& text, int32_t kind = General) : message(text), code(kind) {}
    virtual ~RException() = default;

    const RString& GetMessageText() const noexcept { return message; }
    int32_t GetCode() const noexcept { return code; }

private:
    RString message;
    int32_t code;
};

// For handlers that catch every exception: passes "SYSTEM EXCEPTION! " and the name of the operation to
// RExceptionListener. That is null unless a developer or a test sets it.
void RReportException(const char* operation) noexcept;
extern void (*RExceptionListener)(const RString& report);

// Calls `work` for a host or the system, which must never see an exception. An RException means that the work
// could not be done. Any other exception is a bug of ours and is reported.
template <class Work>
void RGuard(const char* operation, const Work& work) noexcept {
    try {
        work();
    } catch (const RException&) {
    } catch (...) {
        RReportException(operation);
    }
}
