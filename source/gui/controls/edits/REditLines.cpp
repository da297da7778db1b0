#include "gui/controls/edits/REditLines.h"

#include <algorithm>

#include "gui/raster/fonts/RFont.h"
#include "gui/raster/fonts/RTextLayout.h"

void REditLines::Break(RFont& font, const RString& newText, int32_t width) {
    text = newText;
    lines.clear();
    widest = 0;
    int32_t next = 0;
    do {
        const RTextLayout::Line measured = RTextLayout::MeasureLine(font, text, next, width);
        const bool isTooNarrow = measured.next == next && next < text.Length();
        lines.push_back({next, isTooNarrow ? 1 : measured.length});
        next = isTooNarrow ? next + 1 : measured.next;
        widest = std::max(widest, RCountPixels(measured.width));
    } while (lines.back().End() < text.Length());
}

int32_t REditLines::FindLine(int32_t position) const {
    const auto found = std::partition_point(lines.begin(), lines.end() - 1,
                                            [&](const Line& line) { return line.End() < position; });
    return static_cast<int32_t>(found - lines.begin());
}

int32_t REditLines::GetX(RFont& font, const Line& line, int32_t position) const {
    double x = 0;
    for (int32_t i = line.begin; i < std::min(position, line.End()); ++i)
        x += font.GetAdvance(text[i]);
    return RNarrow<int32_t>(RRoundHalfUp(x));
}

int32_t REditLines::GetPosition(RFont& font, const Line& line, int32_t x) const {
    int32_t position = line.begin;
    double available = x + 0.5;  // up to the middle of that pixel
    while (position < line.End() && (available -= font.GetAdvance(text[position])) >= 0)
        ++position;
    return position;
}
