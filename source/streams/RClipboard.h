#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"
#include "streams/RMemoryStream.h"

// The system's clipboard. Data is read and written as bytes, in a format that is identified by a number. If a
// call fails, it throws, with the system's message if there is one.
int32_t RRegisterClipboardFormat(const RString& name);  // gives each name the same number in all programs
void RSetClipboardData(int32_t format, const RSharedBuffer& bytes);  // does nothing if there are no bytes
RSharedBuffer RGetClipboardData(int32_t format);  // the system may add some bytes after the data

void RSetClipboardText(const RString& text);
RString RGetClipboardText();
