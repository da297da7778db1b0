#include "gui/graphs/RBandGraph.h"

#include "foundation/texts/RFormatter.h"
#include "gui/controls/RControlUsage.h"
#include "gui/controls/RStyle.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "gui/raster/fonts/RTextLayout.h"

RBandGraph::RBandGraph(RControl& newParent, const RString& newName) : RGraph(newParent, newName, &model) {}

const RControlUsage* RBandGraph::GetUsage() const {
    static constexpr RControlUsage::Action actions[] = {
        {"<control>Left mouse button</control> can be used to select a band, drag band cross-over "
         "frequencies and band input gains. Hold <control>Ctrl</control> to get more precision."},
        {"<control>Left mouse button click on a selected interval</control> deselects the interval.",
         [](const RControl& graph) { return static_cast<const RBandGraph&>(graph).canDeselect; }},
        {"<control>Right mouse button</control> shows a menu useful to add/delete bands, solo/mute etc."},
        {"<control>Mouse wheel</control> modifies band input gain."}};
    static constexpr RControlUsage usage{.actions = actions};
    return &usage;
}

std::vector<RBandGraph::BandView> RBandGraph::FindBandViews() const {
    const RRect plot = editor.GetPlot();
    std::vector<BandView> found;
    for (int32_t band = 0; band < std::ssize(model.bands); ++band) {
        const auto& [gain, color, isOn] = model.bands[static_cast<size_t>(band)];
        found.push_back({{editor.x.ToWholePixel(model.GetLeft(band)), plot.top,
                          editor.x.ToWholePixel(model.GetRight(band)), plot.bottom},
                         editor.y.ToWholePixel(model.GetGain(band)),
                         color,
                         gain != nullptr,
                         model.HasCenter(band),
                         band == selected,
                         isOn});
    }
    return found;
}

void RBandGraph::UpdateGeometry() {
    RGraph::UpdateGeometry();
    bandViews = FindBandViews();
}

// Modulators move gains and limits all the time, so only the areas that differ are repainted.
void RBandGraph::InvalidateChanges() {
    const std::vector<BandView> before = std::exchange(bandViews, FindBandViews());
    if (bandViews.size() != before.size()) return Invalidate();
    for (size_t band = 0; band < bandViews.size(); ++band) {
        const BandView& now = bandViews[band];
        if (now == before[band]) continue;
        BandView moved = before[band];
        moved.gainRow = now.gainRow;
        RRect area = now.bounds.Union(moved.bounds);
        if (moved == now) {
            area.top = std::min(now.gainRow, before[band].gainRow);
            area.bottom = std::max(now.gainRow, before[band].gainRow);
        }
        InvalidateInEditor(area);
    }
}

void RBandGraph::PaintGraph(RDrawer& drawer) {
    const RDrawerClipSaver clip(drawer, editor.GetPlot());
    const RSize size{drawer.ScaleX(RBandModel::toggleSize), drawer.ScaleY(RBandModel::toggleSize)};
    for (size_t index = 0; index < bandViews.size(); ++index) {
        const BandView& band = bandViews[index];
        if (band.bounds.Intersection(drawer.GetClipRect()).IsEmpty()) continue;
        PaintBand(drawer, band, index == 0);
        if (!model.HasToggles(band.bounds.Width(), drawer.ScaleX(100) / 100.0))
            continue;  // the menu has the same commands
        PaintToggles(drawer, band, size);
        PaintNumber(drawer, band, size, index + 1);
    }
}

void RBandGraph::PaintBand(RDrawer& drawer, const BandView& band, bool isFirst) const {
    const RRect& bounds = band.bounds;
    const RDrawerClipSaver inside(drawer, bounds);  // InvalidateChanges repaints only this area
    const int32_t baseline = editor.y.ToWholePixel(model.baseline);
    const RColor color = band.color.alpha > 0 ? band.color : GetGraphColor(drawer);
    const auto fill = [&](const RRect& area, RColor fillColor) {
        drawer.FillRectangle(area, fillColor, RColorOp::Alphablend);
    };
    if (band.isSelected) fill(bounds, RMultiplyAlpha(color, 40));
    if (band.hasGain)
        fill({bounds.left, std::min(band.gainRow, baseline), bounds.right, std::max(band.gainRow, baseline)},
             RMultiplyAlpha(color, band.isSelected ? 200 : 60));
    if (!isFirst) fill({bounds.left, bounds.top, bounds.left + drawer.ScaleX(2) - 1, bounds.bottom}, color);
    if (band.hasCenter)
        drawer.FillCircle({bounds.Center().x, baseline}, drawer.ScaleX(2), drawer.GetColor(RStdColor::Shape),
                          RColorOp::Alphablend);
}

