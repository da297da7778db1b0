#pragma once

#include <vector>

#include "foundation/texts/RString.h"
#include "gui/RGeometry.h"

class RFont;
class RPaint;

// Where a text stands in its rectangle: at the left and the top unless one of these says otherwise.
struct RTextFlags {
    enum : uint8_t {
        Center = 1,
        Right = 2,
        Justify = 3,  // all lines of a paragraph but the last one
        Bottom = 4,
        Middle = 8,       // the same as Center, between top and bottom
        SingleLine = 16,  // the text up to its first line feed, however long it is
        Dots = 32         // a single line that is too long ends with dots
    };
};

// A text on its way into a rectangle: broken into lines at blanks and line feeds, within a word only where a
// line has no blank. It measures texts, and draws them:
//
//     const RTextLayout layout(font, text, area, RTextFlags::Center);
//     layout.GetSize();  // of the text, which may be larger than the area
//     layout.Draw({bitmap, color, RColorOp::Alphablend});
//
// The rectangle places the text, and cuts nothing off but the lines that begin below it.
class RTextLayout {
public:
    struct Line {
        int32_t begin = 0;   // in the text
        int32_t length = 0;  // the characters to draw
        int32_t next = 0;    // where the next line begins, behind the blank that ended this one
        double width = 0;
        int32_t gaps = 0;  // the blanks between its words
        bool endsParagraph = false;
    };

    RTextLayout(RFont& textFont, const RString& newText, const RRect& newArea, uint8_t textFlags);

    const std::vector<Line>& GetLines() const noexcept { return lines; }
    RSize GetSize() const noexcept;
    void Draw(const RPaint& paint, RPoint shift = {}) const;

    // One line out of a text, from `begin` on. It is empty where not even one character fits.
    static Line MeasureLine(RFont& font, const RString& text, int32_t begin, int32_t width);

    // The size that a text takes when nothing wraps it.
    static RSize Extent(RFont& font, const RString& text);
    // The narrowest width that cuts no word, unless that alone would fill a window; and the narrowest one in
    // which the text is no higher than this.
    static int32_t LongestWordWidth(RFont& font, const RString& text);
    static int32_t WidthForHeight(RFont& font, const RString& text, int32_t height);

private:
    void Shorten();
    void DrawLine(const RPaint& paint, const Line& line, RPoint at) const;

    RFont& font;
    RString text;
    RRect area;
    uint8_t flags;
    std::vector<Line> lines;
};
