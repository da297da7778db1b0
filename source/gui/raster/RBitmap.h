#pragma once

#include <vector>

#include "gui/RGeometry.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/raster/RColor.h"

class RStream;

// A picture of 32-bit pixels, its top row first and each row directly behind the one before it. Everything
// that the toolkit shows is drawn into one of these.
// Drawing stays inside the clip rectangle, which always lies inside the picture, or is empty. Reading, as the
// source of a blit for instance, does not care about it.
class RBitmap {
public:
    RBitmap() = default;
    explicit RBitmap(RSize newSize) { SetSize(newSize); }

    int32_t Width() const noexcept { return size.width; }
    int32_t Height() const noexcept { return size.height; }
    RSize Size() const noexcept { return size; }
    RRect Bounds() const noexcept { return RRect::FromCorner({}, size); }
    bool IsEmpty() const noexcept { return pixels.empty(); }

    // For a place inside the picture; the rest of its row follows.
    RColor* At(int32_t x, int32_t y) noexcept { return &pixels[size_t(y) * size_t(size.width) + size_t(x)]; }
    const RColor* At(int32_t x, int32_t y) const noexcept { return const_cast<RBitmap*>(this)->At(x, y); }

    const RRect& ClipRect() const noexcept { return clip; }
    void SetClipRect(const RRect& area) noexcept { clip = area.Intersection(Bounds()); }

    // Another size makes a transparent picture that may be drawn on everywhere; the same size changes
    // nothing. Nothing is left of a picture without width or height, and 2 GiB of pixels are too much.
    void SetSize(RSize newSize);
    void Clear() noexcept { *this = RBitmap(); }

    // Copies pixels as they are, alpha included: the source's pixel `origin` comes to lie in the area's
    // corner. Gives the part of the area that both the clip rectangle and the source cover. The source may be
    // this bitmap.
    RRect CopyRect(const RRect& area, const RBitmap& source, RPoint origin) noexcept;

    // Stretches the picture to another size. Without any size it stays as it is.
    void Resample(RSize newSize);
    void FlipVertically() noexcept;

    // What styles do to their pictures. Alpha stays as it is.
    //
    // The tint's hue, as much of it as the tint's alpha says, with the saturation of each pixel or of the
    // tint.
    void Colorize(RColor tint) noexcept;
    void ColorizeWithSaturation(RColor tint);
    void ChangeSaturation(int32_t offset, float factor) noexcept;
    // Stretches the distance of each channel from the middle grey by contrast / 255, and adds the brightness.
    void ChangeContrastBrightness(int32_t contrast, int32_t brightness) noexcept;

    // Mixes each pixel, but for those at the borders, with its four neighbours; an amount of 1 leaves nothing
    // of the pixel itself.
    void Smooth(float amount) noexcept;

    RAlphaMask ExtractAlphaMask() const;

    // Picture files, read to the end of the stream. What is damaged throws and leaves an empty bitmap. TGA
    // comes without colours (8 bits), with 16, 24 or 32 bits, or with a table of colours; PNG in any form.
    void LoadTGA(RStream& stream);
    void LoadPNG(RStream& stream);
    void SavePNG(RStream& stream) const;

    // Where the next line starts: MoveTo and LineTo use the first, MoveToF and LineToF the second.
    RPoint pen;
    RPointF penF;

private:
    static constexpr size_t mostPixels = INT32_MAX / sizeof(RColor);

    RSize size;
    RRect clip;
    std::vector<RColor> pixels;
};
