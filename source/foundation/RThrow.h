#pragma once

#include "foundation/RException.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"

// Throws an error that the user may read. The message is translated and then filled in by RFormat:
//   RThrow("Unknown audio format {0}.", path);
//   RThrow(RException::Network, "Could not resolve network name \"{0}\".", host);
// If only a bug of ours can cause the error, throw an RException, whose message is not translated:
//   throw RException("Index out of range.");
template <class... Arguments>
[[noreturn]] void RThrow(RException::Code code, const RString& message, const Arguments&... arguments) {
    const RString text = RTranslate(message);
    throw RException(sizeof...(arguments) == 0 ? text : RFormat(text, arguments...), code);
}
template <class... Arguments>
[[noreturn]] void RThrow(const RString& message, const Arguments&... arguments) {
    RThrow(RException::General, message, arguments...);
}

// Returns the system's message for this thread's last failed call. Call it before anything else can fail.
RString RGetLastErrorText();

// Throws after a failed system call, and appends the system's message to ours.
template <class... Arguments>
[[noreturn]] void RThrowSystemError(const RString& message, const Arguments&... arguments) {
    const RString reason = RGetLastErrorText();
    throw RException(RFormat(RTranslate(message), arguments...) + " " + reason);
}

// For readers of all file formats. `detail` says what is wrong with the contents.
[[noreturn]] void RThrowInvalidContents(const RString& detail);

// For operations that a class doesn't support, such as "write to stream".
[[noreturn]] void RThrowNotImplemented(const RString& service);
