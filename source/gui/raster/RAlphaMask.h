#pragma once

#include <vector>

#include "gui/RGeometry.h"
#include "gui/raster/RColor.h"

class RBitmap;
class RStream;

// How much of each pixel is covered, from 0 to 255, row by row: the shape of a letter or of a symbol, which
// takes its colour when it is drawn.
class RAlphaMask {
public:
    RAlphaMask() = default;
    explicit RAlphaMask(RSize newSize) { SetSize(newSize); }

    int32_t Width() const noexcept { return size.width; }
    int32_t Height() const noexcept { return size.height; }
    RSize Size() const noexcept { return size; }
    RRect Bounds() const noexcept { return RRect::FromCorner({}, size); }
    bool IsEmpty() const noexcept { return coverage.empty(); }

    // For a place inside the mask; the rest of its row follows.
    uint8_t* At(int32_t x, int32_t y) noexcept {
        return &coverage[size_t(y) * size_t(size.width) + size_t(x)];
    }
    const uint8_t* At(int32_t x, int32_t y) const noexcept { return const_cast<RAlphaMask*>(this)->At(x, y); }

    void SetSize(RSize newSize);  // makes a mask that covers nothing

    RBitmap ToBitmap(RColor color) const;  // the colour everywhere, with as much alpha as is covered

    // Small masks that the program brings along. Damaged ones throw and leave an empty mask.
    void Load(RStream& stream);
    void LoadFromMemory(const void* bytes, int32_t byteCount);

    // Whether drawing leaves the pixels of coverage 0 as they are, as letters do. Otherwise it treats them
    // like all others, and few colour operations change nothing where nothing is covered.
    bool skipsUncovered = false;

private:
    RSize size;
    std::vector<uint8_t> coverage;
};
