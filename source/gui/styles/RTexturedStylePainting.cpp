#include "gui/controls/RControl.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RCaptionBar.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/styles/RStyleTextures.h"
#include "values/RRounding.h"

// Painting of controls, and hit tests for their parts.

namespace {

RRect GetBounds(const RControl& control) noexcept {
    return RRect::FromCorner({}, control.GetSize());
}

RAxis GetScrollAxis(const RControl& scrollBar) noexcept {
    return scrollBar.GetControlType() == RControlType::VScrollBar ? RAxis::Vertical : RAxis::Horizontal;
}

RColor Fade(RColor color, double factor) noexcept {
    color.alpha = RNarrow<uint8_t>(color.alpha * factor);
    return color;
}

}  // namespace

// --- Frames ----------------------------------------------------------------------------------------------

RPoint RTexturedStyle::GetBorderSize(const RControl& control, bool) const {
    const RStateTexture* const background = textures->backgrounds[control.GetControlType()];
    return background ? background->GetBorder() : RPoint();
}

RRect RTexturedStyle::GetFrameRect(const RControl& control, bool forChildren) const {
    const RRect inside = RBaseStyle::GetFrameRect(control, forChildren);
    const RStateTexture* const background = textures->backgrounds[control.GetControlType()];
    return background ? inside.Moved(background->GetContentOffset()) : inside;
}

int32_t RTexturedStyle::GetCaptionHeight(const RControl& control) const {
    const RCaptionTexture* const caption = textures->FindCaption(control);
    if (!caption) return 0;
    return caption->height + (control.hasWindowBorder ? 0 : caption->spaceBelow);
}

void RTexturedStyle::AdjustContentRect(const RControl& control, RRect& content) const {
    if (!(control.GetPaintState() & RPaintState::Pressed)) return;
    if (control.GetControlType() == RControlType::Button)
        content = content.Moved(textures->button.pressedShift);
    if (control.GetControlType() == RControlType::CaptionButton)
        content = content.Moved(textures->captionButton.pressedShift);
}

void RTexturedStyle::PaintControl(RControl& control, RDrawer& drawer) {
    const RControlType type = control.GetControlType();
    switch (type) {
        case RControlType::CheckBox:
            return PaintCheckBox(control, drawer, {});
        case RControlType::Rotator:
        case RControlType::Knob:
            return PaintDial(control, drawer, 0, 0);
        case RControlType::Tracker:
        case RControlType::ProgressBar:
            return PaintTracker(control, drawer, 0, 0, false);
        case RControlType::HScrollBar:
        case RControlType::VScrollBar:
            return PaintScrollBar(control, drawer, {});
        default:
            break;
    }
    if (textures->frames[type])
        PaintWindow(control, drawer);
    else if (const RStateTexture* const background = textures->backgrounds[type])
        background->Draw(drawer, GetBounds(control), control.GetPaintState());
}

void RTexturedStyle::PaintWindow(RControl& control, RDrawer& drawer) const {
    const RStateTexture& background = textures->frames[control.GetControlType()]->image;
    const uint8_t state = control.GetPaintState();
    RRect body = GetBounds(control);
    if (const RCaptionTexture* const caption = textures->FindCaption(control)) {
        const RRect band = {body.left, body.top, body.right, caption->bandHeight - 1};
        if (caption->isBackgroundBelow) body.top = caption->bandHeight;
        background.Draw(drawer, body, state);
        caption->band.DrawBand(drawer, band, state);
        PaintCaption(control, drawer);
    } else {
        background.Draw(drawer, body, state);
    }
    if (control.GetParent()) return;
    PaintSizeGrip(control.GetWindow(), drawer);
    // The window gets an outline, because it may lie on another window of the same colour.
    if (control.GetWindow().GetOwner() && !control.GetWindow().IsEmbedded())
        for (int32_t i = 0; i < ScaleX(1); ++i)
            drawer.Rectangle(GetBounds(control).Shrunk({i, i}),
                             Fade(GetBasics().colors[RStdColor::Shape], 0.4), RColorOp::Alphablend);
}

