#pragma once

#include <filesystem>

#include "platform/RFileLock.h"

// All programs share one clipboard, tests that run at the same time included: while this lives, the others
// wait.
class ClipboardTurn {
public:
    ClipboardTurn() { lock.Lock(-1); }

private:
    RFileLock lock{(std::filesystem::temp_directory_path() / "Varnelle clipboard").u16string()};
};
