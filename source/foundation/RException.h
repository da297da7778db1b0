#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"

// The one exception type: a message for the user and the kind of failure.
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

// For a handler that lets nothing out: tells the listener "SYSTEM EXCEPTION! " and the operation. There is
// none unless a developer or a test sets it.
void RReportException(const char* operation) noexcept;
extern void (*RExceptionListener)(const RString& report);

// Does the work of a call from a host or the system, into which nothing may be thrown. An RException means
// that the work could not be done; everything else that is thrown is a mistake of ours and reported.
template <class Work>
void RGuard(const char* operation, const Work& work) noexcept {
    try {
        work();
    } catch (const RException&) {
    } catch (...) {
        RReportException(operation);
    }
}