void RTexturedStyle::PaintCaption(RControl& control, RDrawer& drawer) const {
    const RCaptionTexture& caption = *textures->FindCaption(control);
    const RCaptionBar* const bar = control.FindCaptionBar();
    RRect area = bar ? bar->GetTextArea() : GetCaptionArea(control);
    area = area.Moved({0, caption.textOffset});
    // Clips the text only at its ends, because letters may be higher than their line.
    const RDrawerClipSaver clip(drawer, {area.left, 0, area.right, caption.bandHeight - 1});
    const RColor color = Fade(caption.textColor, GetBasics().stateAlphas.Get(control.GetPaintState()));
    const auto center = [&](int32_t width) {
        const int32_t margin = (area.Width() - width) / 2;
        if (!caption.isCentered || margin <= 0) return;
        area.left += margin;
        area.right -= margin;
    };

    if (!control.GetCaptionContent().IsEmpty()) {
        RContentDataRef content = control.GetCaptionContent();
        RContentData& data = content.Change();
        data.font = caption.font;
        data.ownTextColor = color;
        data.alignment = RAlignment::LeftCenter;
        if (data.textFlags & RTextFlags::SingleLine) data.textFlags |= RTextFlags::Dots;
        center(data.ComputeSize(drawer).width);
        return data.Draw(drawer, area);
    }
    RFont& font = drawer.GetFont(caption.font);
    center(font.GetTextWidth(control.GetCaption()));
    drawer.AlignedTextOut(font, area, control.GetCaption(),
                          RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots, color,
                          caption.textOp);
}

void RTexturedStyle::PaintSizeGrip(const RWindow& window, RDrawer& drawer) const {
    if (!window.isResizable.horizontal && !window.isResizable.vertical) return;
    const auto corner = [&](int32_t x, int32_t y) {
        return RPoint{window.GetSize().width - ScaleX(x), window.GetSize().height - ScaleY(y)};
    };
    drawer.FillPolygon({corner(7, 3), corner(3, 3), corner(3, 7)},
                       Fade(drawer.GetColor(RStdColor::Shape), 180 / 255.0), RColorOp::Alphablend);
}

// --- Captions --------------------------------------------------------------------------------------------

int32_t RTexturedStyle::MeasureCaptionWidth(RControl& control) {
    const RCaptionTexture* const caption = textures->FindCaption(control);
    if (!caption) return 0;
    const int32_t longestTitle = ScaleX(300);  // longer ones end with dots
    const RContentData& content = *control.GetCaptionContent();
    int32_t title = 0;
    if (content.IsEmpty()) {
        title = GetFont(caption->font).GetTextWidth(control.GetCaption());
    } else if (!content.CanShorten()) {
        RDrawerUsingStyle drawer(control);
        title = content.ComputeSize(drawer).width;
    }
    const int32_t buttons = control.GetCaptionBar().MeasureButtons();
    const int32_t gap = title > 0 && buttons > 0 ? ScaleX(6) : 0;
    const RRect& borders = caption->contentBorders;
    return borders.left + std::min(title, longestTitle) + gap + buttons + borders.right;
}

RRect RTexturedStyle::GetCaptionArea(const RControl& control) const {
    const RCaptionTexture* const caption = textures->FindCaption(control);
    return caption ? caption->GetContentRect(control.GetSize().width) : RRect();
}

// --- Values ----------------------------------------------------------------------------------------------

void RTexturedStyle::PaintCheckBox(RControl& control, RDrawer& drawer, const RCheckMark& check) {
    const RCheckBoxTexture& texture = check.isRadioButton ? textures->radioButton : textures->checkBox;
    const uint8_t state = control.GetPaintState();
    const RRect whole = GetBounds(control);
    texture.image.Draw(drawer, whole, state);
    const RRect box = {0, 0, GetStdSpace(RStdSpace::CheckBoxIconSize), whole.bottom};
    if (check.picture)
        drawer.AlignedBitBlt(box, *check.picture, check.picture->Bounds(), 0, check.pictureAlpha,
                             RColorOp::Alphablend);
    else
        texture.marks[check.state].DrawAligned(drawer, box, state);
}

