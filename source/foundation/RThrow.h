#pragma once

#include "foundation/RException.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"

// Failures that a user may read of. The message is translated and then filled as RFormat does it:
//   RThrow("Unknown audio format {0}.", path);
//   RThrow(RException::Network, "Could not resolve network name \"{0}\".", host);
// What only a mistake of ours can bring about is thrown as it stands:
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

// The system's words for the calling thread's last failed call. Ask before anything else can fail.
RString RGetLastErrorText();

// After such a call: the system's words go behind the message.
template <class... Arguments>
[[noreturn]] void RThrowSystemError(const RString& message, const Arguments&... arguments) {
    const RString reason = RGetLastErrorText();
    throw RException(RFormat(RTranslate(message), arguments...) + " " + reason);
}

// For readers of any format, with what is wrong in it.
[[noreturn]] void RThrowInvalidContents(const RString& detail);

// For operations that a class cannot do, such as "write to stream".
[[noreturn]] void RThrowNotImplemented(const RString& service);
