#include "gui/styles/RStateTexture.h"

#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "values/RRounding.h"

void RTextureImageLayout::Read(const RXMLItem& item) {
    RReadNumber(item, "minw", minimalArea.width);
    RReadNumber(item, "minh", minimalArea.height);
    RReadNumber(item, "hcorner", parts.corners.width);
    RReadNumber(item, "vcorner", parts.corners.height);
    RReadNumber(item, "fill", parts.center);
    RReadNumber(item, "hfill", parts.topAndBottom);
    RReadNumber(item, "vfill", parts.leftAndRight);
    for (size_t i = 0; i < tints.size(); ++i)
        RReadNumber(item, "changecolortomain" + RString::FromInteger(static_cast<int64_t>(i)), tints[i]);
    RReadNumber(item, "colorizewithsaturation", colorizesWithSaturation);
}

void RTextureImageSettings::Read(const RXMLItem& item) {
    layout.Read(item);
    RReadNumber(item, "width", size.width);
    RReadNumber(item, "height", size.height);
    RReadNumber(item, "minimalsizebycorners", usesCornersAsMinimalSize);
    RReadNumber(item, "cornersize", cornerRadius);
    RReadNumber(item, "op", op);
    RReadNumber(item, "alpha", alpha);
    RReadColor(item, "color", fill);
    RReadColor(item, "rectanglecolor", outline);
    RReadNumber(item, "rectangleborderx", inset.x);
    RReadNumber(item, "rectanglebordery", inset.y);
    gradient = 16;  // the gradient is not inherited
    RReadNumber(item, "Gradient", gradient);
}

namespace {

// Tints the picture with the main colours, one after another.
void Tint(RBitmap& bitmap, const RTextureImageLayout& layout, const std::array<RColor, 4>& mainColors) {
    for (size_t i = 0; i < mainColors.size(); ++i) {
        if (layout.tints[i] == 0) continue;
        const RColor tint = RMultiplyAlpha(mainColors[i], layout.tints[i]);
        if (layout.colorizesWithSaturation)
            bitmap.ColorizeWithSaturation(tint);
        else
            bitmap.Colorize(tint);
    }
}

void Adjust(RBitmap& bitmap, const RXMLItem& item) {
    double contrast = 1, brightness = 0, saturation = 0, saturationFactor = 1;
    RReadNumber(item, "changecontrast", contrast);
    RReadNumber(item, "changebrightness", brightness);
    RReadNumber(item, "changesaturation", saturation);
    RReadNumber(item, "multiplysaturation", saturationFactor);
    if (contrast != 1 || brightness != 0)
        bitmap.ChangeContrastBrightness(RNarrow<int32_t>(contrast * 255), RNarrow<int32_t>(brightness * 255));
    if (saturation != 0 || saturationFactor != 1)
        bitmap.ChangeSaturation(RNarrow<int32_t>(saturation), static_cast<float>(saturationFactor));
}

}  // namespace

RColor RTint(RColor color, const RTextureImageLayout& layout, const std::array<RColor, 4>& mainColors) {
    RBitmap pixel({1, 1});
    *pixel.At(0, 0) = color;
    Tint(pixel, layout, mainColors);
    RColor tinted = *pixel.At(0, 0);
    // Light colours have dark text on them, so they must not get dark. A blue is far darker than a grey of
    // the same value.
    constexpr uint8_t light = 160;
    while (color.Brightest() >= light && RIsDark(tinted))
        for (uint8_t RColor::*const channel : {&RColor::red, &RColor::green, &RColor::blue})
            tinted.*channel = static_cast<uint8_t>(tinted.*channel + (262 - tinted.*channel) / 8);
    tinted.alpha = color.alpha;
    return tinted;
}

// --- One state -------------------------------------------------------------------------------------------

