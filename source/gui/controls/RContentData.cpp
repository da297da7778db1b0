#include "gui/controls/RContentData.h"

#include <algorithm>

#include "gui/controls/layouts/RAxis.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawer.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "gui/raster/fonts/RFont.h"

const RContentData RContentDataRef::emptyContent;

RContentData& RContentDataRef::Change() {
    if (!data || data.use_count() > 1) data = std::make_shared<RContentData>(**this);
    return *data;
}

namespace {

template <class... Visitors>
struct Overloaded : Visitors... {
    using Visitors::operator()...;
};
template <class... Visitors>
Overloaded(Visitors...) -> Overloaded<Visitors...>;

}  // namespace

const RBitmap* RFindBitmap(const RContentImage& image, const RDrawer& drawer) {
    return std::visit(Overloaded{[&](RStdIcon icon) { return &drawer.GetIcon(icon); },
                                 [&](RStdBitmap bitmap) { return &drawer.GetBitmap(bitmap); },
                                 [](const std::shared_ptr<const RBitmap>& bitmap) { return bitmap.get(); },
                                 [](const auto&) -> const RBitmap* { return nullptr; }},
                      image);
}

namespace {

// Returns the shape of the picture in one colour.
RBitmap Dye(const RBitmap& picture, RColor color) {
    RBitmap dyed(picture.Size());
    const size_t count = size_t(picture.Width()) * size_t(picture.Height());
    std::transform(picture.At(0, 0), picture.At(0, 0) + count, dyed.At(0, 0),
                   [&](RColor pixel) { return RMultiplyAlpha(color, pixel.alpha); });
    return dyed;
}

const RAlphaMask* FindMask(const RContentImage& image) {
    const auto* const mask = std::get_if<std::shared_ptr<const RAlphaMask>>(&image);
    return mask ? mask->get() : nullptr;
}

// The measures of a content in the style of a drawer.
struct Measures {
    Measures(const RContentData& content, RDrawer& drawer)
        : font(drawer.GetFont(content.font)),
          border(content.border ? RPoint{drawer.ScaleX(content.border->x), drawer.ScaleY(content.border->y)}
                                : RPoint{drawer.GetStdSpace(RStdSpace::XBorderInRContent),
                                         drawer.GetStdSpace(RStdSpace::YBorderInRContent)}),
          isBeside(content.imagePosition == RContentData::RightOfText ||
                   content.imagePosition == RContentData::LeftOfText),
          axis(isBeside ? RAxis::Horizontal : RAxis::Vertical) {
        if (const RAlphaMask* const mask = FindMask(content.image)) image = mask->Size();
        if (const RBitmap* const bitmap = RFindBitmap(content.image, drawer)) image = bitmap->Size();
        const bool hasBoth = content.text && !content.text->IsEmpty() && !image.IsEmpty();
        const RStdSpace minimalSpace = isBeside ? RStdSpace::XSpaceInRContent : RStdSpace::YSpaceInRContent;
        if (!hasBoth) return;
        const int32_t space = content.imageSpace;
        gap = std::max(isBeside ? drawer.ScaleX(space) : drawer.ScaleY(space),
                       drawer.GetStdSpace(minimalSpace));
    }

    // Returns the size of image, gap and text together.
    RSize Join(RSize text) const {
        const RAxis crossAxis = RCrossAxis(axis);
        return RMakeSize(axis, RAlong(axis, image) + gap + RAlong(axis, text),
                         std::max(RAlong(crossAxis, image), RAlong(crossAxis, text)));
    }
    RSize AddBorder(RSize size) const { return {size.width + 2 * border.x, size.height + 2 * border.y}; }
    // What remains for the text.
    int32_t GetTextWidth(int32_t width) const {
        return width - 2 * border.x - (isBeside ? image.width + gap : 0);
    }
    int32_t GetTextHeight(int32_t height) const {
        return height - 2 * border.y - (isBeside ? 0 : image.height + gap);
    }

    RFont& font;
    RPoint border;
    bool isBeside;  // the image is beside the text, not above or below it
    RAxis axis;     // along which image and text are arranged
    RSize image;
    int32_t gap = 0;
};

}  // namespace

bool RContentData::IsEmpty() const {
    return !object && std::holds_alternative<std::monostate>(image) && (!text || text->IsEmpty());
}

bool RContentData::CanWrap() const {
    if (object) return object->CanWrap();
    return text && !(textFlags & RTextFlags::SingleLine);
}

RSize RContentData::ComputeSize(RDrawer& drawer) const {
    const Measures measures(*this, drawer);
    if (object) return measures.AddBorder(object->GetSize(*this, drawer));
    RSize size;
    if (text)
        size = text->IsEmpty() ? RSize{0, measures.font.GetLineHeight()}
                               : RTextLayout::Extent(measures.font, *text);
    size = measures.Join(size);
    return {size.width > 0 ? size.width + 2 * measures.border.x : 0, size.height + 2 * measures.border.y};
}

