#include <windows.h>

#include <shellapi.h>

#include "gui/system/windows/RWindowSystemMSWindows.h"
#include "platform/RComApartment.h"

namespace {

// Returns the pixels of a system bitmap, top row first, whatever its colour format.
RBitmap Read(HBITMAP bitmap) {
    BITMAP description = {};
    GetObjectW(bitmap, sizeof(description), &description);
    RBitmap picture({description.bmWidth, description.bmHeight});
    if (picture.IsEmpty()) return picture;
    BITMAPINFO info = {};
    info.bmiHeader.biSize = sizeof(info.bmiHeader);
    info.bmiHeader.biWidth = picture.Width();
    info.bmiHeader.biHeight = -picture.Height();
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    const HDC screen = GetDC(nullptr);
    const int rows = GetDIBits(screen, bitmap, 0, static_cast<UINT>(picture.Height()), picture.At(0, 0),
                               &info, DIB_RGB_COLORS);
    ReleaseDC(nullptr, screen);
    if (rows == 0) picture.Clear();
    return picture;
}

// Old icons have no alpha; their mask is white where they are transparent.
RBitmap Combine(RBitmap colors, const RBitmap& mask) {
    bool hasAlpha = false;
    for (int32_t y = 0; y < colors.Height(); ++y)
        for (int32_t x = 0; x < colors.Width(); ++x)
            hasAlpha = hasAlpha || colors.At(x, y)->alpha != 0;
    for (int32_t y = 0; y < colors.Height(); ++y)
        for (int32_t x = 0; x < colors.Width(); ++x) {
            const bool isMasked = mask.Bounds().Contains({x, y}) && mask.At(x, y)->green != 0;
            if (isMasked)
                colors.At(x, y)->alpha = 0;
            else if (!hasAlpha)
                colors.At(x, y)->alpha = 255;
        }
    return colors;
}

}  // namespace

RBitmap RWindowSystemMSWindows::GetFileIcon(const RString& path, bool isLarge) {
    const RComApartment components;
    std::u16string scratch;
    SHFILEINFOW file = {};
    if (!SHGetFileInfoW(reinterpret_cast<const wchar_t*>(path.GetWideBuffer(scratch).data()), 0, &file,
                        sizeof(file), SHGFI_ICON | (isLarge ? SHGFI_LARGEICON : SHGFI_SMALLICON)))
        return {};
    RBitmap icon;
    ICONINFO parts = {};
    if (GetIconInfo(file.hIcon, &parts)) {
        if (parts.hbmColor) icon = Combine(Read(parts.hbmColor), Read(parts.hbmMask));
        DeleteObject(parts.hbmColor);
        DeleteObject(parts.hbmMask);
    }
    DestroyIcon(file.hIcon);
    return icon;
}
