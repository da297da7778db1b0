#pragma once

#include <array>
#include <memory>
#include <vector>

#include "gui/raster/RAlphaMask.h"
#include "streams/RMemoryStream.h"
#include "values/RRounding.h"

class RFontFile;

// Describes a font file of the system, so that it can be found by its name and style.
struct RFontDescriptor {
    RString file;
    RString faceName;  // the family, followed by the style unless that is regular, italic or bold
    bool isItalic = false;
    bool isBold = false;
};

// A letter, rendered and ready to be drawn.
struct RFontGlyph {
    struct Shape {
        RPoint offset;    // of the mask's corner from the letter's position at the top of the line
        RAlphaMask mask;  // empty for a blank
    };

    double advance = 0;           // the distance from this letter's position to the next one's
    std::array<Shape, 4> shapes;  // for each quarter of a pixel

    // Returns the shape for a position in the line, which must not be negative.
    const Shape& GetShape(double x) const noexcept { return shapes[static_cast<int32_t>(x * 4) & 3]; }
};

// Returns how many whole pixels a text of this length needs.
inline int32_t RCountPixels(double length) noexcept {
    return RNarrow<int32_t>(std::ceil(length));
}

// A typeface at one size. Open it and set its size; then it can measure and draw text (RTextLayout wraps and
// aligns text). Letters are rendered on first use. All lengths are in pixels. Letters are positioned at
// quarter pixels, and only the width of a whole text is rounded.
class RFont {
public:
    RFont();
    ~RFont();
    RFont(const RFont&) = delete;
    RFont& operator=(const RFont&) = delete;

    // These throw if the font can't be opened. Another font can be tried then.
    //
    // Opens a font of the system. If no face has the requested style, another face is slanted or widened
    // instead, or the function throws if `acceptOtherStyle` is false.
    void OpenByName(const RString& faceName, bool bold, bool italic, bool acceptOtherStyle);
    void OpenFromFile(const RString& path);
    void OpenFromMemory(RSharedBuffer file);
    void Close() noexcept;

    // Sets the size of the square in which letters are designed. A width of 0 means the same as the height.
    // Negative numbers stand for whole pixels. Throws if the face isn't available in this size.
    void SetSize(double height, double width = 0);
    void SetSyntheticStyle(bool bold, bool italic);

    const RFontDescriptor& GetDescriptor() const noexcept { return descriptor; }
    int32_t GetAscent() const noexcept { return ascent; }    // from the top of a line to its baseline
    int32_t GetDescent() const noexcept { return descent; }  // from the baseline to the bottom of the letters
    int32_t GetLineHeight() const noexcept { return lineHeight; }
    void SetCharacterSpacing(int32_t pixels) noexcept;

    // The reference is valid until the next call, because the cache holds only some thousand letters.
    const RFontGlyph& GetGlyph(char16_t character);

    // Returns the distance from a character's position to the next one's.
    double GetAdvance(char16_t character) { return GetGlyph(character).advance; }
    int32_t GetTextWidth(const RString& text);
    // Returns how many characters of the text's first line fit into a width.
    int32_t CountCharsInWidth(const RString& text, int32_t width);

    // Fonts of the system. They are searched for once; ReScanSystemFonts finds fonts installed since then.
    static void ReScanSystemFonts();
    static const RFontDescriptor& FindSystemFont(const RString& faceName, bool bold, bool italic,
                                                 bool acceptOtherStyle);
    // Returns a font that has this character, or null if none is known.
    static const RFontFile* FindSystemFontWith(char16_t character);

private:
    void Use(std::unique_ptr<RFontFile> newFile);
    void ClearGlyphCache() noexcept;
    std::unique_ptr<RFontGlyph> RenderGlyph(char16_t character);
    RFontFile* FindSubstitute(char16_t character);

    std::unique_ptr<RFontFile> file;
    std::vector<std::unique_ptr<RFontFile>> substitutes;  // system fonts for characters that `file` lacks
    RFontDescriptor descriptor;
    int32_t ascent = 0;
    int32_t descent = 0;
    int32_t lineHeight = 0;
    int32_t characterSpacing = 0;

    using GlyphPage = std::array<std::unique_ptr<RFontGlyph>, 256>;
    std::array<std::unique_ptr<GlyphPage>, 256> pages;  // indexed by the upper byte of the character
    int32_t glyphCount = 0;
};