RTextureImageSet::RTextureImageSet(const RStylePackageReader& source, const RXMLItem& item,
                                   RTextureImageSettings inherited, Proportions proportions)
    : isDefined(true), settings(inherited) {
    settings.Read(item);
    for (const auto& part : item.GetSubItems())
        if (part->GetName().EqualsNoCase("image"))
            variants.push_back(ReadVariant(source, *part, settings.layout, proportions));

    const RStyleScale& scale = source.GetScale();
    settings.size = variants.empty() ? scale.Size(settings.size) : variants.front().bitmap.Size();
    settings.inset = {scale.X(settings.inset.x), scale.Y(settings.inset.y)};
    settings.cornerRadius = scale.Uniform(settings.cornerRadius);
    outlineWidth = scale.Uniform(1);
    settings.fill = RTint(settings.fill, settings.layout, source.GetMainColors());
    settings.outline = RTint(settings.outline, settings.layout, source.GetMainColors());
}

RTextureImageVariant RTextureImageSet::ReadVariant(const RStylePackageReader& source, const RXMLItem& item,
                                                   RTextureImageLayout layout, Proportions proportions) {
    layout.Read(item);
    RBitmap bitmap = source.LoadStyleImage(item.GetRequiredAttribute("id"), proportions);
    Adjust(bitmap, item);
    Tint(bitmap, layout, source.GetMainColors());

    RSize& corners = layout.parts.corners;
    corners = source.GetScale().Size(corners);
    const RSize minimum = source.GetScale().Size(layout.minimalArea);
    layout.minimalArea = {std::max(minimum.width, 2 * corners.width + 1),
                          std::max(minimum.height, 2 * corners.height + 1)};
    return {layout, std::move(bitmap)};
}

RSize RTextureImageSet::GetRequiredSize() const noexcept {
    if (variants.empty()) return settings.size;
    if (!settings.usesCornersAsMinimalSize) return variants.back().bitmap.Size();
    RSize largest;
    for (const RTextureImageVariant& variant : variants)
        largest = largest.Union(variant.layout.minimalArea);
    return largest;
}

const RTextureImageVariant* RTextureImageSet::FindVariant(const RRect& area) const noexcept {
    const auto found = std::find_if(variants.begin(), variants.end(), [&](const auto& variant) {
        const RSize minimum = variant.layout.minimalArea;
        return minimum.width <= area.Width() && minimum.height <= area.Height();
    });
    return found == variants.end() ? nullptr : &*found;
}

void RTextureImageSet::Draw(RDrawer& drawer, const RRect& area, uint8_t opacity) const {
    if (const RTextureImageVariant* const image = FindVariant(area))
        RProcessBitmapLayout(drawer, area, image->bitmap, image->bitmap.Bounds(), image->layout.parts,
                             RMultiplyAlpha(settings.alpha, opacity), settings.op);
    DrawFill(drawer, area.Shrunk(settings.inset), opacity, settings.gradient);
}

void RTextureImageSet::DrawAligned(RDrawer& drawer, const RRect& area, uint8_t opacity) const {
    if (const RTextureImageVariant* const image = FindVariant(area))
        drawer.AlignedBitBlt(area, image->bitmap, image->bitmap.Bounds(), 0,
                             RMultiplyAlpha(settings.alpha, opacity), settings.op);
    DrawFill(drawer, area, opacity, 0);
}

void RTextureImageSet::DrawFill(RDrawer& drawer, const RRect& area, uint8_t opacity, int32_t gradient) const {
    if (area.IsEmpty()) return;
    const RColor fill = RMultiplyAlpha(settings.fill, opacity);
    const RColor outline = RMultiplyAlpha(settings.outline, opacity);
    const RColorOp op = settings.op;
    if (settings.cornerRadius > 0) {
        // The fill ends inside the outline: at the corners, a light fill would shine through a dark outline.
        const int32_t covered = outline.alpha != 0 ? 1 : 0;
        if (fill.alpha != 0)
            drawer.FillRoundRectangle(area.Shrunk({covered, covered}),
                                      std::max(settings.cornerRadius - covered, 1), fill, op);
        for (int32_t i = 0; i < outlineWidth && outline.alpha != 0; ++i)
            drawer.RoundRectangle(area.Shrunk({i, i}), std::max(settings.cornerRadius - i, 1), outline, op);
        return;
    }
    if (fill.alpha != 0 && gradient == 0) drawer.FillRectangle(area, fill, op);
    if (fill.alpha != 0 && gradient != 0) drawer.FillTwoTone(area, fill, gradient, op);
    for (int32_t i = 0; i < outlineWidth && outline.alpha != 0; ++i)
        drawer.Rectangle(area.Shrunk({i, i}), outline, op);
}

