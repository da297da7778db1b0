#include "platform/RSystemClipboard.h"

#include <windows.h>

#include <cstring>
#include <new>

namespace {

// Clipboard managers read the clipboard whenever it changes, so another program may hold it for a moment.
bool Open() {
    for (int attempt = 0; !OpenClipboard(nullptr); ++attempt) {
        if (attempt == 20) return false;
        Sleep(10);
    }
    return true;
}

// Cleans up, but keeps the system's last error for the message to the user.
RSystemClipboard::Result Fail(RSystemClipboard::Result result, HGLOBAL block, bool opened) {
    const DWORD error = GetLastError();
    if (block) GlobalFree(block);
    if (opened) CloseClipboard();
    SetLastError(error);
    return result;
}

}  // namespace

int32_t RSystemClipboard::RegisterFormat(const std::u16string& name) {
    return static_cast<int32_t>(RegisterClipboardFormatW(reinterpret_cast<const wchar_t*>(name.c_str())));
}

RSystemClipboard::Result RSystemClipboard::Set(int32_t format, const std::string& bytes) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    void* const target = block ? GlobalLock(block) : nullptr;
    if (!target) return Fail(Result::NoMemory, block, false);
    std::memcpy(target, bytes.data(), bytes.size());
    GlobalUnlock(block);

    if (!Open()) return Fail(Result::NotOpened, block, false);
    EmptyClipboard();
    if (!SetClipboardData(static_cast<UINT>(format), block)) return Fail(Result::Refused, block, true);
    CloseClipboard();
    return Result::Done;
}

RSystemClipboard::Result RSystemClipboard::Get(int32_t format, std::string& bytes) {
    if (!Open()) return Result::NotOpened;
    const HANDLE block = GetClipboardData(static_cast<UINT>(format));
    if (!block) return Fail(Result::NoData, nullptr, true);
    const void* const source = GlobalLock(block);
    if (!source) return Fail(Result::NoMemory, nullptr, true);
    try {
        bytes.assign(static_cast<const char*>(source), GlobalSize(block));
    } catch (const std::bad_alloc&) {
        // Close the clipboard in any case: while it is open here, no other program can use it.
        GlobalUnlock(block);
        SetLastError(ERROR_OUTOFMEMORY);
        return Fail(Result::NoMemory, nullptr, true);
    }
    GlobalUnlock(block);
    CloseClipboard();
    return Result::Done;
}
