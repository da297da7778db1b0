#include "gui/raster/fonts/RFont.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "gui/raster/fonts/RFontFile.h"
#include "streams/RStdFileStream.h"
#include "values/RRounding.h"

namespace {

constexpr int32_t maximalGlyphCount = 4096;  // enough for all the text on a screen, in any script

// Returns whether a character is invisible in any text: control characters, joiners, direction marks,
// variation selectors, and the second half of a surrogate pair. A font that lacks one would draw a box.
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

bool TrySize(FT_Face face, double height, double width) noexcept {
    if (height >= 0 && width >= 0)
        return FT_Set_Char_Size(face, RNarrow<int32_t>(width * 64), RNarrow<int32_t>(height * 64), 0, 0) == 0;
    return height <= 0 && width <= 0 &&
           FT_Set_Pixel_Sizes(face, RNarrow<uint32_t>(-width), RNarrow<uint32_t>(-height)) == 0;
}

// Makes a shape of columns that are a quarter of a pixel wide. `left` is the position of the first column, in
// quarters of a pixel.
RFontGlyph::Shape MakeShape(const FT_Bitmap& columns, int32_t left) {
    const auto width = static_cast<int32_t>(columns.width);
    const int32_t first = left >> 2;
    RFontGlyph::Shape shape = {
        {first, 0}, RAlphaMask({((left + width + 3) >> 2) - first, static_cast<int32_t>(columns.rows)})};
    for (int32_t y = 0; y < shape.mask.Height(); ++y)
        for (int32_t x = 0; x < width; ++x) {
            const int coverage = columns.buffer[ptrdiff_t(y) * columns.pitch + x];
            // Rounded so that four columns of 255 add up to 255.
            *shape.mask.At(((left + x) >> 2) - first, y) += static_cast<uint8_t>((coverage + (x & 3)) / 4);
        }
    return shape;
}

template <class Visitor>
void ForEachPixel(RAlphaMask& mask, Visitor visit) {
    for (int32_t y = 0; y < mask.Height(); ++y)
        std::for_each_n(mask.At(0, y), mask.Width(), visit);
}

// Returns a higher number if the same coverage is spread over fewer pixels.
int64_t GetSharpness(RAlphaMask& mask) {
    int64_t sharpness = 0;
    ForEachPixel(mask, [&](uint8_t pixel) { sharpness += pixel * pixel; });
    return sharpness;
}

// Increases partial coverage, because light letters on a dark background look thinner than they are: one half
// becomes five eighths.
void Strengthen(RAlphaMask& mask) {
    ForEachPixel(mask,
                 [](uint8_t& pixel) { pixel = static_cast<uint8_t>(pixel + pixel * (255 - pixel) / 512); });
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
    substitutes.clear();
    file.reset();
}

void RFont::SetSize(double height, double width) {
    ClearGlyphCache();
    substitutes.clear();
    if (!file || !TrySize(file->Face(), height, width) || file->Face()->size->metrics.height <= 0)
        RThrow("Unable to accept required font size.");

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
    file->SetShape({widens ? 0x14000 : 0x10000, slants ? 0x4000 : 0, 0, 0x10000});  // both by a quarter
}

void RFont::SetCharacterSpacing(int32_t pixels) noexcept {
    ClearGlyphCache();
    characterSpacing = pixels;
}

const RFontGlyph& RFont::GetGlyph(char16_t character) {
    std::unique_ptr<GlyphPage>& page = pages[character >> 8];
    if (page && (*page)[character & 255]) return *(*page)[character & 255];

    if (glyphCount == maximalGlyphCount) ClearGlyphCache();
    if (!page) page = std::make_unique<GlyphPage>();
    std::unique_ptr<RFontGlyph>& glyph = (*page)[character & 255];
    glyph = RenderGlyph(character);
    ++glyphCount;
    return *glyph;
}

RFontFile* RFont::FindSubstitute(char16_t character) {
    for (const std::unique_ptr<RFontFile>& substitute : substitutes)
        if (substitute->Has(character)) return substitute.get();
    const RFontFile* const found = FindSystemFontWith(character);
    if (!found) return nullptr;
    const FT_Face face = file->Face();
    const FT_Size_Metrics& metrics = face->size->metrics;
    const FT_F26Dot6 width = FT_MulFix(face->units_per_EM, metrics.x_scale),
                     height = FT_MulFix(face->units_per_EM, metrics.y_scale);
    substitutes.push_back(std::make_unique<RFontFile>(*found));
    const bool fits = FT_Set_Char_Size(substitutes.back()->Face(), width, height, 0, 0) == 0;
    return fits ? substitutes.back().get() : nullptr;
}

std::unique_ptr<RFontGlyph> RFont::RenderGlyph(char16_t character) {
    auto glyph = std::make_unique<RFontGlyph>();
    RFontFile* source = file.get();
    if (file && !file->Has(character)) {
        if (character == u'\t') character = u' ';
        if (HasNoShape(character)) return glyph;
        if (RFontFile* const substitute = file->Has(character) ? nullptr : FindSubstitute(character))
            source = substitute;
    }
    // Hinting changes only the height, so letters keep their widths and distances. Bitmaps embedded in the
    // font are ignored, because they have only one bit per pixel.
    constexpr FT_Int32 flags = FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT | FT_LOAD_NO_BITMAP;
    if (!source || FT_Load_Char(source->Face(), character, flags) != 0) return glyph;
    glyph->advance = source->GetAdvance() + characterSpacing;

    const FT_GlyphSlot slot = source->Face()->glyph;
    constexpr FT_Matrix fourTimesAsWide = {0x40000, 0, 0, 0x10000};
    FT_Outline_Transform(&slot->outline, &fourTimesAsWide);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0 || slot->bitmap.pixel_mode != FT_PIXEL_MODE_GRAY)
        return glyph;
    for (int32_t quarter = 0; quarter < 4; ++quarter) {
        RFontGlyph::Shape& shape = glyph->shapes[quarter];
        shape = MakeShape(slot->bitmap, slot->bitmap_left + quarter);
        // Moves the letter by a quarter of a pixel if that makes it clearly sharper, for example because a
        // stem then fills one pixel instead of parts of two.
        for (const int32_t shift : {-1, 1}) {
            RFontGlyph::Shape other = MakeShape(slot->bitmap, slot->bitmap_left + quarter + shift);
            if (GetSharpness(other.mask) * 15 / 16 > GetSharpness(shape.mask)) shape = std::move(other);
        }
        shape.offset.y = ascent - slot->bitmap_top;
        shape.mask.skipsUncovered = true;
        Strengthen(shape.mask);
    }
    return glyph;
}

void RFont::ClearGlyphCache() noexcept {
    for (std::unique_ptr<GlyphPage>& page : pages)
        page.reset();
    glyphCount = 0;
}

int32_t RFont::GetTextWidth(const RString& text) {
    double width = 0;
    for (int32_t i = 0; i < text.Length(); ++i)
        width += GetAdvance(text[i]);
    return RCountPixels(width);
}

int32_t RFont::CountCharsInWidth(const RString& text, int32_t width) {
    double available = width;
    int32_t count = 0;
    for (; count < text.Length() && text[count] != u'\n'; ++count) {
        if (text[count] < u' ' && text[count] != u'\t') continue;
        available -= GetAdvance(text[count]);
        if (available < 0) break;
    }
    return count;
}
