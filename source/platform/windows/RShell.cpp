#include "platform/RShell.h"

#include <windows.h>

#include <shellapi.h>
#undef LoadIcon  // the macro would rename RShell::LoadIcon

#include <algorithm>

#include "platform/windows/RNativePath.h"

namespace {

// Quotes an argument for a command line. Programs treat backslashes as escape characters
// only before a quotation mark.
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

// Copies a bitmap of the system into an array with 32 bits per pixel.
std::vector<uint32_t> GetPixels(HBITMAP bitmap, int32_t width, int32_t height) {
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height));
    BITMAPINFO info{};
    info.bmiHeader.biSize = sizeof(info.bmiHeader);
    info.bmiHeader.biWidth = width;
    info.bmiHeader.biHeight = -height;  // the top row first
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    const HDC screen = GetDC(nullptr);
    GetDIBits(screen, bitmap, 0, static_cast<UINT>(height), pixels.data(), &info, DIB_RGB_COLORS);
    ReleaseDC(nullptr, screen);
    return pixels;
}

RShell::Icon ReadIcon(HICON icon) {
    ICONINFO parts{};
    if (!GetIconInfo(icon, &parts)) return {};
    BITMAP size{};
    RShell::Icon read;
    if (parts.hbmColor && GetObjectW(parts.hbmColor, sizeof(size), &size)) {
        read = {size.bmWidth, size.bmHeight, GetPixels(parts.hbmColor, size.bmWidth, size.bmHeight)};
        // Old icons have a mask instead of an alpha channel. Its black pixels are the opaque ones.
        constexpr uint32_t alpha = 0xff000000;
        if (std::ranges::none_of(read.pixels, [](uint32_t pixel) { return pixel & alpha; })) {
            const std::vector<uint32_t> mask = GetPixels(parts.hbmMask, size.bmWidth, size.bmHeight);
            for (size_t index = 0; index < mask.size(); ++index)
                if (!(mask[index] & ~alpha)) read.pixels[index] |= alpha;
        }
    }
    if (parts.hbmColor) DeleteObject(parts.hbmColor);
    DeleteObject(parts.hbmMask);
    return read;
}

}  // namespace

RShell::Icon RShell::LoadIcon(const std::u16string& path, bool isLarge) {
    SHFILEINFOW info{};
    const std::wstring native = RNativePath(path);
    if (!SHGetFileInfoW(native.c_str(), 0, &info, sizeof(info),
                        SHGFI_ICON | (isLarge ? SHGFI_LARGEICON : SHGFI_SMALLICON)) ||
        !info.hIcon)
        return {};
    Icon icon = ReadIcon(info.hIcon);
    DestroyIcon(info.hIcon);
    return icon;
}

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

void RShell::WarnWithSystem(const std::u16string& text) {
    MessageBoxW(nullptr, reinterpret_cast<const wchar_t*>(text.c_str()), nullptr, MB_OK | MB_ICONWARNING);
}
