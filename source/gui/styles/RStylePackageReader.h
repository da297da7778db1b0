#pragma once

#include <algorithm>
#include <array>

#include "gui/raster/RBitmap.h"
#include "streams/resources/RResourceTable.h"
#include "values/REnumNames.h"

// An array with one element for each value of an enumeration.
template <RNamedEnum E, class T>
struct REnumArray : std::array<T, size_t{REnumCount<E>}> {
    using Base = std::array<T, size_t{REnumCount<E>}>;
    T& operator[](E index) noexcept { return Base::operator[](static_cast<size_t>(index)); }
    const T& operator[](E index) const noexcept { return Base::operator[](static_cast<size_t>(index)); }
};

// How much larger than designed the user wants the editor to be, from 0.25 to 4. Scaled lengths are whole
// pixels, and only 0 becomes 0.
struct RStyleScale {
    double x = 1;
    double y = 1;
    double Uniform() const noexcept { return std::min(x, y); }  // for everything that keeps its proportions

    static RStyleScale From(const RXMLItem& definition);
    static int32_t Apply(double factor, int32_t pixels) noexcept;

    int32_t X(int32_t pixels) const noexcept { return Apply(x, pixels); }
    int32_t Y(int32_t pixels) const noexcept { return Apply(y, pixels); }
    int32_t Uniform(int32_t pixels) const noexcept { return Apply(Uniform(), pixels); }
    RSize Size(RSize size) const noexcept { return {X(size.width), Y(size.height)}; }
};

// A picture from a package. It may be stored larger than it is usually shown, so that it can be enlarged.
class RStoredPicture {
public:
    explicit RStoredPicture(RResourceTable::Entry& entry);  // throws if the picture is damaged

    RSize GetStoredSize() const noexcept { return picture.Size(); }
    RSize GetSize(const RStyleScale& pictureScale) const noexcept;
    RBitmap Fit(const RStyleScale& pictureScale) &&;  // throws if the result would be larger than any screen

private:
    RBitmap picture;
    double drawnScale = 1;
};

// Gives access to a style's package while the style is built from it. The package's table is the definition:
// elements and attributes that describe the look of everything. The other resources are pictures and fonts,
// which the definition refers to by name.
class RStylePackageReader {
public:
    explicit RStylePackageReader(RResourceTable& stylePackage);

    const RXMLItem& GetDefinition() const noexcept { return package.GetTable(); }
    const std::array<RColor, 4>& GetMainColors() const noexcept { return mainColors; }
    const RStyleScale& GetScale() const noexcept { return scale; }

    // Returns a picture in the size that the user wants. Its proportions are `Fixed` for a dial, which has to
    // stay round, and `Free` for a frame, which follows both scale factors. If the package lacks the picture,
    // returns one transparent pixel. Throws if the picture is damaged or too large for any screen.
    enum class Proportions { Fixed, Free };
    RBitmap LoadStyleImage(const RString& name, Proportions proportions) const;

    RResourceTable::Entry& FindResource(const RString& name) const { return package.FindResource(name); }

private:
    RResourceTable& package;
    std::array<RColor, 4> mainColors;
    RStyleScale scale;
    // A limit for all pictures together, because small files can unpack to large pictures, and a definition
    // can use each of them many times.
    mutable int64_t pixelsLeft = 50'000'000;
};

// Read an attribute of the definition. If it is missing, the variable keeps its value.
void RReadNumber(const RXMLItem& item, const RString& attribute, int32_t& number);
void RReadNumber(const RXMLItem& item, const RString& attribute, uint8_t& number);  // its lowest 8 bits
void RReadNumber(const RXMLItem& item, const RString& attribute, double& number);
void RReadNumber(const RXMLItem& item, const RString& attribute, bool& flag);
void RReadColor(const RXMLItem& item, const RString& attribute, RColor& color);
template <RNamedEnum E>
void RReadNumber(const RXMLItem& item, const RString& attribute, E& choice) {
    const RString* const text = item.FindAttribute(attribute);
    if (text && !text->IsEmpty()) choice = RParseEnum<E>(*text);
}
