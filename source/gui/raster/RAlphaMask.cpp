#include "gui/raster/RAlphaMask.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/RImageBytes.h"

void RAlphaMask::SetSize(RSize newSize) {
    size = newSize.IsEmpty() ? RSize() : newSize;
    coverage.assign(size_t(size.width) * size_t(size.height), 0);
}

RBitmap RAlphaMask::ToBitmap(RColor color) const {
    RBitmap bitmap(size);
    for (int32_t y = 0; y < size.height; ++y)
        std::transform(At(0, y), At(0, y) + size.width, bitmap.At(0, y),
                       [color](uint8_t covered) { return RMultiplyAlpha(color, covered); });
    return bitmap;
}

// The file consists of a header of 20 bytes that begins with the width and height (4 bytes each), the mask in
// tiles of 16 by 16 pixels, row by row, and "MASK". Each tile begins with a 4-byte state: 0 is followed by
// the one value of all its pixels (4 bytes), 1 by 256 values.
void RAlphaMask::Load(RStream& stream) {
    SetSize({});
    RImageBytes file(stream);
    const int32_t width = file.TakeInt32();
    const int32_t height = file.TakeInt32();
    file.Take(12);
    constexpr int32_t greatestSide = 32'767;
    if (width < 1 || height < 1 || width > greatestSide || height > greatestSide) RThrowInvalidContents({});

    constexpr int32_t side = 16;
    constexpr size_t shortestSquare = 8;
    const int32_t across = (width + side - 1) / side;
    const int32_t down = (height + side - 1) / side;
    if (static_cast<size_t>(across) * static_cast<size_t>(down) * shortestSquare > file.Left())
        RStream::ThrowReadError();
    RAlphaMask mask({width, height});
    for (int32_t top = 0; top < height; top += side) {
        for (int32_t left = 0; left < width; left += side) {
            const int32_t state = file.TakeInt32();
            if (state != 0 && state != 1) RThrowInvalidContents("Invalid sector state.");
            const uint8_t* const values = file.Take(state ? side * side : 4);
            const int32_t columns = std::min(side, width - left);
            for (int32_t y = 0; y < std::min(side, height - top); ++y) {
                if (state)
                    std::copy_n(values + y * side, columns, mask.At(left, top + y));
                else
                    std::fill_n(mask.At(left, top + y), columns, values[0]);
            }
        }
    }
    if (std::string_view(reinterpret_cast<const char*>(file.Take(4)), 4) != "MASK")
        RThrowInvalidContents("No alpha mask terminator found.");
    *this = std::move(mask);
}

void RAlphaMask::LoadFromMemory(const void* bytes, int32_t byteCount) {
    RMemoryStream stream;
    stream.AttachBuffer(bytes, byteCount);
    Load(stream);
}
