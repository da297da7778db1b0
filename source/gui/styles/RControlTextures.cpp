#include "gui/styles/RControlTextures.h"

#include <cmath>
#include <numbers>

#include "gui/raster/RAlphaMask.h"
#include "gui/raster/RColorFunctions.h"
#include "values/RRounding.h"

namespace {

using Proportions = RStylePackageReader::Proportions;

RStateTexture ReadPart(const RStylePackageReader& source, const RXMLItem& item, const RString& name,
                       Proportions proportions = Proportions::Free) {
    return RStateTexture(source, *item.GetRequiredSubItem(name), proportions);
}

RStateTexture ReadOptionalPart(const RStylePackageReader& source, const RXMLItem& item, const RString& name,
                               Proportions proportions) {
    const RXMLItem* const part = item.FindSubItem(name);
    return part ? RStateTexture(source, *part, proportions) : RStateTexture();
}

}  // namespace

RCaptionTexture::RCaptionTexture(const RStylePackageReader& source, const RXMLItem& item)
    : band(source, item) {
    (void)item.GetRequiredAttribute("captionheight");
    RReadColor(item, "captiontextcolor", textColor);
    RReadNumber(item, "captiontextop", textOp);
    RReadNumber(item, "captionfont", font);
    RReadNumber(item, "captionheight", height);
    bandHeight = height;
    RReadNumber(item, "captionimageheight", bandHeight);
    RReadNumber(item, "topborder", spaceBelow);
    RReadNumber(item, "contentleftborder", contentBorders.left);
    RReadNumber(item, "contenttopborder", contentBorders.top);
    RReadNumber(item, "contentrightborder", contentBorders.right);
    RReadNumber(item, "contentbottomborder", contentBorders.bottom);
    RReadNumber(item, "captiontextoffset", textOffset);
    RReadNumber(item, "backgroundundercaption", isBackgroundBelow);
    RReadNumber(item, "centertext", isCentered);

    const RStyleScale& scale = source.GetScale();
    for (int32_t* const length :
         {&height, &bandHeight, &spaceBelow, &textOffset, &contentBorders.top, &contentBorders.bottom})
        *length = scale.Y(*length);
    for (int32_t* const length : {&contentBorders.left, &contentBorders.right})
        *length = scale.X(*length);
}

RRect RCaptionTexture::GetContentRect(int32_t width) const noexcept {
    const RRect& borders = contentBorders;
    return {borders.left, borders.top, std::max(width - borders.right, borders.left) - 1,
            std::max(bandHeight - borders.bottom, borders.top) - 1};
}

RWindowTexture::RWindowTexture(const RStylePackageReader& source, const RXMLItem& item)
    : image(ReadPart(source, item, "image")) {
    for (const RCaptionType type : {RCaptionType::Small, RCaptionType::Normal, RCaptionType::Large})
        captions[type] = RCaptionTexture(source, *item.GetRequiredSubItem(RGetEnumName(type) + "caption"));
}

RButtonTexture::RButtonTexture(const RStylePackageReader& source, const RXMLItem& item)
    : image(ReadPart(source, item, "image")) {
    RReadNumber(item, "contentmovex", pressedShift.x);
    RReadNumber(item, "contentmovey", pressedShift.y);
    pressedShift = {source.GetScale().X(pressedShift.x), source.GetScale().Y(pressedShift.y)};
}

RCheckBoxTexture::RCheckBoxTexture(const RStylePackageReader& source, const RXMLItem& item)
    : image(ReadPart(source, item, "image")) {
    for (const RCheckBoxState state : {RCheckBoxState::Off, RCheckBoxState::On, RCheckBoxState::Grayed})
        marks[state] = ReadPart(source, item, RGetEnumName(state), Proportions::Fixed);
}

RTrackerTexture::RTrackerTexture(const RStylePackageReader& source, const RXMLItem& item)
    : image(ReadPart(source, item, "image")), selector(ReadPart(source, item, "selector")) {
    RReadNumber(item, "selectoroverlay", isOverlay);
    RReadNumber(item, "bordersize", border);
    border = source.GetScale().X(border);
    RReadNumber(item, "enablevaluebutton", hasValueBox);
    if (hasValueBox) valueBox = ReadPart(source, item, "valuebutton");
}

int32_t RTrackerTexture::GetValueBoxWidth(int32_t width) const noexcept {
    return hasValueBox && width >= GetMinimalWidth() ? valueBox.GetRequiredSize().width : 0;
}

int32_t RTrackerTexture::GetMinimalWidth() const noexcept {
    return hasValueBox ? valueBox.GetRequiredSize().width * 13 / 10 + 1 : 0;
}

RRotatorTexture::RRotatorTexture(const RStylePackageReader& source, const RXMLItem& item)
    : image(ReadOptionalPart(source, item, "image", Proportions::Fixed)),
      selector(ReadOptionalPart(source, item, "selector", Proportions::Fixed)),
      valueBox(ReadOptionalPart(source, item, "valuebutton", Proportions::Free)) {
    RReadNumber(item, "baseangle", baseAngle);
    RReadNumber(item, "selectorratio", selectorRatio);
    const RXMLItem* const ring = item.FindSubItem("ring");
    if (!ring) return;
    RTextureImageLayout tints;
    tints.Read(*ring);
    RReadColor(*ring, "color", ringColor);
    ringColor = RTint(ringColor, tints, source.GetMainColors());
    RReadNumber(*ring, "ratio", ringRatio);
    RReadNumber(*ring, "thickness", ringThickness);
}

