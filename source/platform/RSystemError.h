#pragma once

#include <string>

// The system's words for the calling thread's last failed call, as it gives them (a line break may follow);
// empty when it has none. Ask before anything else can fail: even building a message allocates.
std::u16string RGetSystemErrorText();
