#include "gui/editors/equalizer/REqualizerPoints.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RControlUsage.h"
#include "gui/controls/RStyle.h"
#include "gui/editors/equalizer/REqualizerBandWindow.h"
#include "gui/editors/equalizer/REqualizerTypes.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "values/RUnitText.h"

namespace {

// Lengths of the lines beside a point, in unscaled pixels.
constexpr int32_t shortestArm = 10, longestArm = 50;

RColor GetBandColor(size_t band) {
    const auto hue = static_cast<uint8_t>(band * 32 - (band > 0 ? 1 : 0));
    return RColor::FromHSV({hue, 100, static_cast<uint8_t>(band % 2 == 0 ? 120 : 60)}, 255);
}

}  // namespace

REqualizerPoints::REqualizerPoints(RControl& newParent, const RString& newName,
                                   REqualizerProcessor& newEqualizer, REqualizerOptions options)
    : RGraph(newParent, newName, &model), model(newEqualizer, std::move(options)), equalizer(newEqualizer) {
    equalizer.listener = this;
    describesOnlyDragged = true;
    onRightClick.Connect(this, &REqualizerPoints::OnRightClick);
    RUpdateOnRefresh(*this, [this] {
        InvalidateChanges();
        if (bandSettings) bandSettings->Refresh();
    });
}

REqualizerPoints::~REqualizerPoints() {
    if (equalizer.listener == this) equalizer.listener = nullptr;
}

const RControlUsage* REqualizerPoints::GetUsage() const {
    static constexpr RControlUsage::Action actions[] = {
        {"<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>. "
         "Hold <control>Ctrl</control> for more accuracy. Hold <control>Shift</control> to keep X coordinate "
         "and move just with Y. Hold <control>Alt</control> to keep Y coordinate and move just with X."},
        {"<control>Left mouse button double-click</control> enables or disables the point."},
        {"<control>Mouse wheel</control> modifies a <i>point width</i>. Hold <control>Ctrl</control> for "
         "more accuracy."},
        {"<control>Right mouse button</control> can be used to change filter type of a band."}};
    static constexpr RControlUsage usage{.actions = actions};
    return &usage;
}

// --- Painting --------------------------------------------------------------------------------------------

std::vector<REqualizerPoints::Point> REqualizerPoints::FindPoints() const {
    std::vector<Point> found;
    for (const auto& band : model.GetBands())
        found.push_back({band.x, band.y, band.qPosition, band.dynamicGain, band.type, band.enabled});
    return found;
}

RPoint REqualizerPoints::FindCenter(const Point& point) const {
    return {editor.x.ToWholePixel(REqualizerModel::ToPosition(point.logFrequency)),
            editor.y.ToWholePixel(point.gain)};
}

void REqualizerPoints::InvalidateChanges() {
    const std::vector<Point> before = std::exchange(points, FindPoints());
    if (points.size() != before.size()) return Invalidate();
    const RStyle& style = GetStyle();
    const bool hasGain = model.options.hasGainAbove || model.options.hasGainBelow;
    const RPoint reach{style.ScaleX(longestArm + 12),  // 12 for half of the picture
                       style.ScaleY((hasGain ? longestArm : 0) + 12)};
    const auto invalidate = [&](const Point& point) {
        InvalidateInEditor(RRect::FromCorner(FindCenter(point), {1, 1}).Shrunk(RPoint() - reach));
    };
    for (size_t index = 0; index < points.size(); ++index) {
        if (before[index] == points[index]) continue;
        invalidate(before[index]);
        invalidate(points[index]);
    }
}

void REqualizerPoints::UpdateGeometry() {
    RGraph::UpdateGeometry();
    pictures.clear();
    for (size_t band = 0; band < REqualizerBase::bandCount; ++band) {
        const RString name = "Eqeqpoint" + RString::FromUnsigned(band + 1);
        RBitmap& picture = pictures.emplace_back(*GetStyle().GetPicture(name));
        picture.ColorizeWithSaturation(GetBandColor(band));
    }
}

