#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

// Other programs: started by us, or by the user's shell for a document or a web address.
class RShell {
public:
    struct Command {
        std::u16string target;  // the program, or what the shell shall open
        std::vector<std::u16string> arguments = {};
        std::u16string workingFolder = {};  // empty: ours
        bool wait = false;                  // until the program has ended
    };

    // Both give the exit code when they wait, else 0, and nothing when the system refuses.
    static std::optional<uint32_t> Start(const Command& command);
    static std::optional<uint32_t> Open(const Command& command);

    // The picture that the shell shows for a file or folder: 32 bits for each pixel, with blue in the lowest
    // ones and alpha in the highest. Without pixels where there is none. It may take long, or for ever.
    struct Icon {
        int32_t width = 0;
        int32_t height = 0;
        std::vector<uint32_t> pixels = {};
    };
    static Icon LoadIcon(const std::u16string& path, bool isLarge);

    // The system's own message, for when there can be no window of ours. It waits until the user has read it.
    static void ShowWarningBox(const std::u16string& text);

    // For tests: Open hands its target to this function and does nothing else, and ShowWarningBox its text.
    static void UseForTests(std::function<void(const std::u16string& target)> opener = {});

private:
    static std::optional<uint32_t> OpenWithSystem(const Command& command);
    static void WarnWithSystem(const std::u16string& text);
};
