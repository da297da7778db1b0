#pragma once

#include <array>
#include <memory>
#include <vector>

#include "gui/raster/RAlphaMask.h"
#include "streams/RMemoryStream.h"
#include "values/RRounding.h"

class RFontFile;

// What tells one font file of the system from another.
struct RFontDescriptor {
    RString file;
    RString faceName;  // of the family, with the style behind it unless that is regular, italic or bold
    bool isItalic = false;
    bool isBold = false;
};

// A letter as it is drawn.
struct RFontGlyph {
    struct Shape {
        RPoint offset;    // from the pixel of its place, at the top of the line, to the mask's corner
        RAlphaMask mask;  // empty for a blank
    };

    double advance = 0;           // from this letter's place to the next one's
    std::array<Shape, 4> shapes;  // at each quarter of a pixel

    // At a place in its line, from 0 on.
    const Shape& GetShape(double place) const noexcept { return shapes[static_cast<int32_t>(place * 4) & 3]; }
};

// How many pixels hold a text of this length.
inline int32_t RCountPixels(double length) noexcept {
    return RNarrow<int32_t>(std::ceil(length));
}

// A typeface at one size. It is opened, then sized, and then draws and measures text (RTextLayout wraps and
// aligns it). Letters are rendered when they are first asked for. All lengths are in pixels; letters stand at
// quarters of them, and only whole texts are rounded.
class RFont {
public:
    RFont();
    ~RFont();
    RFont(const RFont&) = delete;
    RFont& operator=(const RFont&) = delete;

    // Opening throws when there is no such font, and leaves none open.
    //
    // A font of the system; what its face lacks of the style is made by slanting and widening it. Without
    // `acceptOtherStyle` there must be a face that has all of it.
    void OpenByName(const RString& faceName, bool bold, bool italic, bool acceptOtherStyle);
    void OpenFromFile(const RString& path);
    void OpenFromMemory(RSharedBuffer file);
    void Close() noexcept;

    // The width is that of the square that letters are designed in: as large as the height when it is 0.
    // Below zero, both count whole pixels. Throws when the face can't have this size.
    void SetSize(double height, double width = 0);
    void SetSyntheticStyle(bool bold, bool italic);

    const RFontDescriptor& GetDescriptor() const noexcept { return descriptor; }
    int32_t GetAscent() const noexcept { return ascent; }    // from the top of a line to its baseline
    int32_t GetDescent() const noexcept { return descent; }  // from there to the bottom of its letters
    int32_t GetLineHeight() const noexcept { return lineHeight; }
    void SetCharacterSpacing(int32_t pixels) noexcept;

    // Good until the next call: a font keeps some thousand letters only.
    const RFontGlyph& GetGlyph(char16_t character);

    // From a character's place to the next one's.
    double GetAdvance(char16_t character) { return GetGlyph(character).advance; }
    int32_t GetTextWidth(const RString& text);
    // How many characters of the text's first line stand left of a place in it.
    int32_t CountCharsInWidth(const RString& text, int32_t width);

    // The fonts of the system. They are looked for once; a second scan finds what was installed since.
    static void ReScanSystemFonts();
    static const RFontDescriptor& FindSystemFont(const RString& faceName, bool bold, bool italic,
                                                 bool acceptOtherStyle);
    // One that has this letter; null: none is known.
    static const RFontFile* FindSystemFontWith(char16_t character);

private:
    void Use(std::unique_ptr<RFontFile> newFile);
    void ClearGlyphCache() noexcept;
    std::unique_ptr<RFontGlyph> RenderGlyph(char16_t character);
    RFontFile* FindSubstitute(char16_t character);

    std::unique_ptr<RFontFile> file;
    std::vector<std::unique_ptr<RFontFile>> substitutes;  // of the system, for letters that it lacks
    RFontDescriptor descriptor;
    int32_t ascent = 0;
    int32_t descent = 0;
    int32_t lineHeight = 0;
    int32_t characterSpacing = 0;

    using GlyphPage = std::array<std::unique_ptr<RFontGlyph>, 256>;
    std::array<std::unique_ptr<GlyphPage>, 256> pages;  // by the upper byte of the character
    int32_t glyphCount = 0;
};