// The first band lies on top.
void REqualizerPoints::PaintGraph(RDrawer& drawer) {
    constexpr int32_t disabledAlpha = 51, lineAlpha = 221;
    const uint8_t alpha = drawer.GetStateAlpha();
    for (size_t index = std::min(points.size(), pictures.size()); index-- > 0;) {
        const Point& point = points[index];
        const RBitmap& picture = pictures[index];
        const RPoint center = FindCenter(point);
        if (!editor.GetPlot().Contains(center)) continue;  // outside of the visible part
        if (point.isOn)
            PaintArms(drawer, point, center, picture.Width() / 2,
                      RMultiplyAlpha(RMultiplyAlpha(GetBandColor(index), lineAlpha), alpha));
        const RPoint corner{center.x - picture.Width() / 2, center.y - picture.Height() / 2};
        drawer.BitBlt(RRect::FromCorner(corner, picture.Size()), picture, {},
                      point.isOn ? alpha : RMultiplyAlpha(alpha, disabledAlpha), RColorOp::Alphablend);
    }
}

// Paints lines from a point, with ticks at their ends: to both sides for the width, up or down for the
// dynamic gain.
void REqualizerPoints::PaintArms(RDrawer& drawer, const Point& point, RPoint center, int32_t radius,
                                 RColor color) const {
    const RDrawerClipSaver inside(drawer, editor.GetPlot());
    const int32_t thickness = drawer.ScaleY(1), tick = drawer.ScaleY(3);
    const auto paint = [&](bool isUpright, int32_t direction, double share) {
        const double part = std::lerp(shortestArm, longestArm, share);
        const int32_t length = radius + drawer.ScaleX(static_cast<int32_t>(std::lround(part)));
        const auto fill = [&](int32_t first, int32_t last, int32_t half) {
            const auto [low, high] = std::minmax({first * direction, last * direction});
            const RRect area = isUpright ? RRect{-half, low, half, high} : RRect{low, -half, high, half};
            drawer.FillRectangle(area.Moved(center), color, RColorOp::Alphablend);
        };
        fill(radius, length - thickness - 1, thickness);
        fill(length - thickness, length + thickness, tick);
    };
    for (const int32_t direction : {-1, 1})
        if (RHasWidth(point.type)) paint(false, direction, point.width);

    constexpr double threshold = 0.002;
    const bool above = model.options.hasGainAbove, below = model.options.hasGainBelow;
    const double gain = point.dynamicGain / REqualizerModel::maximalGain;
    if (!RHasGain(point.type) || !(above || below)) return;
    if (above != below) return paint(true, above ? -1 : 1, (gain + 1) / 2);
    if (gain > -threshold) paint(true, -1, std::max(gain, 0.0));
    if (gain < threshold) paint(true, 1, std::max(-gain, 0.0));
}

RString REqualizerPoints::GetHandleText(const RGraphHandle& handle) const {
    if (handle.kind == REqualizerModel::Listening)
        return RFrequencyToText(equalizer.bandPassFrequency) + "\n" +
               RFrequencyToNoteText(equalizer.bandPassFrequency);
    const auto band = model.GetBands()[static_cast<size_t>(handle.index)];
    if (handle.kind == REqualizerModel::Width) return RFormat("Q\n{0;.2}", RGetQAtPosition(band.qPosition));
    if (handle.kind == REqualizerModel::DynamicGain)
        return RFormat(RTranslate("Dynamic gain\n{+0.2} dB"), band.dynamicGain);
    if (model.options.toText) return model.options.toText(band);
    return RLogFrequencyToText(band.x) + "\n" + RGraphDecibelText(band.y);
}

RStdCursor REqualizerPoints::GetHandleCursor(const RGraphHandle& handle) const {
    using enum RStdCursor;
    constexpr RStdCursor cursors[] = {Arrow, Move, ArrowLeftRight, Arrow, Cross, ArrowUpDown};
    return cursors[handle.kind];
}

// --- User input ------------------------------------------------------------------------------------------

void REqualizerPoints::OnRightClick(const ROnClickParams& click) {
    const RGraphHandle found = FindAt(RPoint{click.x, click.y} - GetWindowPosition());
    if (found.kind == REqualizerModel::Band) OpenBand(found.index);
    if (found.kind != REqualizerModel::Width && found.kind != REqualizerModel::DynamicGain) return;
    model.Reset(found);
    Actualise();
}

void REqualizerPoints::OpenBand(int32_t band) {
    auto& window = bandSettings.Make<REqualizerBandWindow>(this, equalizer, band, model.options.buttons);
    window.onChange.Connect(this, [](REqualizerPoints& self) {
        self.InvalidateChanges();
        self.PostChangeEvent();
    });
    window.ShowWindow();
}

// --- Refreshing other controls ---------------------------------------------------------------------------

void REqualizerPoints::RefreshBand(int32_t) {
    GetWindow().Refresh();
}

void REqualizerPoints::RepaintCurve() {
    GetWindow().Refresh();
}
