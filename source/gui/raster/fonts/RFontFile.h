#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <memory>

#include "gui/raster/fonts/RFont.h"

// An open font file, as FreeType reads it. Each has a FreeType of its own, so that fonts share nothing.
class RFontFile {
public:
    // Throws for what is no font.
    explicit RFontFile(RSharedBuffer bytes);
    explicit RFontFile(std::unique_ptr<RStream> stream);
    ~RFontFile();
    RFontFile(const RFontFile&) = delete;
    RFontFile& operator=(const RFontFile&) = delete;

    FT_Face Face() const noexcept { return face; }
    RFontDescriptor Describe() const;

private:
    void Open();

    RSharedBuffer memory;
    std::unique_ptr<RStream> file;
    FT_StreamRec source{};  // over one of both
    FT_Library library = nullptr;
    FT_Face face = nullptr;
};
