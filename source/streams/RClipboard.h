#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"
#include "streams/RMemoryStream.h"

// The system's clipboard, as bytes in formats known by their numbers. What fails throws with the system's
// reason.
int32_t RRegisterClipboardFormat(const RString& name);  // the same number for the same name, in every program
void RSetClipboardData(int32_t format, const RSharedBuffer& bytes);  // no bytes: the clipboard stays as it is
RSharedBuffer RGetClipboardData(int32_t format);  // the system may have put some bytes behind the data

void RSetClipboardText(const RString& text);
RString RGetClipboardText();
