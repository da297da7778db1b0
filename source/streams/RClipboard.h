#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"
#include "streams/RMemoryStream.h"

// The system's clipboard. Data is read and written as bytes, in a format that is identified by a number.
// Reading and writing throw if they fail, with the system's message if there is one.

// Returns the number of a named format, which is the same in all programs, or 0 if the system refuses.
int32_t RRegisterClipboardFormat(const RString& name);
void RSetClipboardData(int32_t format, const RSharedBuffer& bytes);  // does nothing if there are no bytes
RSharedBuffer RGetClipboardData(int32_t format);  // the system may add some bytes after the data

void RSetClipboardText(const RString& text);
RString RGetClipboardText();
