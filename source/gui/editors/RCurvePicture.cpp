#include "gui/editors/RCurvePicture.h"

#include <algorithm>

#include "gui/controls/RStyle.h"
#include "gui/graphs/RPaintCurve.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

RContentImage RMakeCurvePicture(const RControl& control, RSize size,
                                const std::function<double(double position)>& getValue, double baseline,
                                bool hasFrame) {
    constexpr RColor line{255, 255, 255, 255}, fill{255, 255, 255, 90}, frame{255, 255, 255, 60};
    const RStyle& style = control.GetStyle();
    RBitmap picture({style.ScaleX(size.width), style.ScaleY(size.height)});
    RDrawerToRBitmap drawer(picture);
    if (hasFrame) drawer.Rectangle(picture.Bounds(), frame, RColorOp::Overlay);
    const int32_t right = picture.Width() - 1, bottom = picture.Height() - 1;
    const auto toRow = [&](double value) { return bottom * (1 - std::clamp(value, 0.0, 1.0)); };
    const auto getRow = [&](double column) { return toRow(getValue(column / right)); };
    RPaintCurve(drawer,
                {RGetLineWidth(style), picture.Bounds(), static_cast<int32_t>(toRow(baseline)), getRow},
                {line, fill, fill}, RColorOp::Overlay);
    return std::make_shared<const RAlphaMask>(picture.ExtractAlphaMask());
}
