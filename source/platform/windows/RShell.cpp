#include "platform/RShell.h"

#include <windows.h>

#include <shellapi.h>

namespace {

// As programs take their command line apart: a quoted argument, in which backslashes count only before a
// quotation mark.
std::wstring Quote(const std::u16string& argument) {
    std::wstring quoted = L"\"";
    size_t backslashes = 0;
    for (const char16_t character : argument) {
        if (character == u'"') quoted.append(backslashes + 1, L'\\');
        quoted += static_cast<wchar_t>(character);
        backslashes = character == u'\\' ? backslashes + 1 : 0;
    }
    return quoted.append(backslashes, L'\\') + L'"';
}

std::wstring Join(const std::vector<std::u16string>& arguments) {
    std::wstring line;
    for (const std::u16string& argument : arguments)
        line += (line.empty() ? L"" : L" ") + Quote(argument);
    return line;
}

const wchar_t* OrNull(const std::u16string& text) {
    return text.empty() ? nullptr : reinterpret_cast<const wchar_t*>(text.c_str());
}

uint32_t WaitAndClose(HANDLE process, bool wait) {
    DWORD exitCode = 0;
    if (process && wait) {
        WaitForSingleObject(process, INFINITE);
        GetExitCodeProcess(process, &exitCode);
    }
    if (process) CloseHandle(process);
    return exitCode;
}

}  // namespace

std::optional<uint32_t> RShell::Start(const Command& command) {
    std::wstring line = Quote(command.target);
    if (!command.arguments.empty()) line += L' ' + Join(command.arguments);
    STARTUPINFOW start{};
    start.cb = sizeof(start);
    PROCESS_INFORMATION started{};
    if (!CreateProcessW(OrNull(command.target), line.data(), nullptr, nullptr, FALSE, 0, nullptr,
                        OrNull(command.workingFolder), &start, &started))
        return std::nullopt;
    CloseHandle(started.hThread);
    return WaitAndClose(started.hProcess, command.wait);
}

std::optional<uint32_t> RShell::OpenWithSystem(const Command& command) {
    const std::wstring parameters = Join(command.arguments);
    SHELLEXECUTEINFOW info{};
    info.cbSize = sizeof(info);
    info.fMask = SEE_MASK_NOCLOSEPROCESS | SEE_MASK_FLAG_NO_UI;
    info.lpVerb = L"open";
    info.lpFile = OrNull(command.target);
    info.lpParameters = parameters.c_str();
    info.lpDirectory = OrNull(command.workingFolder);
    info.nShow = SW_SHOWNORMAL;
    if (!ShellExecuteExW(&info)) return std::nullopt;
    return WaitAndClose(info.hProcess, command.wait);
}
