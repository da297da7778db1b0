#include "gui/system/windows/RWin32Cursor.h"

#include <windows.h>

#include <vector>

#include "foundation/RThrow.h"
#include "gui/system/RCursor.h"

static HCURSOR lastShown = nullptr;

RWin32Cursor::RWin32Cursor(const RCursor& cursor) {
    const int32_t width = cursor.image.Width();
    const int32_t height = cursor.image.Height();
    const size_t maskRowBytes = (static_cast<size_t>(width) + 15) / 16 * 2;
    std::vector<RColor> colors;
    std::vector<uint8_t> mask(maskRowBytes * static_cast<size_t>(height));
    colors.reserve(static_cast<size_t>(width) * static_cast<size_t>(height));
    for (int32_t y = 0; y < height; ++y)
        for (int32_t x = 0; x < width; ++x) {
            const RColor pixel = *cursor.image.At(x, y);
            const bool isOpaque = pixel.alpha >= cursor.minimalAlpha;
            colors.push_back(isOpaque ? RColor{pixel.blue, pixel.green, pixel.red, 255} : RColor{});
            if (!isOpaque)
                mask[static_cast<size_t>(y) * maskRowBytes + static_cast<size_t>(x / 8)] |=
                    static_cast<uint8_t>(0x80 >> x % 8);
        }

    ICONINFO info = {};
    info.xHotspot = static_cast<DWORD>(cursor.hotSpot.x);
    info.yHotspot = static_cast<DWORD>(cursor.hotSpot.y);
    info.hbmMask = CreateBitmap(width, height, 1, 1, mask.data());
    info.hbmColor = CreateBitmap(width, height, 1, 32, colors.data());
    handle = CreateIconIndirect(&info);
    DeleteObject(info.hbmMask);
    DeleteObject(info.hbmColor);
    if (!handle) RThrow("Could not create system cursor.");
}

RWin32Cursor::~RWin32Cursor() {
    if (lastShown == handle) lastShown = nullptr;
    DestroyCursor(handle);
}

void RWin32Cursor::Show() const noexcept {
    lastShown = handle;
    SetCursor(handle);
}

void RWin32Cursor::ShowLast() noexcept {
    SetCursor(lastShown ? lastShown : LoadCursorW(nullptr, IDC_ARROW));
}
