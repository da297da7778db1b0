#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <memory>

#include "gui/raster/fonts/RFont.h"

// An open font file, as FreeType reads it, at one size. Those that read the same bytes share what FreeType
// makes of them, so they are for one thread at a time.
class RFontFile {
public:
    // Throws for what is no font.
    explicit RFontFile(RSharedBuffer bytes);
    explicit RFontFile(std::unique_ptr<RStream> stream);
    RFontFile(const RFontFile& other);  // at a size of its own
    ~RFontFile();
    RFontFile& operator=(const RFontFile&) = delete;

    // Good until another one is used.
    FT_Face Face() const noexcept;
    bool Has(char16_t character) const noexcept { return FT_Get_Char_Index(Face(), character) != 0; }
    // Of the letter that was loaded last: as it is designed, in pixels.
    double GetAdvance() const noexcept;
    void SetShape(const FT_Matrix& newShape) noexcept { shape = newShape; }
    RFontDescriptor Describe() const;

private:
    struct Opened;

    std::shared_ptr<const Opened> opened;
    FT_Size size = nullptr;
    FT_Matrix shape = {0x10000, 0, 0, 0x10000};  // of the letters: as they are designed
};
