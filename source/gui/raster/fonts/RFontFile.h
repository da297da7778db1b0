#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <memory>

#include "gui/raster/fonts/RFont.h"

// A font file opened with FreeType, at one size. Objects made from the same buffer share one FreeType face,
// so only one thread at a time may use them.
class RFontFile {
public:
    // Throws if the data is not a font.
    explicit RFontFile(RSharedBuffer bytes);
    explicit RFontFile(std::unique_ptr<RStream> stream);
    RFontFile(const RFontFile& other);  // shares the face, but has its own size
    ~RFontFile();
    RFontFile& operator=(const RFontFile&) = delete;

    // Valid until another RFontFile that shares the face is used.
    FT_Face Face() const noexcept;
    bool Has(char16_t character) const noexcept { return FT_Get_Char_Index(Face(), character) != 0; }
    // Returns the advance of the letter that was loaded last, in pixels and without hinting.
    double GetAdvance() const noexcept;
    void SetShape(const FT_Matrix& newShape) noexcept { shape = newShape; }
    RFontDescriptor Describe() const;

private:
    struct SharedFace;

    std::shared_ptr<const SharedFace> sharedFace;
    FT_Size size = nullptr;
    FT_Matrix shape = {0x10000, 0, 0, 0x10000};  // applied to all letters; initially the identity
};
