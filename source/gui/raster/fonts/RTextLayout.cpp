#include "gui/raster/fonts/RTextLayout.h"

#include <algorithm>

#include "gui/raster/RPaint.h"
#include "gui/raster/fonts/RFont.h"

namespace {

constexpr int32_t unlimited = INT32_MAX;

bool IsGap(char16_t character) noexcept {
    return character == u' ' || character == u'\t';
}

// All other control characters have no width and are not drawn.
bool IsDrawn(char16_t character) noexcept {
    return character >= u' ' || character == u'\t';
}

}  // namespace

RTextLayout::RTextLayout(RFont& textFont, const RString& newText, const RRect& newArea, uint8_t textFlags)
    : font(textFont), text(newText), area(newArea), flags(textFlags) {
    if (flags & RTextFlags::SingleLine) {
        lines.push_back(MeasureLine(font, text, 0, unlimited));
        if ((flags & RTextFlags::Dots) && lines.front().width > area.Width()) Shorten();
        return;
    }
    for (int32_t begin = 0; begin < text.Length(); begin = lines.back().next) {
        const Line line = MeasureLine(font, text, begin, area.Width());
        if (line.next == begin) return;
        lines.push_back(line);
    }
}

void RTextLayout::Shorten() {
    constexpr char16_t dots = u'\u2026';
    double available = area.Width() - font.GetAdvance(dots);
    int32_t length = 0;
    while (length < lines.front().length && font.GetAdvance(text[length]) <= available)
        available -= font.GetAdvance(text[length++]);
    while (length > 0 && IsGap(text[length - 1]))
        --length;
    text = text.SubString(0, length) + RString::FromChar(dots);
    lines.front() = MeasureLine(font, text, 0, unlimited);
}

RTextLayout::Line RTextLayout::MeasureLine(RFont& font, const RString& text, int32_t begin, int32_t width) {
    Line line;  // ends at the last position where it can be broken so far
    line.begin = line.next = begin;
    int32_t gaps = 0;
    double x = 0;
    for (int32_t i = begin; i < text.Length(); ++i) {
        const char16_t character = text[i];
        if (character <= u' ') {
            line = {begin, i - begin, i + 1, x, gaps, character == u'\n'};
            if (line.endsParagraph) return line;
            gaps += IsGap(character);
        }
        if (!IsDrawn(character)) continue;
        const double advance = font.GetAdvance(character);
        if (x + advance <= width) {
            x += advance;
            continue;
        }
        const bool isWithinFirstWord = line.next == begin;
        return isWithinFirstWord ? Line{begin, i - begin, i, x, 0, false} : line;
    }
    return {begin, text.Length() - begin, text.Length(), x, gaps, true};
}

RSize RTextLayout::GetSize() const noexcept {
    double widest = 0;
    for (const Line& line : lines)
        widest = std::max(widest, line.width);
    return {RCountPixels(widest), static_cast<int32_t>(lines.size()) * font.GetLineHeight()};
}

void RTextLayout::Draw(const RPaint& paint, RPoint shift) const {
    int32_t available = area.Height() - GetSize().height;
    if (flags & RTextFlags::Middle)
        available /= 2;
    else if (!(flags & RTextFlags::Bottom))
        available = 0;
    int32_t top = area.top + std::max(available, 0);
    for (const Line& line : lines) {
        if (top > area.bottom && &line != &lines.front()) return;
        DrawLine(paint, line, RPoint{area.left, top} + shift);
        top += font.GetLineHeight();
    }
}

void RTextLayout::DrawLine(const RPaint& paint, const Line& line, RPoint start) const {
    const int32_t available = area.Width() - RCountPixels(line.width);
    const int32_t alignment = flags & RTextFlags::Justify;
    if (alignment == RTextFlags::Center) start.x += (available + 1) >> 1;  // available may be negative
    if (alignment == RTextFlags::Right) start.x += available;

    // A justified line gets the same extra space after every character, and the rest goes to its blanks.
    int32_t spacePerCharacter = 0;
    int32_t spaceForGaps = 0;
    if (alignment == RTextFlags::Justify && !line.endsParagraph) {
        const int32_t characters = line.next - line.begin - 1;
        spacePerCharacter = characters > 0 ? available / characters : 0;
        spaceForGaps = available - characters * spacePerCharacter;
    }

    int32_t gaps = line.gaps;
    double x = 0;
    for (int32_t i = line.begin; i < line.begin + line.length; ++i) {
        if (!IsDrawn(text[i])) continue;
        const RFontGlyph& glyph = font.GetGlyph(text[i]);
        const auto& [offset, mask] = glyph.GetShape(x);
        const RPoint position = {start.x + static_cast<int32_t>(x), start.y};
        if (!mask.IsEmpty())
            paint.Mask(RRect::FromCorner(position + offset, mask.Size()), mask.At(0, 0), mask.Width(),
                       mask.skipsUncovered);
        x += glyph.advance + spacePerCharacter;
        if (IsGap(text[i]) && gaps > 0) {
            const int32_t share = spaceForGaps / gaps--;
            spaceForGaps -= share;
            x += share;
        }
    }
}

RSize RTextLayout::Extent(RFont& font, const RString& text) {
    return RTextLayout(font, text, RRect::FromCorner({}, {unlimited, unlimited}), 0).GetSize();
}

int32_t RTextLayout::LongestWordWidth(RFont& font, const RString& text) {
    double longest = 0;
    double width = 0;
    for (int32_t i = 0; i < text.Length(); ++i) {
        width = text[i] > u' ' ? width + font.GetAdvance(text[i]) : 0;
        longest = std::max(longest, width);
    }
    constexpr int32_t longestWord = 20;  // in line heights; longer words are paths or the like
    return std::min(RCountPixels(longest), longestWord * font.GetLineHeight());
}

int32_t RTextLayout::WidthForHeight(RFont& font, const RString& text, int32_t height) {
    int32_t tooNarrow = LongestWordWidth(font, text);
    int32_t wideEnough = Extent(font, text).width;
    while (wideEnough - tooNarrow > 1) {
        const int32_t width = (wideEnough + tooNarrow) / 2;
        const RSize size = RTextLayout(font, text, RRect::FromCorner({}, {width, unlimited}), 0).GetSize();
        if (size.height <= height)
            wideEnough = size.width;
        else
            tooNarrow = width;
    }
    return wideEnough;
}
