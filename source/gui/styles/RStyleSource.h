#pragma once

#include <algorithm>
#include <array>

#include "gui/raster/RBitmap.h"
#include "streams/resources/RResourceTable.h"
#include "values/REnumNames.h"

// One entry for each value of an enumeration.
template <RNamedEnum E, class T>
struct RStyleTable : std::array<T, size_t{REnumCount<E>}> {
    using Base = std::array<T, size_t{REnumCount<E>}>;
    T& operator[](E index) noexcept { return Base::operator[](static_cast<size_t>(index)); }
    const T& operator[](E index) const noexcept { return Base::operator[](static_cast<size_t>(index)); }
};

// How much larger than designed the user wants the editor, from 0.25 to 4. Lengths are whole pixels, and none
// vanishes.
struct RStyleScale {
    double x = 1;
    double y = 1;
    double Both() const noexcept { return std::min(x, y); }  // for what keeps its proportions

    static RStyleScale Of(const RXMLItem& definition);
    static int32_t Apply(double factor, int32_t pixels) noexcept;

    int32_t X(int32_t pixels) const noexcept { return Apply(x, pixels); }
    int32_t Y(int32_t pixels) const noexcept { return Apply(y, pixels); }
    int32_t Both(int32_t pixels) const noexcept { return Apply(Both(), pixels); }
    RSize Size(RSize size) const noexcept { return {X(size.width), Y(size.height)}; }
};

// A picture from a package, where it may be larger than it is shown, so that it can grow.
class RStoredPicture {
public:
    explicit RStoredPicture(RResourceTable::Entry& entry);  // throws when it is damaged

    RSize GetStoredSize() const noexcept { return picture.Size(); }
    RSize GetSize(const RStyleScale& shown) const noexcept;
    RBitmap Fit(const RStyleScale& shown) &&;  // throws for what no screen could show

private:
    RBitmap picture;
    double drawnScale = 1;
};

// A style's package while the style is made of it. Its table is the definition: elements and attributes that
// say how everything looks. The rest are pictures and fonts, which the definition names.
class RStyleSource {
public:
    explicit RStyleSource(RResourceTable& stylePackage);

    const RXMLItem& GetDefinition() const noexcept { return package.GetTable(); }
    const std::array<RColor, 4>& GetMainColors() const noexcept { return mainColors; }
    const RStyleScale& GetScale() const noexcept { return scale; }

    // In the size that the user wants. A dial has to stay round, while a frame follows both factors. A
    // picture that the package lacks is one transparent pixel. A damaged one throws, and so do pictures that
    // no screen could show.
    enum class Proportions { Kept, Free };
    RBitmap LoadStyleImage(const RString& name, Proportions proportions) const;

    RResourceTable::Entry& FindResource(const RString& name) const { return package.FindResource(name); }

private:
    RResourceTable& package;
    std::array<RColor, 4> mainColors;
    RStyleScale scale;
    // Small files can unpack to large pictures, and a definition can name each of them often.
    mutable int64_t pixelsLeft = 50'000'000;
};

// The definition's numbers. An attribute that is not there changes nothing.
void RReadNumber(const RXMLItem& item, const RString& attribute, int32_t& number);
void RReadNumber(const RXMLItem& item, const RString& attribute, uint8_t& number);  // its lowest 8 bits
void RReadNumber(const RXMLItem& item, const RString& attribute, double& number);
void RReadNumber(const RXMLItem& item, const RString& attribute, bool& isSet);
void RReadColor(const RXMLItem& item, const RString& attribute, RColor& color);
template <RNamedEnum E>
void RReadNumber(const RXMLItem& item, const RString& attribute, E& choice) {
    const RString* const text = item.FindAttribute(attribute);
    if (text && !text->IsEmpty()) choice = RParseEnum<E>(*text);
}