void RTexturedStyle::PaintDial(RControl& control, RDrawer& drawer, double zero, double position) {
    const bool isKnob = control.GetControlType() == RControlType::Knob;
    const RRotatorTexture& texture = isKnob ? textures->knob : textures->rotator;
    const uint8_t state = control.GetPaintState();
    const RSize size = control.GetSize();
    RRect dial;
    if (isKnob) {
        // The dial is on the left, with the value beside it.
        const int32_t width = texture.image.GetSize().width;
        dial = texture.GetDial({width / 2, size.height / 2}, {width, size.height});
        texture.valueBox.Draw(drawer, GetBounds(control), state);
    } else {
        // The dial is above the value.
        const int32_t available = size.height - texture.valueBox.GetSize().height;
        const int32_t minimum = std::min(size.height, texture.image.GetSize().height);
        dial = texture.GetDial({size.width / 2, available / 2}, {size.width, std::max(available, minimum)});
    }
    texture.image.Draw(drawer, dial, state);
    texture.DrawRing(drawer, dial, zero, position, GetBasics().stateAlphas.Get(state));
    texture.selector.Draw(drawer, texture.GetMarker(dial, position), state);
}

void RTexturedStyle::PaintTracker(RControl& control, RDrawer& drawer, double from, double to,
                                  bool hasValueBox) {
    const RTrackerTexture& texture =
        control.GetControlType() == RControlType::Tracker ? textures->tracker : textures->progressBar;
    const uint8_t state = control.GetPaintState();
    RRect line = GetBounds(control);
    if (const int32_t boxWidth = hasValueBox ? texture.GetValueBoxWidth(line.Width()) : 0) {
        texture.valueBox.Draw(drawer, {line.right - boxWidth + 1, line.top, line.right, line.bottom}, state);
        line.right -= boxWidth + 1;
    }

    const int32_t first = line.left + texture.border;
    const int32_t length = line.Width() - 2 * texture.border;
    const auto toX = [&](double value) { return first + RNarrow<int32_t>(RRoundHalfUp(length * value)); };
    RRect filled = {toX(from), line.top, toX(to) - 1, line.bottom};
    // A range without length is shown as a short mark, unless it is at the start of the line.
    const int32_t missing = ScaleX(3) - filled.Width();
    if (filled.left > first && missing > 0) {
        filled.left -= missing / 2;
        filled.right += missing - missing / 2;
    }
    // A filled part that reaches the end of the line fills the border, too. This compares pixels, because
    // rounding may keep a value just off its limit.
    if (!filled.IsEmpty()) {
        if (filled.left <= first) filled.left = line.left;
        if (filled.right >= first + length - 1) filled.right = line.right;
    }
    const auto drawIn = [&](const RStateTexture& part, const RRect& area) {
        const RDrawerClipSaver clip(drawer, area);
        part.Draw(drawer, line, state);
    };
    if (texture.isOverlay) {
        texture.image.Draw(drawer, line, state);
    } else {
        drawIn(texture.image, {line.left, line.top, filled.left - 1, line.bottom});
        drawIn(texture.image, {filled.right + 1, line.top, line.right, line.bottom});
    }
    if (!filled.IsEmpty()) drawIn(texture.selector, filled);
}

// Trackers are always wide enough to show their value, however narrow the window is.
RSize RTexturedStyle::GetMinimalSize(const RControl& control) const {
    const RSize size = RBaseStyle::GetMinimalSize(control);
    if (control.GetControlType() != RControlType::Tracker) return size;
    return size.Union({textures->tracker.GetMinimalWidth(), 0});
}

RRect RTexturedStyle::GetTrackerRect(const RControl& tracker) const {
    const RRect whole = GetBounds(tracker);
    const int32_t width = textures->tracker.GetValueBoxWidth(whole.Width());
    return width > 0 ? RRect{whole.right - width + 1, whole.top, whole.right, whole.bottom} : RRect();
}

double RTexturedStyle::GetTrackerValueAt(const RControl& tracker, bool hasValueBox, int32_t x) const {
    const RTrackerTexture& texture = textures->tracker;
    const int32_t width = tracker.GetSize().width;
    const int32_t boxWidth = hasValueBox ? texture.GetValueBoxWidth(width) : 0;
    const int32_t length = width - (boxWidth > 0 ? boxWidth + 1 : 0) - 2 * texture.border;
    return length > 0 ? double(x - texture.border) / length : 0;
}

// --- Scroll bars -----------------------------------------------------------------------------------------

