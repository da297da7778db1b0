#pragma once

#include <string>

// Returns the system's message for this thread's last failed call, perhaps with a line break at the end, or
// an empty text. Call it before anything else can fail: even building a message allocates memory.
std::u16string RGetSystemErrorText();
