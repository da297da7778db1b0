#pragma once

#include "gui/controls/RControl.h"
#include "gui/controls/RStyle.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/drawing/RDrawer.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/system/RCursor.h"

// A style for tests, with lengths that are easy to add up: frames are 1 pixel thick, captions are 20 high,
// and there are 4 pixels between controls and none around contents. All plain controls are at least 40 by 20.
// Tabs have 4 pixels beside their contents, and overlap by 2.
class PlainStyle : public RStyle {
public:
    PlainStyle() {
        font.OpenFromFile("/usr/share/fonts/opentype/inter/Inter-Regular.otf");
        font.SetSize(13);
        icon.SetSize({16, 16});
        for (RCursor& cursor : cursors)
            cursor.image.SetSize({16, 16});
        SetDefault(this);
    }
    ~PlainStyle() override { SetDefault(nullptr); }

    RStyleInfo GetInfo() const override { return {"Plain", "For tests", {}}; }
    void LoadResources(RStream&) override {}
    void SaveResources(RStream&) const override {}
    void LoadDefinition() override {}

    const RBitmap& GetIcon(RStdIcon) override { return icon; }
    const RBitmap& GetBitmap(RStdBitmap) override { return icon; }
    std::shared_ptr<const RBitmap> GetPicture(const RString&) override { return picture; }
    RFont& GetFont(RStdFont) override { return font; }
    RCursor& GetCursor(RStdCursor cursor) override { return cursors[static_cast<size_t>(cursor)]; }
    int32_t GetStdSpace(RStdSpace space) const override {
        if (space == RStdSpace::DefLayoutSpace || space == RStdSpace::XSpaceInRContent ||
            space == RStdSpace::YSpaceInRContent || space == RStdSpace::TabSetLeftSize ||
            space == RStdSpace::TabSetRightSize || space == RStdSpace::HSplitterSize ||
            space == RStdSpace::VSplitterSize)
            return 4;
        if (space == RStdSpace::TabSetOverlapSize) return 2;
        if (space == RStdSpace::ListBoxItemCheckBoxSize || space == RStdSpace::TreeItemCheckBoxSize)
            return listCheckSize;
        return space == RStdSpace::AlphaEnabled ? 255 : space == RStdSpace::AlphaDisabled ? 100 : 0;
    }
    RColor GetColor(RStdColor, const RControl*, uint8_t paintState) const override {
        return {0, 0, 0, static_cast<uint8_t>(paintState & 1 ? 255 : 100)};
    }
    uint8_t GetTextShadowAlpha(const RControl&) const override { return 0; }

    RSize GetDefaultSize(const RControl& control) const override {
        const RSize least = GetMinimalSize(control);
        return {least.width + defaultRoom.width, least.height + defaultRoom.height};
    }
    RSize GetMinimalSize(const RControl& control) const override {
        return HasFrame(control) && control.GetControlType() != RControlType::Panel ? RSize{40, 20} : RSize();
    }
    RPoint GetBorderSize(const RControl& control, bool) const override {
        return HasFrame(control) ? RPoint{1, 1} : RPoint();
    }
    int32_t GetCaptionHeight(const RControl& control) const override {
        return control.GetCaptionType() != RCaptionType::None && HasFrame(control) ? 20 : 0;
    }

    void UpdateControl(RControl&) override {}

    // Controls are lighter under the pointer, and darker while they are pressed.
    void PaintControl(RControl& control, RDrawer& drawer) override {
        const uint8_t state = control.GetPaintState();
        const uint8_t grey = state & RPaintState::Pressed       ? 100
                             : state & RPaintState::Highlighted ? 220
                                                                : 180;
        const RRect all = RRect::FromCorner({}, control.GetSize());
        if (control.GetControlType() == RControlType::NoBackground) return;
        drawer.FillRectangle(all, {grey, grey, grey, 255}, RColorOp::Alphablend);
        if (HasFrame(control))
            drawer.Rectangle(all,
                             state & RPaintState::Focused ? RColor{200, 0, 0, 255} : RColor{0, 0, 0, 255},
                             RColorOp::Alphablend);
        if (const int32_t height = GetCaptionHeight(control))
            drawer.AlignedTextOut(font, {4, 0, all.right, height - 1}, control.GetCaption(), 24,
                                  {0, 0, 0, 255}, RColorOp::Alphablend);
    }

    void PaintItem(RControl&, RDrawer&, const RRect&, uint8_t, bool) override {}
    void PaintItemCheck(RControl&, RDrawer&, const RRect&, RCheckBoxState) override {}
    void PaintTreeButton(RControl&, RDrawer&, const RRect&, RPoint, bool) override {}
    void PaintTreeLines(RControl&, RDrawer&, RPoint, RPoint) override {}
    void PaintTab(RControl&, RDrawer&, const RRect&, bool) override {}
    void PaintMenuBarItem(RControl&, RDrawer&, const RRect&, bool, bool) override {}
    void PaintSplitter(RControl&, RDrawer&, const RRect&, RAxis, bool) override {}
    void PaintCheckBox(RControl&, RDrawer&, const RCheckMark&) override {}
    void PaintDial(RControl&, RDrawer&, double, double) override {}
    // The track goes from edge to edge inside the frame.
    void PaintTracker(RControl& control, RDrawer& drawer, double from, double to, bool) override {
        const RSize size = control.GetSize();
        const auto place = [&](double value) { return 1 + static_cast<int32_t>((size.width - 2) * value); };
        drawer.FillRectangle({place(from), 1, place(to) - 1, size.height - 2}, {0, 200, 0, 255},
                             RColorOp::Alphablend);
    }
    void PaintScrollBar(RControl&, RDrawer&, const RScrollRange&) override {}
    // The track goes from edge to edge, and the value box takes the last 10 pixels.
    double GetTrackerValueAt(const RControl& tracker, bool hasValueBox, int32_t x) const override {
        return double(x) / (tracker.GetSize().width - (hasValueBox ? 11 : 1));
    }
    RRect GetTrackerRect(const RControl& tracker) const override {
        const RSize size = tracker.GetSize();
        return {size.width - 10, 0, size.width - 1, size.height - 1};
    }
    // Every press grabs the thumb, and each pixel is a step.
    int32_t HandleScrollBarEvent(const RControl& bar, RScrollRange& range,
                                 const RSystemEvent& event) const override {
        const int32_t place = event.point.y - bar.GetWindowPosition().y;
        if (!range.dragOffset) range.dragOffset = place - range.position;
        return place - *range.dragOffset;
    }
    RStdCursor HitTestScrollBar(const RControl&, const RScrollRange&, RPoint) const override {
        return RStdCursor::Arrow;
    }

    RFont font;
    int32_t listCheckSize = 0;
    RSize defaultRoom;  // the room that controls have at first, besides what they need

private:
    static bool HasFrame(const RControl& control) {
        const RControlType type = control.GetControlType();
        return type != RControlType::Empty && type != RControlType::NoBackground &&
               type != RControlType::Static;
    }

    RBitmap icon;
    const std::shared_ptr<const RBitmap> picture = std::make_shared<RBitmap>(RSize{16, 16});
    std::array<RCursor, 14> cursors;
};
