#pragma once

#include <optional>

#include "gui/controls/stml/RSTMLObject.h"

// A piece of a paragraph in one style.
struct RSTMLRun {
    RString text;
    std::unique_ptr<RSTMLObject> object;  // replaces the text, which is one blank then
    std::optional<RStdFont> font;
    std::optional<RStdColor> color;
    uint8_t alpha = 255;
    bool isInverse = false;
};

// Text that wraps at blanks, with several fonts on one baseline, and images in between. It is broken into
// lines each time it is measured or drawn, without allocating memory.
class RSTMLParagraph : public RSTMLItem {
public:
    enum Alignment : uint8_t { Left, Center, Right, Justify };

    std::vector<RSTMLRun> runs = std::vector<RSTMLRun>(1);  // never empty
    Alignment alignment = Justify;
    bool isSingleLine = false;  // one line of any length, up to the first line feed

    int32_t Layout(const RSTMLContext& context, RSize available) const override {
        return Measure(context, available.width).height;
    }
    RSize Measure(const RSTMLContext& context, int32_t width) const override;
    int32_t GetMinimalWidth(const RSTMLContext& context) const override;
    int32_t GetMinimalHeight(const RSTMLContext& context) const override;
    void Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const override;
    bool CanWrap() const override { return !isSingleLine; }

private:
    class Cursor;
    struct Line;

    static Line MeasureLine(Cursor cursor, int32_t available);
    template <class Visitor>
    void VisitLines(const RSTMLContext& context, int32_t width, Visitor visit) const;
    int32_t GetWidestWord(const RSTMLContext& context) const;
    void DrawLine(const RSTMLContext& context, const Line& line, const RRect& area, bool isInverted) const;
};
