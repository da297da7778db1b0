#include "gui/controls/RStyle.h"

#include <algorithm>

#include "gui/controls/RControl.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/raster/RBitmap.h"
#include "streams/RFile.h"

RStyle* RStyle::defaultStyle = nullptr;

RString RStyle::GetStylesFolder() const {
    if (!stylesFolder.IsEmpty()) return stylesFolder;
    return RFile::CombinePath(RFile::GetSystemPath(RFile::Data), "RStyles");
}

std::shared_ptr<const RAlphaMask> RStyle::GetMask(const RString& name) {
    const std::shared_ptr<const RBitmap> picture = GetPicture(name);
    auto mask = std::make_shared<RAlphaMask>(picture->Size());
    const RColor* const pixels = picture->At(0, 0);
    std::transform(pixels, pixels + size_t(picture->Width()) * size_t(picture->Height()), mask->At(0, 0),
                   [](RColor pixel) { return pixel.alpha; });
    return mask;
}

namespace {

RPoint GetBorder(const RStyle& style, const RControl& control, bool forChildren) {
    if (!control.hasWindowBorder) return style.GetBorderSize(control, forChildren);
    return {style.GetStdSpace(RStdSpace::WindowBorderSizeX), style.GetStdSpace(RStdSpace::WindowBorderSizeY)};
}

}  // namespace

RSize RStyle::GetMinimalClientSize(const RControl& control) const {
    const RSize minimal = GetMinimalSize(control);
    const RPoint border = GetBorder(*this, control, false);
    return {std::max(0, minimal.width - 2 * border.x), std::max(0, minimal.height - 2 * border.y)};
}

RSize RStyle::GetOuterSize(const RControl& control, RSize clientSize) const {
    const RPoint border = GetBorder(*this, control, false);
    const int32_t caption = GetCaptionHeight(control);
    return {clientSize.width + 2 * border.x,
            clientSize.height + border.y + (caption > 0 ? caption : border.y)};
}

int32_t RStyle::OuterFromClientSize(const RControl& control, RAxis axis, int32_t size) const {
    return size + RAlong(axis, GetOuterSize(control, {}));
}

int32_t RStyle::ClientFromOuterSize(const RControl& control, RAxis axis, int32_t size) const {
    return size - RAlong(axis, GetOuterSize(control, {}));
}

RRect RStyle::GetFrameRect(const RControl& control, bool forChildren) const {
    const RPoint border = GetBorder(*this, control, forChildren);
    const int32_t caption = GetCaptionHeight(control);
    const RSize size = control.GetSize();
    return {border.x, caption > 0 ? caption : border.y, size.width - 1 - border.x,
            size.height - 1 - border.y};
}

int32_t RStyle::GetCollapsedHeight(const RControl& control) const {
    const int32_t caption = GetCaptionHeight(control);
    return caption > 0 ? caption : 2 * GetBorder(*this, control, true).y;
}

bool RStyle::IsPointInControl(const RControl& control, RPoint point) const {
    return control.GetVisibleRect().Contains(point);
}

bool RStyle::IsPointInCaption(const RControl& control, RPoint point) const {
    const int32_t caption = GetCaptionHeight(control);
    return point.y < (caption > 0 ? caption : GetBorder(*this, control, true).y);
}
