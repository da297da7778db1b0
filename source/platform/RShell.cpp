#include "platform/RShell.h"

#include <utility>

namespace {
std::function<void(const std::u16string&)> testOpener;
}

void RShell::UseForTests(std::function<void(const std::u16string&)> opener) {
    testOpener = std::move(opener);
}

std::optional<uint32_t> RShell::Open(const Command& command) {
    if (!testOpener) return OpenWithSystem(command);
    testOpener(command.target);
    return 0;
}

void RShell::ShowWarningBox(const std::u16string& text) {
    testOpener ? testOpener(text) : WarnWithSystem(text);
}