namespace {

// Returns the thumb's length in pixels: the visible share of the range, but never too short to be grabbed.
double GetThumbLength(const RScrollRange& range, int32_t track, int32_t minimum) {
    const double length = double(range.maximum) - range.minimum + 1;
    const double share = length > 0 ? std::clamp(range.page / length, 0.0, 1.0) : 1;
    return std::min<double>(std::max<double>(share * track, minimum - 1), track);
}

// Returns how far the page can move.
double GetScrollDistance(const RScrollRange& range) {
    return std::max(double(range.maximum) - range.minimum + 1 - range.page, 0.0);
}

}  // namespace

RTexturedStyle::Thumb RTexturedStyle::PlaceScrollBarThumb(const RControl& scrollBar,
                                                          const RScrollRange& range) const {
    const RAxis axis = GetScrollAxis(scrollBar);
    const RScrollBarTexture& texture = textures->GetScrollBar(axis);
    const int32_t track = std::max(0, RAlong(axis, scrollBar.GetSize()) - 2 * texture.arrowLength);
    const double length = GetThumbLength(range, track, texture.thumb.GetSize().height);
    const double distance = GetScrollDistance(range);
    const double scrolled =
        distance > 0 ? std::clamp((double(range.position) - range.minimum) / distance, 0.0, 1.0) : 0;
    const double begin = scrolled * (track - length);
    const auto pixel = [&](double at) {
        return texture.arrowLength + static_cast<int32_t>(RRoundHalfUp(at));
    };
    return {pixel(begin), pixel(begin + length)};
}

void RTexturedStyle::PaintScrollBar(RControl& control, RDrawer& drawer, const RScrollRange& range) {
    const RAxis axis = GetScrollAxis(control);
    const RScrollBarTexture& texture = textures->GetScrollBar(axis);
    const uint8_t state = control.GetPaintState();
    RRect area = GetBounds(control);
    texture.image.Draw(drawer, area, state);
    const Thumb thumb = PlaceScrollBarThumb(control, range);
    RBegin(axis, area) = thumb.begin;
    REnd(axis, area) = std::min(thumb.end, REnd(axis, area));
    texture.thumb.Draw(drawer, area, state);
}

int32_t RTexturedStyle::HandleScrollBarEvent(const RControl& scrollBar, RScrollRange& range,
                                             const RSystemEvent& event) const {
    if (event.type == RSystemEvent::LeftUp) {
        range.dragOffset.reset();
        return range.position;
    }
    const RAxis axis = GetScrollAxis(scrollBar);
    const int32_t length = RAlong(axis, scrollBar.GetSize());
    const int32_t arrow = textures->GetScrollBar(axis).arrowLength;
    const int32_t pointer = RAlong(axis, event.point - scrollBar.GetWindowPosition());
    const Thumb thumb = PlaceScrollBarThumb(scrollBar, range);
    if (range.dragOffset) {
        const int32_t track = length - 2 * arrow;
        const int32_t minimum = textures->GetScrollBar(axis).thumb.GetSize().height;
        const double available = track - GetThumbLength(range, track, minimum);
        const int32_t begin = pointer - *range.dragOffset;
        // A pixel stands for many positions. If the thumb is already there, the position doesn't change.
        if (event.type != RSystemEvent::MouseMove || available <= 0 || begin == thumb.begin)
            return range.position;
        const double scrolled = std::clamp((begin - arrow) / available, 0.0, 1.0);
        return range.Limit(range.minimum + RNarrow<int64_t>(scrolled * GetScrollDistance(range)));
    }

    const int32_t position = std::clamp(pointer, 0, std::max(length - 1, 0));
    if (position < arrow) return range.Limit(int64_t{range.position} - range.step);
    if (position > length - arrow) return range.Limit(int64_t{range.position} + range.step);
    if (position < thumb.begin) return range.Limit(int64_t{range.position} - range.page);
    if (position > thumb.end) return range.Limit(int64_t{range.position} + range.page);
    if (event.type == RSystemEvent::LeftDown) range.dragOffset = position - thumb.begin;
    return range.position;
}

