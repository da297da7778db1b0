#include "gui/styles/RStylePackageReader.h"

#include <cmath>

#include "foundation/RThrow.h"
#include "values/RRounding.h"

// --- Scale -----------------------------------------------------------------------------------------------

RStyleScale RStyleScale::From(const RXMLItem& definition) {
    const auto read = [&](const RString& attribute) {
        double factor = 1;
        RReadNumber(definition, attribute, factor);
        return std::isfinite(factor) && factor > 0 ? std::clamp(factor, 0.25, 4.0) : 1.0;
    };
    return {read("ResizeX"), read("ResizeY")};
}

int32_t RStyleScale::Apply(double factor, int32_t pixels) noexcept {
    if (pixels == 0 || factor == 1) return pixels;
    const auto scaled = RNarrow<int32_t>(RRoundHalfUp(pixels * factor));
    return scaled != 0 ? scaled : pixels > 0 ? 1 : -1;
}

// --- Pictures --------------------------------------------------------------------------------------------

namespace {

// Scales a picture down: each pixel becomes the average of the source area below it, weighted by alpha,
// because transparent pixels have no colour to contribute.
RBitmap Shrink(const RBitmap& source, RSize size) {
    struct Sum {
        double blue = 0, green = 0, red = 0, alpha = 0;
    };
    // The source pixels that one target pixel covers. The first and the last one may be covered partly.
    struct Range {
        Range(int32_t index, int32_t length, int32_t sourceLength) noexcept
            : begin(double(index) * sourceLength / length),
              end(double(index + 1) * sourceLength / length),
              first(static_cast<int32_t>(begin)),
              last(std::min(static_cast<int32_t>(std::ceil(end - 1e-9)), sourceLength) - 1) {}
        double Weight(int32_t pixel) const noexcept {
            return std::min(end, pixel + 1.0) - std::max(begin, double(pixel));
        }
        double begin, end;
        int32_t first, last;
    };

    RBitmap target(size);
    for (int32_t y = 0; y < size.height; ++y) {
        const Range rows(y, size.height, source.Height());
        for (int32_t x = 0; x < size.width; ++x) {
            const Range columns(x, size.width, source.Width());
            Sum sum;
            for (int32_t row = rows.first; row <= rows.last; ++row) {
                for (int32_t column = columns.first; column <= columns.last; ++column) {
                    const RColor pixel = *source.At(column, row);
                    const double weight = rows.Weight(row) * columns.Weight(column) * pixel.alpha;
                    sum.blue += weight * pixel.blue;
                    sum.green += weight * pixel.green;
                    sum.red += weight * pixel.red;
                    sum.alpha += weight;
                }
            }
            if (sum.alpha <= 0) continue;
            const auto channel = [](double value) { return RNarrow<uint8_t>(value + 0.5); };
            const double area = (rows.end - rows.begin) * (columns.end - columns.begin);
            *target.At(x, y) = {channel(sum.blue / sum.alpha), channel(sum.green / sum.alpha),
                                channel(sum.red / sum.alpha), channel(sum.alpha / area)};
        }
    }
    return target;
}

}  // namespace

RStoredPicture::RStoredPicture(RResourceTable::Entry& entry) {
    picture.LoadTGA(entry.GetStream());
    RReadNumber(entry.GetItem(), "scale", drawnScale);
    drawnScale = drawnScale > 0 ? std::clamp(drawnScale, 0.25, 16.0) : 1;
}

RSize RStoredPicture::GetSize(const RStyleScale& pictureScale) const noexcept {
    return {RStyleScale::Apply(pictureScale.x / drawnScale, picture.Width()),
            RStyleScale::Apply(pictureScale.y / drawnScale, picture.Height())};
}

RBitmap RStoredPicture::Fit(const RStyleScale& pictureScale) && {
    constexpr int32_t longestSide = 4096;
    const RSize size = GetSize(pictureScale);
    if (std::max(size.width, size.height) > longestSide) RThrowInvalidContents("The pictures are too large.");
    if (size == picture.Size()) return std::move(picture);
    if (size.width <= picture.Width() && size.height <= picture.Height()) return Shrink(picture, size);
    picture.Resample(size);
    return std::move(picture);
}

RStylePackageReader::RStylePackageReader(RResourceTable& stylePackage)
    : package(stylePackage), scale(RStyleScale::From(stylePackage.GetTable())) {
    mainColors.fill({255, 255, 255, 255});
    for (size_t i = 0; i < mainColors.size(); ++i)
        RReadColor(GetDefinition(), "maincolor" + RString::FromInteger(static_cast<int64_t>(i)),
                   mainColors[i]);
}

RBitmap RStylePackageReader::LoadStyleImage(const RString& name, Proportions proportions) const {
    RResourceTable::Entry* const entry = package.FindOptionalResource(name);
    if (!entry) return RBitmap({1, 1});
    RStoredPicture picture(*entry);
    const RStyleScale pictureScale =
        proportions == Proportions::Fixed ? RStyleScale{scale.Uniform(), scale.Uniform()} : scale;
    const auto count = [](RSize pixels) { return int64_t{pixels.width} * pixels.height; };
    pixelsLeft -= count(picture.GetStoredSize()) + count(picture.GetSize(pictureScale));
    if (pixelsLeft < 0) RThrowInvalidContents("The pictures are too large.");
    return std::move(picture).Fit(pictureScale);
}

// --- Numbers ---------------------------------------------------------------------------------------------

void RReadNumber(const RXMLItem& item, const RString& attribute, int32_t& number) {
    constexpr int64_t maximum = 4096;  // in pixels, as wide as a screen
    if (const RString* const text = item.FindAttribute(attribute))
        number = static_cast<int32_t>(std::clamp(text->ToInteger(), -maximum, maximum));
}
void RReadNumber(const RXMLItem& item, const RString& attribute, uint8_t& number) {
    if (const RString* const text = item.FindAttribute(attribute))
        number = static_cast<uint8_t>(text->ToInteger());
}
void RReadNumber(const RXMLItem& item, const RString& attribute, double& number) {
    if (const RString* const text = item.FindAttribute(attribute)) number = text->ToDouble();
}
void RReadNumber(const RXMLItem& item, const RString& attribute, bool& flag) {
    if (const RString* const text = item.FindAttribute(attribute)) flag = text->ToInteger() != 0;
}
void RReadColor(const RXMLItem& item, const RString& attribute, RColor& color) {
    const RString* const text = item.FindAttribute(attribute);
    if (text && !text->IsEmpty()) color = RColor::FromHexText(*text);
}
