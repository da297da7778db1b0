#include "editor/settings/RMorphWindow.h"

#include <algorithm>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/dialogs/RMessageDialogWindow.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "gui/forms/RTellHost.h"
#include "gui/raster/RColorFunctions.h"

namespace {

class Square final : public RControl {
public:
    Square(RControl& newParent, const RString& newName, double firstX, double firstY)
        : RControl(newParent, newName), x(firstX), y(firstY) {
        SetControlType(RControlType::NoBackground);
        minimalClientSize = {300, 300};
        isTabStop = false;
    }

    double x;
    double y;

    RStretch GetStretch() const override { return {}; }

    bool OnEvent(const RSystemEvent& event) override {
        const RPoint pointer = ToControl(event);
        if (event.type == RSystemEvent::LeftDown) {
            grabbed = IsOnPoint(pointer) ? pointer - GetPoint() : RPoint();
            MoveTo(pointer - grabbed);
            return true;
        }
        if (event.type != RSystemEvent::MouseMove || !IsPressed()) return RControl::OnEvent(event);
        MoveTo(pointer - grabbed);
        return true;
    }

    RStdCursor GetCursor(RPoint pointer) override {
        if (IsPressed()) return RStdCursor::Hollow;
        return IsOnPoint(pointer) ? RStdCursor::Move : RControl::GetCursor(pointer);
    }

    void PaintContent(RDrawer& drawer) override {
        const RRect& area = GetClientRect();
        const RPoint center = area.Center();
        const RColor grid = RMultiplyAlpha(drawer.GetColor(RStdColor::Blue), 80);
        const auto draw = [&](RPoint from, RPoint to) {
            drawer.MoveTo(from);
            drawer.LineTo(to, grid, RColorOp::Alphablend);
        };
        draw({area.left, area.top}, {area.right, area.bottom});
        draw({area.left, area.bottom}, {area.right, area.top});
        draw({center.x, area.top}, {center.x, area.bottom});
        draw({area.left, center.y}, {area.right, center.y});
        drawer.FillCircle(center, drawer.ScaleX(3), grid, RColorOp::Alphablend);

        const int32_t width = drawer.ScaleX(letterSize), height = drawer.ScaleY(letterSize);
        const int32_t right = area.right - width, bottom = area.bottom - height;
        const RPoint corners[] = {
            {area.left, area.top}, {right, area.top}, {area.left, bottom}, {right, bottom}};
        char16_t letter = u'A';
        for (const RPoint corner : corners) {
            const RRect label{corner.x, corner.y, corner.x + width, corner.y + height};
            drawer.FillRectangle(label, grid, RColorOp::Alphablend);
            drawer.AlignedTextOut(drawer.GetFont(), label, RString::FromChar(letter++),
                                  RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine,
                                  drawer.GetColor(RStdColor::Text), RColorOp::Alphablend);
        }

        const RColor ink = drawer.GetColor(RStdColor::Shape);
        const int32_t radius = GetRadius();
        drawer.FillCircle(GetPoint(), radius, RMultiplyAlpha(ink, 60), RColorOp::Alphablend);
        drawer.Circle(GetPoint(), radius, ink, RColorOp::Alphablend);
        drawer.FillCircle(GetPoint(), drawer.ScaleX(2), ink, RColorOp::Alphablend);
    }

private:
    static constexpr int32_t letterSize = 16;

    int32_t GetRadius() const { return GetStyle().ScaleX(8); }

    // The area for the centre of the point, which keeps the whole point and the letters visible.
    RRect GetRange() const {
        const RRect& area = GetClientRect();
        const int32_t border = GetRadius() + GetStyle().ScaleX(letterSize);
        return {area.left + border, area.top + border, area.right - border, area.bottom - border};
    }
    RPoint GetPoint() const {
        const RRect range = GetRange();
        return {range.left + static_cast<int32_t>(x * (range.right - range.left)),
                range.top + static_cast<int32_t>(y * (range.bottom - range.top))};
    }
    bool IsOnPoint(RPoint pointer) const {
        const RPoint offset = pointer - GetPoint();
        return std::max(std::abs(offset.x), std::abs(offset.y)) <= GetRadius();
    }

    void MoveTo(RPoint point) {
        if (point == GetPoint()) return;  // pressed, but not moved
        const auto toFraction = [](int32_t distance, int32_t length) {
            return std::clamp(static_cast<double>(distance) / std::max(length, 1), 0.0, 1.0);
        };
        const RRect range = GetRange();
        x = toFraction(point.x - range.left, range.right - range.left);
        y = toFraction(point.y - range.top, range.bottom - range.top);
        Invalidate();
        PostChangeEvent();
    }

    RPoint grabbed;  // from the centre of the point to where the user has grabbed it
};

}  // namespace

RMorphWindow::RMorphWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& morphedPlugin)
    : RWindow(newOwner, "ABCDEditor", RTranslate("ABCD morphing")), plugin(morphedPlugin) {
    RRemember(*this);
    // Accept may have to ask a question before the window closes.
    RAddOkAndCancel(*this, {.accept = [this] { Accept(); }});
    // The point begins in the corner of the current slot.
    const int32_t slot = plugin.GetSlot();
    const bool isCorner = slot < RSlotMorph::cornerCount;
    auto& square = Add<Square>("square", isCorner ? slot % 2 : 0.5, isCorner ? slot / 2 : 0.5);
    SetClientControl(&square);
    square.onChange.Connect(this, [&square](RMorphWindow& self) {
        if (!self.IsOpen()) return;
        RBeginHostEdit(square, self.plugin);
        self.morph.Mix(square.x, square.y);
    });
    onClose.Connect(this, &RMorphWindow::UndoUnlessAccepted);
    plugin.settingsChanged.Connect(this, &RMorphWindow::CloseWhenOutdated);
}

// If one of the four slots is selected, the mixture would replace its settings. So the user can select slot E
// first.
void RMorphWindow::Accept() {
    const int32_t slot = plugin.GetSlot();
    if (slot < RSlotMorph::cornerCount) {
        const RControlPointer self(this);
        const RString question = RFormat(
            RTranslate("Preset {0} is currently selected, which means that the changes you have made "
                       "using ABCD morphing will replace it. ABCD morphing uses presets A,B,C and D, "
                       "so next time you use it you would be morphing different presets, because you "
                       "are going to change one of them.<p><p><b>Would you like to select preset E, "
                       "so that the ABCD settings will be preserved? The settings in E will be replaced."),
            RString::FromChar(static_cast<char16_t>(u'A' + slot)));
        const bool isYes = RMessageDialogWindow::AskQuestion(RSTML::MakeContent(question), *this);
        if (!self || !IsOpen()) return;
        if (isYes) morph.MoveToSlotE();
    }
    CloseWithOk();
}

void RMorphWindow::CloseWhenOutdated() {
    if (IsOpen() && morph.IsOutdated()) DismissWindow();
}

void RMorphWindow::UndoUnlessAccepted() {
    if (GetModalResult() != RModalValue::Ok) morph.Undo();
}
