#include "gui/raster/fonts/RFontFile.h"

#include FT_SIZES_H

#include <vector>

#include "foundation/RThrow.h"

namespace {

// If the count is 0, FreeType only checks whether the position exists, and expects 0 for yes.
unsigned long ReadForFreeType(FT_Stream source, unsigned long offset, unsigned char* buffer,
                              unsigned long count) noexcept {
    auto* const file = static_cast<RStream*>(source->descriptor.pointer);
    try {
        file->Seek(static_cast<int64_t>(offset));
        return count == 0 ? 0 : static_cast<unsigned long>(file->Read(buffer, static_cast<int32_t>(count)));
    } catch (const RException&) {
        return count == 0 ? 1 : 0;
    }
}

}  // namespace

struct RFontFile::SharedFace {
    explicit SharedFace(RSharedBuffer bytes) : memory(std::move(bytes)) {
        // FreeType only reads this memory, but its API takes no const pointer.
        source.base = reinterpret_cast<unsigned char*>(const_cast<char*>(memory->data()));
        source.size = static_cast<unsigned long>(memory->size());
        Open();
    }
    explicit SharedFace(std::unique_ptr<RStream> stream) : file(std::move(stream)) {
        source.descriptor.pointer = file.get();
        source.read = ReadForFreeType;
        source.size = static_cast<unsigned long>(file->GetSize());
        Open();
    }
    ~SharedFace() { FT_Done_FreeType(library); }  // closes the face, too
    SharedFace(const SharedFace&) = delete;
    SharedFace& operator=(const SharedFace&) = delete;

    void Open() {
        if (FT_Init_FreeType(&library) != 0) throw std::bad_alloc();
        FT_Open_Args arguments{};
        arguments.flags = FT_OPEN_STREAM;
        arguments.stream = &source;
        const FT_Error error = FT_Open_Face(library, &arguments, 0, &face);
        if (error == 0) return;
        FT_Done_FreeType(library);
        if (error == FT_Err_Unknown_File_Format) RThrowInvalidContents("Unknown font file format.");
        RThrowInvalidContents("Invalid font file format.");
    }

    RSharedBuffer memory;
    std::unique_ptr<RStream> file;
    FT_StreamRec source{};  // reads from `memory` or `file`
    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

RFontFile::RFontFile(RSharedBuffer bytes) {
    // A style opens few files, each at several sizes, so the opened files are shared.
    static std::vector<std::weak_ptr<const SharedFace>> openFaces;
    std::erase_if(openFaces, [](const auto& each) { return each.expired(); });
    for (const auto& each : openFaces)
        if (const auto other = each.lock(); other && other->memory == bytes) sharedFace = other;
    if (!sharedFace) openFaces.push_back(sharedFace = std::make_shared<const SharedFace>(std::move(bytes)));
    if (FT_New_Size(sharedFace->face, &size) != 0) throw std::bad_alloc();
}

RFontFile::RFontFile(std::unique_ptr<RStream> stream)
    : sharedFace(std::make_shared<const SharedFace>(std::move(stream))) {
    if (FT_New_Size(sharedFace->face, &size) != 0) throw std::bad_alloc();
}

RFontFile::RFontFile(const RFontFile& other) : sharedFace(other.sharedFace) {
    if (FT_New_Size(sharedFace->face, &size) != 0) throw std::bad_alloc();
}

RFontFile::~RFontFile() {
    FT_Done_Size(size);
}

FT_Face RFontFile::Face() const noexcept {
    FT_Activate_Size(size);
    FT_Matrix matrix = shape;
    FT_Set_Transform(sharedFace->face, &matrix, nullptr);
    return sharedFace->face;
}

double RFontFile::GetAdvance() const noexcept {
    constexpr double one = 0x10000;
    return static_cast<double>(sharedFace->face->glyph->linearHoriAdvance) / one * (shape.xx / one);
}

RFontDescriptor RFontFile::Describe() const {
    const FT_Face face = sharedFace->face;
    RFontDescriptor font;
    font.faceName = RString::FromCText(face->family_name);
    font.isItalic = face->style_flags & FT_STYLE_FLAG_ITALIC;
    font.isBold = face->style_flags & FT_STYLE_FLAG_BOLD;

    const RString style = RString::FromCText(face->style_name);
    const bool isPlain = style.IsEmpty() || style.EqualsNoCase("regular") || style.EqualsNoCase("italic") ||
                         style.EqualsNoCase("bold");
    if (!isPlain) font.faceName += " " + style;
    return font;
}
