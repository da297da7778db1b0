#include "platform/RShell.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <thread>

std::optional<uint32_t> RShell::Start(const Command& command) {
    const auto native = [](const std::u16string& text) { return std::filesystem::path(text).string(); };
    std::vector<std::string> texts{native(command.target)};
    for (const std::u16string& argument : command.arguments)
        texts.push_back(native(argument));
    std::vector<char*> pointers;
    for (std::string& text : texts)
        pointers.push_back(text.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (!command.workingFolder.empty())
        posix_spawn_file_actions_addchdir_np(&actions, native(command.workingFolder).c_str());
    pid_t process = 0;
    errno = posix_spawn(&process, texts.front().c_str(), &actions, nullptr, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (process == 0) return std::nullopt;

    const auto waitForEnd = [process] {
        int status = 0;
        waitpid(process, &status, 0);
        return static_cast<uint32_t>(WEXITSTATUS(status));
    };
    if (command.wait) return waitForEnd();
    std::thread(waitForEnd).detach();  // otherwise the process would remain as a zombie
    return 0;
}

// The native build only runs tests, and has no desktop on which it could open anything.
std::optional<uint32_t> RShell::OpenWithSystem(const Command&) {
    errno = ENOTSUP;
    return std::nullopt;
}
void RShell::WarnWithSystem(const std::u16string&) {}

RShell::Icon RShell::LoadIcon(const std::u16string&, bool) {
    return {};
}
