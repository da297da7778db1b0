#include "gui/raster/fonts/RFont.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "gui/raster/fonts/RFontFile.h"
#include "streams/RStdFileStream.h"
#include "values/RRounding.h"

namespace {

constexpr int32_t mostGlyphs = 4096;  // of text in any script that is on a screen at one time

// What a text may hold without showing it: controls, joiners, marks of its direction or of a variant, and the
// second half of a character beyond 16 bits. A font that lacks one of them has only a box for it.
bool HasNoShape(char16_t character) noexcept {
    const auto isWithin = [character](char16_t first, char16_t last) {
        return character >= first && character <= last;
    };
    return character < u' ' || isWithin(0x200B, 0x200F) || isWithin(0x202A, 0x202E) ||
           isWithin(0xDC00, 0xDFFF) || isWithin(0xFE00, 0xFE0F);
}

// FreeType counts 64ths of a pixel.
int32_t WholePixels(FT_Pos position) noexcept {
    return static_cast<int32_t>(position / 64);
}

// The point of a number in small letters covers no pixel fully, and would fade beside the digits.
void Strengthen(RAlphaMask& mask) {
    const auto forEachPixel = [&mask](auto visit) {
        for (int32_t y = 0; y < mask.Height(); ++y)
            std::for_each_n(mask.At(0, y), mask.Width(), visit);
    };
    uint8_t strongest = 0;
    forEachPixel([&](uint8_t pixel) { strongest = std::max(strongest, pixel); });
    if (strongest == 0) return;
    forEachPixel([&](uint8_t& pixel) { pixel = static_cast<uint8_t>(pixel * 255 / strongest); });
}

}  // namespace

RFont::RFont() = default;
RFont::~RFont() = default;

void RFont::OpenByName(const RString& faceName, bool bold, bool italic, bool acceptOtherStyle) {
    OpenFromFile(FindSystemFont(faceName, bold, italic, acceptOtherStyle).file);
    SetSyntheticStyle(bold, italic);
}

void RFont::OpenFromFile(const RString& path) {
    Close();
    Use(std::make_unique<RFontFile>(std::make_unique<RStdFileStream>(path, RFileMode::Read)));
}

void RFont::OpenFromMemory(RSharedBuffer bytes) {
    Close();
    Use(std::make_unique<RFontFile>(std::move(bytes)));
}

void RFont::Use(std::unique_ptr<RFontFile> newFile) {
    file = std::move(newFile);
    descriptor = file->Describe();
    ascent = descent = lineHeight = 0;
}

void RFont::Close() noexcept {
    ClearGlyphCache();
    file.reset();
}

void RFont::SetSize(double height, double width) {
    ClearGlyphCache();
    const auto sixtyFourths = [](double pixels) { return RNarrow<int32_t>(pixels * 64); };
    const bool fits =
        file && FT_Set_Char_Size(file->Face(), sixtyFourths(width), sixtyFourths(height), 0, 0) == 0;
    if (!fits || file->Face()->size->metrics.height <= 0) RThrow("Unable to accept required font size.");

    const FT_Size_Metrics& metrics = file->Face()->size->metrics;
    ascent = WholePixels(metrics.ascender);
    descent = -WholePixels(metrics.descender);
    lineHeight = std::max(ascent + descent, WholePixels(metrics.height));
}

void RFont::SetSyntheticStyle(bool bold, bool italic) {
    ClearGlyphCache();
    const bool widens = bold && !descriptor.isBold;
    const bool slants = italic && !descriptor.isItalic;
    if (!file || (!widens && !slants)) return;
    descriptor.isBold |= widens;
    descriptor.isItalic |= slants;
    file->SetShape({widens ? 0x14000 : 0x10000, slants ? 0x4000 : 0, 0, 0x10000});  // 1.25, and a quarter
}

const RFontGlyph& RFont::GetGlyph(char16_t character) {
    std::unique_ptr<GlyphPage>& page = pages[character >> 8];
    if (page && (*page)[character & 255]) return *(*page)[character & 255];

    if (glyphCount == mostGlyphs) ClearGlyphCache();
    if (!page) page = std::make_unique<GlyphPage>();
    std::unique_ptr<RFontGlyph>& glyph = (*page)[character & 255];
    glyph = RenderGlyph(character);
    ++glyphCount;
    return *glyph;
}

std::unique_ptr<RFontGlyph> RFont::RenderGlyph(char16_t character) const {
    auto glyph = std::make_unique<RFontGlyph>();
    if (file && FT_Get_Char_Index(file->Face(), character) == 0) {
        if (character == u'\t') character = u' ';
        if (HasNoShape(character)) return glyph;
    }
    // Pictures of letters that a font brings along have one bit for a pixel.
    constexpr FT_Int32 flags = FT_LOAD_RENDER | FT_LOAD_FORCE_AUTOHINT | FT_LOAD_NO_BITMAP;
    if (!file || FT_Load_Char(file->Face(), character, flags) != 0) return glyph;

    const FT_GlyphSlot slot = file->Face()->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    glyph->advance = WholePixels(slot->advance.x);
    glyph->offset = {slot->bitmap_left, ascent - slot->bitmap_top};
    if (bitmap.pixel_mode != FT_PIXEL_MODE_GRAY) return glyph;
    glyph->mask.SetSize({static_cast<int32_t>(bitmap.width), static_cast<int32_t>(bitmap.rows)});
    glyph->mask.skipsUncovered = true;
    for (int32_t y = 0; y < glyph->mask.Height(); ++y)
        std::copy_n(bitmap.buffer + ptrdiff_t(y) * bitmap.pitch, bitmap.width, glyph->mask.At(0, y));
    Strengthen(glyph->mask);
    return glyph;
}

void RFont::ClearGlyphCache() noexcept {
    for (std::unique_ptr<GlyphPage>& page : pages)
        page.reset();
    glyphCount = 0;
}

int32_t RFont::GetTextWidth(const RString& text) {
    int32_t width = 0;
    for (int32_t i = 0; i < text.Length(); ++i)
        width += GetAdvance(text[i]);
    return width;
}

int32_t RFont::CountCharsInWidth(const RString& text, int32_t width) {
    int32_t count = 0;
    for (; count < text.Length() && text[count] != u'\n'; ++count) {
        if (text[count] < u' ' && text[count] != u'\t') continue;
        width -= GetAdvance(text[count]);
        if (width < 0) break;
    }
    return count;
}
