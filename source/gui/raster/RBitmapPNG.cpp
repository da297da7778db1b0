#include <png.h>

#include <algorithm>
#include <memory>

#include "foundation/RThrow.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/RImageBytes.h"

namespace {

// Owns libpng's state for one picture.
struct PNGImage : png_image {
    PNGImage() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~PNGImage() { png_image_free(this); }
    PNGImage(const PNGImage&) = delete;
    PNGImage& operator=(const PNGImage&) = delete;
};

[[noreturn]] void ThrowPNGError() {
    RThrow("Error loading a PNG file.");
}

}  // namespace

void RBitmap::LoadPNG(RStream& stream) {
    Clear();
    RImageBytes file(stream);
    const size_t fileSize = file.BytesLeft();
    PNGImage image;
    if (!png_image_begin_read_from_memory(&image, file.Take(fileSize), fileSize)) ThrowPNGError();
    image.format = PNG_FORMAT_BGRA;
    image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;  // other programs save 16-bit pictures in sRGB

    // Compressed data expands at most 1,032 times, and a byte may hold 8 pixels. If the header promises more
    // pixels than that, the file is damaged, and no memory is allocated for them.
    constexpr size_t pixelsPerByte = 8 * 1032;
    const size_t pixelCount = size_t{image.width} * image.height;
    if (pixelCount > std::min(fileSize * pixelsPerByte, maximalPixelCount)) ThrowPNGError();
    RBitmap picture({static_cast<int32_t>(image.width), static_cast<int32_t>(image.height)});
    if (!png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr)) ThrowPNGError();
    *this = std::move(picture);
}

void RBitmap::SavePNG(RStream& stream) const {
    if (IsEmpty()) throw RException("Empty image cannot be saved to PNG.");
    PNGImage image;
    image.width = static_cast<png_uint_32>(size.width);
    image.height = static_cast<png_uint_32>(size.height);
    image.format = PNG_FORMAT_BGRA;

    png_alloc_size_t fileSize = PNG_IMAGE_PNG_SIZE_MAX(image);
    const auto file = std::make_unique_for_overwrite<char[]>(fileSize);
    if (!png_image_write_to_memory(&image, file.get(), &fileSize, 0, pixels.data(), 0, nullptr))
        ThrowPNGError();
    stream.Write(file.get(), static_cast<int32_t>(fileSize));
}
