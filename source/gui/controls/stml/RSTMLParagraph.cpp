#include "gui/controls/stml/RSTMLParagraph.h"

#include <algorithm>

#include "gui/raster/RColorFunctions.h"
#include "gui/raster/fonts/RFont.h"

// A position in the text of a paragraph: before a character or an object, or at the end.
class RSTMLParagraph::Cursor {
public:
    Cursor(const RSTMLContext& textContext, const RSTMLParagraph& paragraph)
        : context(&textContext), run(paragraph.runs.data()), end(run + paragraph.runs.size()) {
        EnterRun();
    }

    bool IsAtEnd() const noexcept { return run == end; }
    void Next() {
        if (++position < run->text.Length()) return;
        ++run;
        EnterRun();
    }

    const RSTMLContext& GetContext() const noexcept { return *context; }
    const RSTMLRun& GetRun() const noexcept { return *run; }
    const RSTMLObject* GetObject() const noexcept { return run->object.get(); }
    char16_t GetCharacter() const noexcept { return run->text[position]; }
    RFont& GetFont() const noexcept { return *font; }

    bool IsBlank() const noexcept { return GetCharacter() == u' ' || GetCharacter() == u'\t'; }
    // Control characters take no space.
    double GetAdvance() const {
        if (GetObject()) return GetObject()->GetNaturalSize(*context).width;
        return GetCharacter() >= u' ' || IsBlank() ? font->GetAdvance(GetCharacter()) : 0;
    }

private:
    void EnterRun() {
        position = 0;
        while (run != end && run->text.IsEmpty())
            ++run;
        if (run != end) font = &context->drawer.GetFont(run->font.value_or(context->font));
    }

    const RSTMLContext* context;
    const RSTMLRun* run;
    const RSTMLRun* end;
    int32_t position = 0;
    RFont* font = nullptr;
};

struct RSTMLParagraph::Line {
    Cursor begin;
    Cursor next;           // where the next line begins
    int32_t consumed = 0;  // characters and objects up to there
    int32_t drawn = 0;     // the same without the blank or the line feed that ended the line
    double width = 0;
    int32_t height = 0;
    int32_t ascent = 0;  // the baseline's distance from the top
    int32_t gaps = 0;    // number of blanks
    bool endsParagraph = false;
};

RSTMLParagraph::Line RSTMLParagraph::MeasureLine(Cursor cursor, int32_t available) {
    Line line{.begin = cursor, .next = cursor};
    std::optional<Line> lastBreak;
    for (; !cursor.IsAtEnd(); line.next = cursor) {
        const bool isCharacter = !cursor.GetObject();
        const bool isLineFeed = isCharacter && cursor.GetCharacter() == u'\n';
        const double advance = cursor.GetAdvance();
        int32_t height = 0;
        if (isCharacter) {
            height = cursor.GetFont().GetLineHeight();
            line.ascent = std::max(line.ascent, cursor.GetFont().GetAscent());
        } else {
            height = cursor.GetObject()->GetNaturalSize(cursor.GetContext()).height;
        }
        if (isCharacter || advance <= available - line.width) line.height = std::max(line.height, height);

        const bool isGap = isCharacter && cursor.IsBlank();
        const bool canBreak = isCharacter && cursor.GetCharacter() <= u' ';
        cursor.Next();
        if (canBreak) {
            lastBreak = line;
            lastBreak->next = cursor;
            ++lastBreak->consumed;
            lastBreak->endsParagraph = isLineFeed;
        }
        if (isLineFeed || advance > available - line.width) return lastBreak ? *lastBreak : line;
        line.width += advance;
        line.gaps += isGap;
        ++line.consumed;
        ++line.drawn;
    }
    line.endsParagraph = true;
    return line;
}

// Calls the visitor for each line until it returns false.
template <class Visitor>
void RSTMLParagraph::VisitLines(const RSTMLContext& context, int32_t width, Visitor visit) const {
    Cursor cursor(context, *this);
    while (true) {
        const Line line = MeasureLine(cursor, isSingleLine ? unlimited : width);
        // Not even one character fits.
        if (line.consumed == 0 || !visit(line) || isSingleLine) return;
        cursor = line.next;
    }
}

