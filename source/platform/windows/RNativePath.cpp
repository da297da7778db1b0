#include "platform/windows/RNativePath.h"

#include <windows.h>

// "C:" gets a backslash, because alone it means the current folder of that drive. A path of 240 characters or
// more gets the prefix "\\?\", which lifts the old limit of about 250.
std::wstring RNativePath(const std::u16string& path) {
    std::wstring native(path.begin(), path.end());
    std::replace(native.begin(), native.end(), L'/', L'\\');
    if (native.size() == 2 && native[1] == L':') native += L'\\';
    if (native.size() < 240 || native.starts_with(L"\\\\?\\")) return native;
    native = RGetSystemText(
        [&](DWORD size, wchar_t* text) { return GetFullPathNameW(native.c_str(), size, text, nullptr); });
    return native.starts_with(L"\\\\") ? L"\\\\?\\UNC" + native.substr(1) : L"\\\\?\\" + native;
}
