#pragma once

#include <filesystem>

#include "platform/RFileLock.h"

// Gives a test the clipboard for itself. All programs share one clipboard, so other tests that need it wait
// while this object exists.
class ClipboardTurn {
public:
    ClipboardTurn() { lock.Lock(-1); }

private:
    RFileLock lock{(std::filesystem::temp_directory_path() / "Varnelle clipboard").u16string()};
};
