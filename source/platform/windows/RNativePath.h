#pragma once

#include <algorithm>
#include <string>

// Converts a path to the form that Windows functions take, whatever its length.
std::wstring RNativePath(const std::u16string& path);

// Returns the text from a Windows function that fills a buffer and returns how much room it needs.
template <class Function>
std::wstring RGetSystemText(Function function) {
    using Size = unsigned long;  // the system's DWORD
    std::wstring text(260, L'\0');
    Size length = function(static_cast<Size>(text.size()), text.data());
    if (length > text.size()) {
        text.resize(length);
        length = function(static_cast<Size>(text.size()), text.data());
    }
    text.resize(std::min<size_t>(length, text.size()));
    return text;
}