RSize RSTMLParagraph::Measure(const RSTMLContext& context, int32_t width) const {
    RSize size;
    VisitLines(context, width, [&](const Line& line) {
        size = {std::max(size.width, RCountPixels(line.width)), size.height + line.height};
        return true;
    });
    if (size.height == 0)
        size.height = context.drawer.GetFont(runs.front().font.value_or(context.font)).GetLineHeight();
    return size;
}

int32_t RSTMLParagraph::GetMinimalWidth(const RSTMLContext& context) const {
    return isSingleLine ? Measure(context, unlimited).width : GetWidestWord(context);
}

int32_t RSTMLParagraph::GetWidestWord(const RSTMLContext& context) const {
    double widest = 0;
    double word = 0;
    for (Cursor cursor(context, *this); !cursor.IsAtEnd(); cursor.Next()) {
        const bool isWord = cursor.GetObject() || cursor.GetCharacter() > u' ';
        word = isWord ? word + cursor.GetAdvance() : 0;
        widest = std::max(widest, word);
    }
    return RCountPixels(widest);
}

int32_t RSTMLParagraph::GetMinimalHeight(const RSTMLContext& context) const {
    int32_t height = 0;
    for (const RSTMLRun& run : runs) {
        const RFont& font = context.drawer.GetFont(run.font.value_or(context.font));
        height = std::max(height, run.object ? run.object->GetMinimalHeight(context) : font.GetLineHeight());
    }
    return height;
}

void RSTMLParagraph::Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const {
    const bool isTextInverted = PaintBackground(context, area, isInverted);
    RRect left = area;
    VisitLines(context, area.Width(), [&](const Line& line) {
        DrawLine(context, line, left, isTextInverted);
        left.top += line.height;
        return left.top <= left.bottom;
    });
}

void RSTMLParagraph::DrawLine(const RSTMLContext& context, const Line& line, const RRect& area,
                              bool isInverted) const {
    const int32_t available = area.Width() - RCountPixels(line.width);
    int32_t left = area.left;
    if (alignment == Center) left += (available + 1) >> 1;
    if (alignment == Right) left += available;
    // A justified line spreads its letters; the pixels that are left over widen its blanks.
    const bool isSpread = alignment == Justify && !isSingleLine && !line.endsParagraph && line.consumed > 1;
    const int32_t step = isSpread ? available / (line.consumed - 1) : 0;
    int32_t remainder = isSpread ? available - step * (line.consumed - 1) : 0;
    int32_t gaps = line.gaps;

    RDrawer& drawer = context.drawer;
    const int32_t bottom = area.top + line.height - 1;
    Cursor cursor = line.begin;
    double x = 0;
    for (int32_t count = 0; count < line.drawn; ++count, cursor.Next()) {
        const RSTMLRun& run = cursor.GetRun();
        double advance = cursor.GetAdvance();
        if (!cursor.GetObject() && cursor.IsBlank() && gaps > 0) {
            const int32_t share = remainder / gaps--;
            advance += share;
            remainder -= share;
        }
        if (advance == 0) continue;

        const RRect cell = {left + RCountPixels(x), area.top, left + RCountPixels(x + advance) - 1, bottom};
        const RColor plain = drawer.GetColor(RStdColor::Text);
        if (run.isInverse)
            drawer.FillRectangle(cell, isInverted ? RInvertChannels(plain) : plain, RColorOp::Alphablend);
        if (cursor.GetObject()) {
            cursor.GetObject()->Draw(context, cell, isInverted);
        } else {
            RColor color = RMultiplyAlpha(run.color ? drawer.GetColor(*run.color) : context.color, run.alpha);
            if (run.isInverse != isInverted) color = RInvertBrightness(color);
            const auto& [offset, mask] = cursor.GetFont().GetGlyph(cursor.GetCharacter()).GetShape(x);
            const RPoint position = {left + static_cast<int32_t>(x),
                                     area.top + line.ascent - cursor.GetFont().GetAscent()};
            if (!mask.IsEmpty())
                drawer.AlphaMask(RRect::FromCorner(position + offset, mask.Size()), mask, {}, color,
                                 RColorOp::Alphablend);
        }
        x += advance + step;
    }
}