int32_t RContentData::ComputeMinimalWidth(RDrawer& drawer) const {
    if (CanShorten()) {
        RContentData shortened = *this;
        constexpr int32_t minimalLength = 3;  // enough to tell most names apart
        shortened.text = text.value_or(RString()).SubString(0, minimalLength) + RString::FromChar(u'\u2026');
        return std::min(shortened.ComputeSize(drawer).width, ComputeSize(drawer).width);
    }
    if (!CanWrap()) return ComputeSize(drawer).width;
    const Measures measures(*this, drawer);
    const int32_t width = object
                              ? object->GetMinimalWidth(*this, drawer)
                              : measures.Join({RTextLayout::LongestWordWidth(measures.font, *text), 0}).width;
    return width + 2 * measures.border.x;
}

int32_t RContentData::ComputeWidthForHeight(RDrawer& drawer, int32_t height) const {
    if (!CanWrap()) return ComputeSize(drawer).width;
    const Measures measures(*this, drawer);
    const int32_t textHeight = measures.GetTextHeight(height);
    const int32_t width =
        object ? object->GetWidthForHeight(*this, drawer, textHeight)
               : measures.Join({RTextLayout::WidthForHeight(measures.font, *text, textHeight), 0}).width;
    return width + 2 * measures.border.x;
}

RSize RContentData::ComputeSizeForWidth(RDrawer& drawer, int32_t width) const {
    if (!CanWrap()) return ComputeSize(drawer);
    const Measures measures(*this, drawer);
    const int32_t textWidth = measures.GetTextWidth(width);
    if (object) return measures.AddBorder(object->GetSizeForWidth(*this, drawer, textWidth));
    const RTextLayout layout(measures.font, *text, {0, 0, textWidth - 1, INT32_MAX - 1}, textFlags);
    return measures.AddBorder(measures.Join(layout.GetSize()));
}

// --- Drawing ---------------------------------------------------------------------------------------------

namespace {

// Returns the part of an area that is covered by a content of this size.
RRect Align(const RRect& area, RSize size, RAlignment alignment) {
    const int flags = static_cast<int>(alignment);
    RRect box = area;
    for (const RAxis axis : {RAxis::Horizontal, RAxis::Vertical}) {
        const int placement = axis == RAxis::Horizontal ? flags & 3 : flags >> 2;
        if (placement & 1) continue;
        const int32_t available = RAlong(axis, area.Size());
        const int32_t extent = std::min(RAlong(axis, size), available);
        RBegin(axis, box) += placement & 2 ? available - extent : (available - extent) / 2;
        REnd(axis, box) = RBegin(axis, box) + extent - 1;
    }
    return box;
}

void DrawImage(const RContentData& content, RDrawer& drawer, const RRect& area) {
    const uint8_t alpha = RMultiplyAlpha(drawer.GetStateAlpha(), content.imageAlpha);
    if (const RAlphaMask* const mask = FindMask(content.image)) {
        const RColor color = RMultiplyAlpha(drawer.GetColor(content.maskColor), alpha);
        const RBitmap colored = mask->ToBitmap(color);
        drawer.AlignedBitBlt(area, colored, colored.Bounds(), content.imageFlags, 255, RColorOp::Alphablend);
    } else if (const RBitmap* const bitmap = RFindBitmap(content.image, drawer);
               bitmap && content.isImageMask) {
        const RBitmap dyed = Dye(*bitmap, drawer.GetColor(content.maskColor));
        drawer.AlignedBitBlt(area, dyed, dyed.Bounds(), content.imageFlags, alpha, RColorOp::Alphablend);
    } else if (bitmap) {
        drawer.AlignedBitBlt(area, *bitmap, bitmap->Bounds(), content.imageFlags, alpha,
                             RColorOp::Alphablend);
    }
}

}  // namespace

void RContentData::Draw(RDrawer& drawer, const RRect& area) const {
    const RDrawerClipSaver clip(drawer, area);
    const Measures measures(*this, drawer);
    RRect box = area;
    if (alignment != RAlignment::LeftTop) {
        const int32_t height = std::min(ComputeSizeForWidth(drawer, area.Width()).height, area.Height());
        box = Align(area, {ComputeWidthForHeight(drawer, height), height}, alignment);
    }
    box = box.Shrunk(measures.border);
    if (object) return object->Draw(*this, drawer, box);

    RRect imageArea = box;
    if (text && !text->IsEmpty()) {
        // The image takes its side of the box, and the text gets the rest.
        const int32_t imageLength = RAlong(measures.axis, measures.image);
        if (imagePosition == LeftOfText || imagePosition == AboveText) {
            REnd(measures.axis, imageArea) = RBegin(measures.axis, box) + imageLength - 1;
            RBegin(measures.axis, box) += imageLength + measures.gap;
        } else {
            RBegin(measures.axis, imageArea) = REnd(measures.axis, box) - imageLength + 1;
            REnd(measures.axis, box) -= imageLength + measures.gap;
        }
        const RColor color = RMultiplyAlpha(ownTextColor.value_or(drawer.GetColor(textColor)), textAlpha);
        drawer.AlignedTextOut(measures.font, box, *text, textFlags, color, RColorOp::Alphablend);
    }
    DrawImage(*this, drawer, imageArea);
}
