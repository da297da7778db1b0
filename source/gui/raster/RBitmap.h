#pragma once

#include <vector>

#include "gui/RGeometry.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/raster/RColor.h"

class RStream;

// A bitmap of 32-bit pixels, stored from the top row down, without padding between rows. Everything that the
// toolkit shows is drawn into an RBitmap.
// Drawing is limited to the clip rectangle, which always lies inside the bitmap or is empty. Reading, for
// example as the source of a blit, ignores it.
class RBitmap {
public:
    RBitmap() = default;
    explicit RBitmap(RSize newSize) { SetSize(newSize); }

    int32_t Width() const noexcept { return size.width; }
    int32_t Height() const noexcept { return size.height; }
    RSize Size() const noexcept { return size; }
    RRect Bounds() const noexcept { return RRect::FromCorner({}, size); }
    bool IsEmpty() const noexcept { return pixels.empty(); }

    // The position must lie inside the bitmap. The returned pointer can also be used for the rest of the row.
    RColor* At(int32_t x, int32_t y) noexcept { return &pixels[size_t(y) * size_t(size.width) + size_t(x)]; }
    const RColor* At(int32_t x, int32_t y) const noexcept { return const_cast<RBitmap*>(this)->At(x, y); }

    const RRect& ClipRect() const noexcept { return clip; }
    void SetClipRect(const RRect& area) noexcept { clip = area.Intersection(Bounds()); }

    // Does nothing if the size stays the same. Otherwise the bitmap becomes transparent, and its clip
    // rectangle covers all of it. Without width or height it becomes empty. Throws std::bad_alloc for 2 GiB
    // of pixels or more.
    void SetSize(RSize newSize);
    void Clear() noexcept { *this = RBitmap(); }

    // Copies pixels unchanged, including alpha. The source pixel at `origin` goes to the top left corner of
    // the area. Returns the part of the area that was copied, which both the clip rectangle and the source
    // cover. The source may be this bitmap.
    RRect CopyRect(const RRect& area, const RBitmap& source, RPoint origin) noexcept;

    // Stretches the picture to another size. A size of 0 by 0 changes nothing.
    void Resample(RSize newSize);
    void FlipVertically() noexcept;

    // Colour adjustments for the pictures of a style. They keep the alpha.
    //
    // Colorize and ColorizeWithSaturation change the hue to that of the tint, by the amount of the tint's
    // alpha. Colorize keeps the saturation of each pixel, ColorizeWithSaturation takes that of the tint.
    void Colorize(RColor tint) noexcept;
    void ColorizeWithSaturation(RColor tint);
    void ChangeSaturation(int32_t offset, float factor) noexcept;
    // Scales the distance of each channel from middle grey by contrast / 255, then adds the brightness.
    void ChangeContrastBrightness(int32_t contrast, int32_t brightness) noexcept;

    // Blurs the picture: mixes each pixel, except those at the borders, with its four neighbours. At an
    // amount of 1, nothing remains of the pixel itself.
    void Smooth(float amount) noexcept;

    RAlphaMask ExtractAlphaMask() const;

    // Load a picture from the rest of the stream. If the file is damaged, throw and leave the bitmap empty.
    // TGA may be grey (8 bits), have 16, 24 or 32 bits, or a palette; PNG may have any format.
    void LoadTGA(RStream& stream);
    void LoadPNG(RStream& stream);
    void SavePNG(RStream& stream) const;

    // The start of the next line: `pen` for MoveTo and LineTo, `penF` for MoveToF and LineToF.
    RPoint pen;
    RPointF penF;

private:
    static constexpr size_t maximalPixelCount = INT32_MAX / sizeof(RColor);

    RSize size;
    RRect clip;
    std::vector<RColor> pixels;
};