void RBandGraph::PaintToggles(RDrawer& drawer, const BandView& band, RSize size) const {
    const RPointF pixel{editor.x.GetPixelSize() * size.width / RBandModel::toggleSize,
                        editor.y.GetPixelSize() * size.height / RBandModel::toggleSize};
    const double left = editor.x.ToValue(band.bounds.left), right = editor.x.ToValue(band.bounds.right);
    const size_t count = std::min({band.toggles.size(), toggles.size(), model.toggleAlignments.size()});
    for (size_t toggle = 0; toggle < count; ++toggle) {
        const RPointF center = model.GetToggleCenter(left, right, toggle, pixel);
        const RRect area = RRect::FromCorner({editor.x.ToWholePixel(center.x) - size.width / 2,
                                              editor.y.ToWholePixel(center.y) - size.height / 2},
                                             size);
        const auto picture =
            GetStyle().GetPicture(toggles[toggle] + RString::FromInteger(band.toggles[toggle]));
        drawer.AlignedBitBlt(area, *picture, picture->Bounds(), 0, 255, RColorOp::Alphablend);
    }
}

// Paints the number in the upper right corner of the band, or below the toggles if the band is too narrow for
// both.
void RBandGraph::PaintNumber(RDrawer& drawer, const BandView& band, RSize size, size_t number) const {
    const RRect& bounds = band.bounds;
    const int32_t space = drawer.ScaleX(3), row = drawer.ScaleY(18);
    const bool isNarrow = bounds.Width() < 2 * size.width + 3 * space;
    const int32_t above = isNarrow ? static_cast<int32_t>(std::max<size_t>(toggles.size(), 1)) - 1 : 0;
    if (isNarrow && bounds.top + (above + 2) * row > bounds.bottom) return;
    const RRect area = RRect::FromCorner({isNarrow ? bounds.left + space : bounds.right - size.width - space,
                                          bounds.top + space + above * row},
                                         size);
    if (band.isSelected)
        drawer.FillRoundRectangle(area, space, GetStyle().GetColor(RStdColor::Highlight, nullptr, 0),
                                  RColorOp::Alphablend);
    drawer.AlignedTextOut(
        drawer.GetFont(RStdFont::Bold), area, RString::FromInteger(static_cast<int64_t>(number)),
        RTextFlags::Center | RTextFlags::Middle,
        RMultiplyAlpha(drawer.GetColor(RStdColor::Shape), band.isSelected ? 255 : 200), RColorOp::Alphablend);
}

std::optional<int32_t> RBandGraph::GetSelection(const ROnGraphClickParams& click) const {
    const auto& [kind, band, part] = click.handle;
    if (kind != RBandModel::Band) return {};
    return canDeselect && band == selected ? -1 : band;
}

RString RBandGraph::GetHandleText(const RGraphHandle& handle) const {
    const auto limit = [&](int32_t index) { return model.limits[static_cast<size_t>(index)]->GetText(); };
    if (handle.kind == RBandModel::Limit) return limit(handle.index);
    if (handle.kind == RBandModel::Center)
        return RFormat("{0} .. {1}", limit(handle.index - 1), limit(handle.index));
    const auto& gain = model.bands[static_cast<size_t>(handle.index)].gain;
    return handle.kind == RBandModel::Gain && gain ? gain->GetText() : RString();
}

RStdCursor RBandGraph::GetHandleCursor(const RGraphHandle& handle) const {
    using enum RStdCursor;
    constexpr RStdCursor cursors[] = {Arrow, ArrowLeftRight, Link, ArrowUpDown, Link, Arrow, Arrow};
    return cursors[handle.kind];
}
