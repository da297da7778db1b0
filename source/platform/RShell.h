#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

// Starts other programs, directly or through the user's shell, which also opens documents and web addresses.
class RShell {
public:
    struct Command {
        std::u16string target;  // the program, or the document or address to open
        std::vector<std::u16string> arguments = {};
        std::u16string workingFolder = {};  // empty: the current folder of this process
        bool wait = false;                  // wait until the program has ended
    };

    // Both return nothing if the system refuses, the exit code if they waited for it, and 0 otherwise.
    static std::optional<uint32_t> Start(const Command& command);
    static std::optional<uint32_t> Open(const Command& command);

    // The icon that the shell shows for a file or folder, with 32 bits per pixel: blue in the lowest byte,
    // alpha in the highest. It has no pixels if there is no icon. LoadIcon may take long or never return.
    struct Icon {
        int32_t width = 0;
        int32_t height = 0;
        std::vector<uint32_t> pixels = {};
    };
    static Icon LoadIcon(const std::u16string& path, bool isLarge);

    // Shows a message box of the system, for when none of our windows can open. Returns when it is closed.
    static void ShowWarningBox(const std::u16string& text);

    // For tests: Open only passes its target to this function, and ShowWarningBox its text. Without an
    // argument, both work normally again.
    static void UseForTests(std::function<void(const std::u16string& target)> opener = {});

private:
    static std::optional<uint32_t> OpenWithSystem(const Command& command);
    static void WarnWithSystem(const std::u16string& text);
};