RRect RRotatorTexture::GetDial(RPoint center, RSize available) const noexcept {
    const RSize designSize = image.GetSize();
    if (designSize.IsEmpty()) return RRect::FromCorner(center, {});
    const double factor =
        std::min(double(available.width) / designSize.width, double(available.height) / designSize.height);
    const RSize size = {static_cast<int32_t>(designSize.width * factor),
                        static_cast<int32_t>(designSize.height * factor)};
    const RPoint corner = center - RPoint{size.width / 2, size.height / 2};
    return RRect::FromCorner({std::max(corner.x, 0), std::max(corner.y, 0)}, size);
}

double RRotatorTexture::GetAngle(double position) const noexcept {
    return 2 * (std::numbers::pi - baseAngle) * std::clamp(position, 0.0, 1.0) + baseAngle;
}

// The coverage of a pixel depends on how far it lies within the ring and within the angle. The angle is
// symmetrical to its middle, so one comparison checks both ends.
void RRotatorTexture::DrawRing(RDrawer& drawer, const RRect& dial, double from, double to,
                               double opacity) const {
    const double radius = dial.Width() * 0.5 * ringRatio,
                 halfThickness = dial.Width() * 0.25 * ringThickness + 0.5;
    const double middle = (GetAngle(from) + GetAngle(to)) / 2, half = std::abs(GetAngle(to) - middle);
    if (ringColor.alpha == 0 || half * radius < 0.5) return;  // shorter than a pixel
    const double middleX = -std::sin(middle), middleY = std::cos(middle);
    const double endX = std::cos(half), endY = std::sin(half);
    RAlphaMask mask(dial.Size());
    mask.skipsUncovered = true;
    for (int32_t row = 0; row < mask.Height(); ++row)
        for (int32_t column = 0; column < mask.Width(); ++column) {
            const double x = column - (mask.Width() - 1) * 0.5, y = row - (mask.Height() - 1) * 0.5;
            const double square = x * x + y * y;
            if (square < (radius - halfThickness) * (radius - halfThickness)) continue;
            const double ringCoverage = halfThickness - std::abs(std::sqrt(square) - radius);
            const double along = x * middleX + y * middleY, across = std::abs(x * middleY - y * middleX);
            const double endCoverage = along * endY - across * endX + 0.5;
            *mask.At(column, row) = RNarrow<uint8_t>(255 * std::clamp(ringCoverage, 0.0, 1.0) *
                                                     std::clamp(endCoverage, 0.0, 1.0));
        }
    drawer.AlphaMask(dial, mask, {}, RMultiplyAlpha(ringColor, RNarrow<int32_t>(255 * opacity)),
                     RColorOp::Alphablend);
}

RRect RRotatorTexture::GetMarker(const RRect& dial, double position) const noexcept {
    const double angle = GetAngle(position);
    const auto getOffset = [&](int32_t dialLength, int32_t length, double direction) {
        const double radius = dialLength * 0.5 * selectorRatio;
        return RNarrow<int32_t>(RRoundHalfUp((dialLength - length) * 0.5 + radius * direction));
    };
    const RSize size = selector.GetSize();
    const RPoint corner = {getOffset(dial.Width(), size.width, -std::sin(angle)),
                           getOffset(dial.Height(), size.height, std::cos(angle))};
    return RRect::FromCorner(dial.Corner() + corner, size);
}

RScrollBarTexture::RScrollBarTexture(const RStylePackageReader& source, const RXMLItem& item)
    : image(ReadPart(source, item, "image")), thumb(ReadPart(source, item, "locator")) {
    (void)item.GetRequiredAttribute("arrowsize");
    RReadNumber(item, "arrowsize", arrowLength);
    arrowLength = source.GetScale().Uniform(arrowLength);
}

RBarTexture::RBarTexture(const RStylePackageReader& source, const RXMLItem& barItem)
    : image(ReadPart(source, barItem, "image")),
      item(ReadPart(source, barItem, "item")),
      selectedItem(ReadPart(source, barItem, "selecteditem")) {}

RItemTexture::RItemTexture(const RStylePackageReader& source, const RXMLItem& item)
    : selector(ReadPart(source, item, "selector")), selectedItem(ReadPart(source, item, "selecteditem")) {}

RSplitterTexture::RSplitterTexture(const RStylePackageReader& source, const RXMLItem& item)
    : vertical(ReadPart(source, item, "vimage")), horizontal(ReadPart(source, item, "himage")) {}

RTreeTexture::RTreeTexture(const RStylePackageReader& source, const RXMLItem& item) {
    RReadColor(item, "linecolor", line);
    RReadColor(item, "fillcolor", fill);
    RReadNumber(item, "parentcrossoffset", crossOffset);
    crossOffset = source.GetScale().Uniform(crossOffset);
}
