#include <array>

#include "foundation/RThrow.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/RImageBytes.h"

namespace {

// The fields of a TGA file's header that are needed to read its pixels.
struct TGAHeader {
    explicit TGAHeader(const uint8_t* bytes) noexcept
        : commentLength(bytes[0]),
          hasPalette(bytes[1] != 0),
          isPacked(bytes[2] & 8),
          paletteLength(bytes[5] | bytes[6] << 8),
          paletteBits(bytes[7]),
          size{static_cast<int16_t>(bytes[12] | bytes[13] << 8),
               static_cast<int16_t>(bytes[14] | bytes[15] << 8)},
          pixelBits(hasPalette ? 8 : bytes[16]),
          beginsAtTop(bytes[17] & 0x20) {}

    bool IsValid() const noexcept {
        if (hasPalette) return paletteLength <= 256 && (paletteBits == 24 || paletteBits == 32);
        return pixelBits == 8 || pixelBits == 16 || pixelBits == 24 || pixelBits == 32;
    }

    static constexpr size_t length = 18;
    int commentLength;
    bool hasPalette;
    bool isPacked;
    int paletteLength;
    int paletteBits;
    RSize size;
    int pixelBits;
    bool beginsAtTop;
};

RColor TakeColor(RImageBytes& file, int bits) {
    const uint8_t* const byte = file.Take(static_cast<size_t>(bits / 8));
    if (bits == 32) return {byte[0], byte[1], byte[2], byte[3]};
    if (bits == 24) return {byte[0], byte[1], byte[2], 255};
    if (bits == 8) return {byte[0], byte[0], byte[0], 255};

    const int color = byte[0] | byte[1] << 8;
    const auto channel = [color](int shift) { return static_cast<uint8_t>((color >> shift & 31) << 3); };
    return {channel(0), channel(5), channel(10), static_cast<uint8_t>(color >> 15 << 7)};
}

}  // namespace

void RBitmap::LoadTGA(RStream& stream) {
    Clear();
    RImageBytes file(stream);
    if (file.BytesLeft() < TGAHeader::length) RThrowInvalidContents("No TGA header present.");
    const TGAHeader header(file.Take(TGAHeader::length));
    if (header.size.IsEmpty()) return;
    if (!header.IsValid()) RThrowInvalidContents("Invalid TGA header.");
    file.Take(static_cast<size_t>(header.commentLength));

    std::array<RColor, 256> palette{};
    if (header.hasPalette)
        std::generate_n(palette.begin(), header.paletteLength,
                        [&] { return TakeColor(file, header.paletteBits); });
    const auto takePixel = [&] {
        return header.hasPalette ? palette[file.TakeByte()] : TakeColor(file, header.pixelBits);
    };

    // Compressed files consist of packets of up to 128 pixels. The highest bit of a packet's first byte says
    // whether all its pixels have the one colour that follows. Uncompressed pixels are read as packets
    // without that byte.
    constexpr int packetLength = 128;
    const size_t pixelCount =
        static_cast<size_t>(header.size.width) * static_cast<size_t>(header.size.height);
    if (pixelCount > file.BytesLeft() * packetLength)
        RStream::ThrowReadError();  // before memory is allocated
    if (pixelCount > maximalPixelCount) RThrowInvalidContents("Invalid TGA header.");
    RBitmap picture(header.size);
    for (auto pixel = picture.pixels.begin(); pixel != picture.pixels.end();) {
        const int packet = header.isPacked ? file.TakeByte() : packetLength - 1;
        const auto end = pixel + std::min<ptrdiff_t>(packet % packetLength + 1, picture.pixels.end() - pixel);
        if (packet >= packetLength)
            std::fill(pixel, end, takePixel());
        else
            std::generate(pixel, end, takePixel);
        pixel = end;
    }
    if (!header.beginsAtTop) picture.FlipVertically();
    *this = std::move(picture);
}