RStdCursor RTexturedStyle::HitTestScrollBar(const RControl& scrollBar, const RScrollRange& range,
                                            RPoint point) const {
    const RAxis axis = GetScrollAxis(scrollBar);
    const int32_t position = RAlong(axis, point);
    const int32_t arrow = textures->GetScrollBar(axis).arrowLength;
    if (range.dragOffset) return RStdCursor::Move;
    if (position < arrow || position > RAlong(axis, scrollBar.GetSize()) - arrow) return RStdCursor::Link;
    return PlaceScrollBarThumb(scrollBar, range).Contains(position) ? RStdCursor::Move : RStdCursor::Arrow;
}

// --- Parts of controls -----------------------------------------------------------------------------------

namespace {

uint8_t EnabledIf(bool isEnabled, uint8_t state) noexcept {
    return isEnabled ? state : static_cast<uint8_t>(state & ~RPaintState::Enabled);
}

}  // namespace

void RTexturedStyle::PaintItem(RControl& control, RDrawer& drawer, const RRect& area, uint8_t itemFlags,
                               bool isCurrent) {
    const RItemTexture& texture =
        control.GetControlType() == RControlType::Menu ? textures->menuItem : textures->listItem;
    const uint8_t state = EnabledIf(itemFlags & RItemFlags::Enabled, drawer.GetState());
    if (itemFlags & RItemFlags::Selected) texture.selectedItem.Draw(drawer, area, state);
    if (isCurrent) texture.selector.Draw(drawer, area, state);
}

void RTexturedStyle::PaintItemCheck(RControl&, RDrawer& drawer, const RRect& area, RCheckBoxState state) {
    const RBitmap& mark = textures->itemMarks[state];
    const double alpha = textures->itemMarkAlpha * GetBasics().stateAlphas.Get(drawer.GetState());
    drawer.StretchBlt(area, mark, mark.Bounds(), RNarrow<uint8_t>(alpha), RColorOp::Alphablend);
}

void RTexturedStyle::PaintTreeButton(RControl&, RDrawer& drawer, const RRect& area, RPoint center,
                                     bool isOpen) {
    const RTreeTexture& tree = textures->tree;
    const double alpha = GetBasics().stateAlphas.Get(drawer.GetState());
    const RColor line = Fade(tree.line, alpha);
    const RPoint middle = {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    const int32_t radius = area.Width() / 2 - 2;
    drawer.FillCircle(middle, radius, Fade(tree.fill, alpha), RColorOp::Alphablend);
    drawer.Circle(middle, radius, line, RColorOp::Alphablend);

    const int32_t offset = tree.crossOffset;
    drawer.FillRectangle({area.left + offset, center.y, area.right - offset - 1, center.y}, line,
                         RColorOp::Alphablend);
    if (!isOpen)
        drawer.FillRectangle({center.x, area.top + offset, center.x, area.bottom - offset - 1}, line,
                             RColorOp::Alphablend);
}

void RTexturedStyle::PaintTreeLines(RControl&, RDrawer& drawer, RPoint from, RPoint to) {
    const RColor dark = Fade(textures->tree.line, GetBasics().stateAlphas.Get(drawer.GetState()));
    drawer.TreeLine(from, to, dark, Fade(dark, 0.5));
}

void RTexturedStyle::PaintTab(RControl&, RDrawer& drawer, const RRect& area, bool isSelected) {
    const RBarTexture& texture = textures->tabSet;
    (isSelected ? texture.selectedItem : texture.item).Draw(drawer, area, drawer.GetState());
}

void RTexturedStyle::PaintMenuBarItem(RControl&, RDrawer& drawer, const RRect& area, bool isOpen,
                                      bool isEnabled) {
    const RBarTexture& texture = textures->menuBar;
    (isOpen ? texture.selectedItem : texture.item)
        .Draw(drawer, area, EnabledIf(isEnabled, drawer.GetState()));
}

void RTexturedStyle::PaintSplitter(RControl&, RDrawer& drawer, const RRect& area, RAxis axis,
                                   bool isPressed) {
    const int state = drawer.GetState() & ~RPaintState::Pressed;
    const RStateTexture& texture =
        axis == RAxis::Vertical ? textures->splitter.vertical : textures->splitter.horizontal;
    texture.Draw(drawer, area, static_cast<uint8_t>(isPressed ? state | RPaintState::Pressed : state));
}
