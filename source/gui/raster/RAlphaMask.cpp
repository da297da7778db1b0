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
                       [color](uint8_t opacity) { return RMultiplyAlpha(color, opacity); });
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
    constexpr int32_t maximalSide = 32'767;
    if (width < 1 || height < 1 || width > maximalSide || height > maximalSide) RThrowInvalidContents({});

    constexpr int32_t tileSize = 16;
    constexpr size_t minimalTileBytes = 8;
    const int32_t tilesPerRow = (width + tileSize - 1) / tileSize;
    const int32_t tileRows = (height + tileSize - 1) / tileSize;
    if (static_cast<size_t>(tilesPerRow) * static_cast<size_t>(tileRows) * minimalTileBytes >
        file.BytesLeft())
        RStream::ThrowReadError();
    RAlphaMask mask({width, height});
    for (int32_t top = 0; top < height; top += tileSize) {
        for (int32_t left = 0; left < width; left += tileSize) {
            const int32_t state = file.TakeInt32();
            if (state != 0 && state != 1) RThrowInvalidContents("Invalid sector state.");
            const uint8_t* const values = file.Take(state ? tileSize * tileSize : 4);
            const int32_t columns = std::min(tileSize, width - left);
            for (int32_t y = 0; y < std::min(tileSize, height - top); ++y) {
                if (state)
                    std::copy_n(values + y * tileSize, columns, mask.At(left, top + y));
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
