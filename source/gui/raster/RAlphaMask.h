#pragma once

#include <vector>

#include "gui/RGeometry.h"
#include "gui/raster/RColor.h"

class RBitmap;
class RStream;

// The coverage of each pixel, from 0 to 255, row by row. It describes the shape of a letter or symbol, which
// gets its colour when it is drawn.
class RAlphaMask {
public:
    RAlphaMask() = default;
    explicit RAlphaMask(RSize newSize) { SetSize(newSize); }

    int32_t Width() const noexcept { return size.width; }
    int32_t Height() const noexcept { return size.height; }
    RSize Size() const noexcept { return size; }
    RRect Bounds() const noexcept { return RRect::FromCorner({}, size); }
    bool IsEmpty() const noexcept { return coverage.empty(); }

    // The position must lie inside the mask. The returned pointer can also be used for the rest of the row.
    uint8_t* At(int32_t x, int32_t y) noexcept {
        return &coverage[size_t(y) * size_t(size.width) + size_t(x)];
    }
    const uint8_t* At(int32_t x, int32_t y) const noexcept { return const_cast<RAlphaMask*>(this)->At(x, y); }

    void SetSize(RSize newSize);  // sets all coverage to 0

    RBitmap ToBitmap(RColor color) const;  // the colour in every pixel, its alpha scaled by the coverage

    // Load a small mask in the program's own format. Throw if the data is damaged, and leave the mask empty.
    void Load(RStream& stream);
    void LoadFromMemory(const void* bytes, int32_t byteCount);

    // If true, drawing leaves pixels with coverage 0 unchanged, as letters need it. Otherwise it treats them
    // like all others, and most colour operations change a pixel slightly even at coverage 0.
    bool skipsUncovered = false;

private:
    RSize size;
    std::vector<uint8_t> coverage;
};