// --- All states ------------------------------------------------------------------------------------------

RStateTexture::RStateTexture(const RStylePackageReader& source, const RXMLItem& item,
                             Proportions proportions) {
    RTextureImageSettings settings;
    settings.Read(item);
    const auto readState = [&](State state, const RString& name, const RString& alphaName) {
        if (const RXMLItem* const stateItem = item.FindSubItem(name))
            states[state] = RTextureImageSet(source, *stateItem, settings, proportions);
        RReadNumber(item, alphaName, alphas[state]);
    };
    (void)item.GetRequiredSubItem("normal");
    readState(Normal, "normal", "normalalpha");
    readState(Focused, "focused", "Focusedalpha");
    readState(Highlighted, "hl", "HLalpha");
    readState(FocusedHighlighted, "focusedhl", "FocusedHLalpha");
    readState(Clicked, "clicked", "Clickedalpha");
    readState(ClickedHighlighted, "clickedhl", "ClickedHLalpha");
    readState(Disabled, "disabled", "Disabledalpha");

    RReadNumber(item, "borderx", border.x);
    RReadNumber(item, "bordery", border.y);
    RReadNumber(item, "contentoffsetx", contentOffset.x);
    RReadNumber(item, "contentoffsety", contentOffset.y);
    // With thicker borders, nested frames could make a window too large for the memory.
    constexpr int32_t maximalBorder = 64;
    border = {std::min(border.x, maximalBorder), std::min(border.y, maximalBorder)};
    const RStyleScale& scale = source.GetScale();
    border = {scale.X(border.x), scale.Y(border.y)};
    contentOffset = {scale.X(contentOffset.x), scale.Y(contentOffset.y)};
}

RStateTexture::State RStateTexture::GetState(uint8_t paintState) noexcept {
    if (!(paintState & RPaintState::Enabled)) return Disabled;
    const bool isHighlighted = paintState & RPaintState::Highlighted;
    if (paintState & RPaintState::Pressed) return isHighlighted ? ClickedHighlighted : Clicked;
    if (paintState & RPaintState::Focused) return isHighlighted ? FocusedHighlighted : Focused;
    return isHighlighted ? Highlighted : Normal;
}

// Returns the look for the strongest state that the control is in and that is defined.
const RTextureImageSet& RStateTexture::Choose(uint8_t paintState) const noexcept {
    if (!(paintState & RPaintState::Enabled))
        return states[Disabled].IsDefined() ? states[Disabled] : GetNormal();
    const auto hasAll = [paintState](int bits) { return (paintState & bits) == bits; };
    constexpr int pressed = RPaintState::Pressed, focused = RPaintState::Focused,
                  highlighted = RPaintState::Highlighted;
    constexpr std::pair<int, State> order[] = {
        {pressed | highlighted, ClickedHighlighted},
        {pressed, Clicked},
        {focused | highlighted, FocusedHighlighted},
        {focused, Focused},
        {highlighted, Highlighted},
    };
    for (const auto& [bits, state] : order)
        if (hasAll(bits) && states[state].IsDefined()) return states[state];
    return GetNormal();
}

void RStateTexture::Draw(RDrawer& drawer, const RRect& area, uint8_t paintState) const {
    Choose(paintState).Draw(drawer, area, alphas[GetState(paintState)]);
}

void RStateTexture::DrawAligned(RDrawer& drawer, const RRect& area, uint8_t paintState) const {
    Choose(paintState).DrawAligned(drawer, area, alphas[GetState(paintState)]);
}

void RStateTexture::DrawBand(RDrawer& drawer, const RRect& band, uint8_t paintState) const {
    const RDrawerClipSaver clip(drawer, band);
    const RTextureImageSet& chosen = Choose(paintState);
    const int32_t height = chosen.GetSize().height;
    chosen.Draw(drawer, {band.left, band.top, band.right, band.top + height - 1},
                alphas[GetState(paintState)]);
}
