#include "gui/styles/RStyleBasics.h"

#include <algorithm>

#include "foundation/RException.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/styles/RStateTexture.h"

namespace {

template <RNamedEnum E, class F>
void ForEach(F&& use) {
    for (int32_t i = 0; i < REnumCount<E>; ++i)
        use(static_cast<E>(i));
}

// --- Pictures --------------------------------------------------------------------------------------------

void Invert(RBitmap& picture) noexcept {
    for (int32_t y = 0; y < picture.Height(); ++y)
        std::transform(picture.At(0, y), picture.At(0, y) + picture.Width(), picture.At(0, y),
                       RInvertChannels);
}

template <RNamedEnum E>
void ReadPictures(const RStylePackageReader& source, const RString& prefix, const RString& invertAttribute,
                  REnumArray<E, RBitmap>& pictures) {
    bool isInverted = false;
    RReadNumber(source.GetDefinition(), invertAttribute, isInverted);
    ForEach<E>([&](E index) {
        pictures[index] =
            source.LoadStyleImage(prefix + RGetEnumName(index), RStylePackageReader::Proportions::Fixed);
        if (isInverted) Invert(pictures[index]);
    });
}

void ReadCursor(const RStylePackageReader& source, RStdCursor index, RCursor& cursor) {
    RResourceTable::Entry& entry = source.FindResource("cursor" + RGetEnumName(index));
    RReadNumber(entry.GetItem(), "hotx", cursor.hotSpot.x);
    RReadNumber(entry.GetItem(), "hoty", cursor.hotSpot.y);
    RReadNumber(entry.GetItem(), "minalpha", cursor.minimalAlpha);
    cursor.image.LoadTGA(entry.GetStream());
}

// --- Fonts -----------------------------------------------------------------------------------------------

struct FontStyle {
    double height = 12;
    double width = 0;  // 0 is the width as designed
    bool isBold = false;
    bool isItalic = false;

    void ReadSize(const RXMLItem& item) {
        RReadNumber(item, "height", height);
        RReadNumber(item, "width", width);
    }
    void ReadFace(const RXMLItem& item) {
        RReadNumber(item, "bold", isBold);
        RReadNumber(item, "italic", isItalic);
    }
};

// Opens the first font that the definition lists and the system has. Returns false if there is none.
bool OpenSystemFont(const RXMLItem& item, FontStyle& style, RFont& font) {
    for (const auto& face : item.GetSubItems()) {
        const RString name = face->GetAttribute("name");
        if (!face->GetName().EqualsNoCase("face") || name.IsEmpty()) continue;
        FontStyle faceStyle;
        faceStyle.ReadFace(*face);
        try {
            font.OpenByName(name, faceStyle.isBold, faceStyle.isItalic, true);
        } catch (const RException&) {
            continue;
        }
        style.ReadSize(*face);
        return true;
    }
    return false;
}

// If the face isn't available in this size, tries smaller ones.
void SetSize(RFont& font, double height, double width) {
    constexpr double maximum = 500;
    height = std::clamp(height, -maximum, maximum);
    width = std::clamp(width, -maximum, maximum);
    while (true) {
        try {
            return font.SetSize(height, width);
        } catch (const RException&) {
            height *= 0.9;
            width *= 0.9;
            if (!(height >= 1)) throw;
        }
    }
}

void ReadFont(const RStylePackageReader& source, RStdFont index, RFont& font) {
    const RXMLItem& fonts = *source.GetDefinition().GetRequiredSubItem("fonts");
    const RXMLItem* item = fonts.FindSubItem(RGetEnumName(index));
    double factor = 1;
    if (!item && index == RStdFont::Large4) {
        item = fonts.GetRequiredSubItem(RGetEnumName(RStdFont::Large3));
        factor = 3;
    }
    if (!item) item = fonts.GetRequiredSubItem(RGetEnumName(index));

    FontStyle style;
    style.ReadSize(*item);
    style.ReadFace(*item);
    if (!OpenSystemFont(*item, style, font)) {
        font.OpenFromMemory(
            source.FindResource(item->GetRequiredAttribute("id")).GetMemoryStream().GetBuffer());
        font.SetSyntheticStyle(style.isBold, style.isItalic);
    }
    // A font with an explicit width is meant for narrow places, so it keeps its proportions.
    factor *= style.width > 0 ? source.GetScale().Uniform() : source.GetScale().y;
    SetSize(font, style.height * factor, style.width * factor);
    int32_t spacing = 0;
    RReadNumber(*item, "spacebetweenchars", spacing);
    font.SetCharacterSpacing(spacing);
}

// --- Measures --------------------------------------------------------------------------------------------

enum class Along { Nothing, X, Y, Both };

Along GetAxis(RStdSpace space) noexcept {
    switch (space) {
        using enum RStdSpace;
        case AlphaEnabled:
        case AlphaDisabled:
            return Along::Nothing;
        case DefLayoutSpace:
        case ScrollerLayoutSpace:
        case ListBoxItemCheckBoxSize:
        case TreeItemCheckBoxSize:
        case CheckBoxIconSize:
            return Along::Both;
        case YSpaceInRContent:
        case YBorderInRContent:
        case DefaultListBoxItemHeight:
        case DefaultTreeItemHeight:
        case MaxStdIconSizeY:
        case MaxStdBitmapSizeY:
        case HSplitterSize:
        case WindowBorderSizeY:
            return Along::Y;
        default:
            return Along::X;
    }
}

int32_t ReadSpace(const RStylePackageReader& source, RStdSpace index) {
    int32_t length = 0;
    RReadNumber(source.GetDefinition(), RGetEnumName(index), length);
    switch (GetAxis(index)) {
        case Along::X:
            return source.GetScale().X(length);
        case Along::Y:
            return source.GetScale().Y(length);
        case Along::Both:
            return source.GetScale().Uniform(length);
        case Along::Nothing:
            break;
    }
    return length;
}

// Reads the size for one kind of control, or the general one if `kind` is empty. The default is `size`.
RSize ReadSize(const RXMLItem& sizes, const RString& kind, RSize size) {
    RReadNumber(sizes, kind + "x", size.width);
    RReadNumber(sizes, kind + "y", size.height);
    return size;
}

}  // namespace

double RStyleBasics::StateAlphas::Get(uint8_t paintState) const noexcept {
    double alpha = paintState & RPaintState::Enabled ? 1 : disabled;
    if (paintState & RPaintState::Focused) alpha *= focused;
    if (paintState & RPaintState::Highlighted) alpha *= highlighted;
    if (paintState & RPaintState::Pressed) alpha *= clicked;
    return alpha;
}

void RStyleBasics::RaiseSizes(RControlType type, RSize size) {
    defaultSizes[type] = defaultSizes[type].Union(size);
    minimalSizes[type] = minimalSizes[type].Union(size);
}

RStyleBasics::RStyleBasics(const RStylePackageReader& source) : scale(source.GetScale()) {
    const RXMLItem& definition = source.GetDefinition();
    const RXMLItem& defaults = *definition.GetRequiredSubItem("defaultcontrolsizes");
    const RXMLItem& minima = *definition.GetRequiredSubItem("minimalcontrolsizes");
    const RSize general = ReadSize(defaults, {}, {12, 12});
    const RSize generalMinimum = ReadSize(minima, {}, {12, 12});
    ForEach<RControlType>([&](RControlType type) {
        if (type < RControlType::Panel) return;
        const RSize minimum = ReadSize(minima, RGetEnumName(type), general);
        minimalSizes[type] = scale.Size(minimum);
        defaultSizes[type] =
            scale.Size(ReadSize(defaults, RGetEnumName(type), minimum.Union(generalMinimum)));
    });

    ForEach<RStdSpace>([&](RStdSpace index) { spaces[index] = ReadSpace(source, index); });
    RaiseSizes(RControlType::CheckBox, {spaces[RStdSpace::CheckBoxIconSize], 0});

    ReadPictures(source, "icon", "inverticons", icons);
    ReadPictures(source, "bitmap", "invertbitmaps", bitmaps);
    ForEach<RStdFont>([&](RStdFont index) { ReadFont(source, index, fonts[index]); });
    ForEach<RStdCursor>([&](RStdCursor index) { ReadCursor(source, index, cursors[index]); });

    const RXMLItem none;
    const RXMLItem* const colorItem = definition.FindSubItem("colors");
    const RXMLItem& colorTexts = colorItem ? *colorItem : none;
    ForEach<RStdColor>([&](RStdColor index) {
        colors[index] = RColor::FromHexText(colorTexts.GetRequiredAttribute(RGetEnumName(index)));
    });
    // The highlight of edited items has the colour of titles, which the user chooses.
    RTextureImageLayout titleLayout;
    titleLayout.tints[1] = 255;
    colors[RStdColor::Highlight] = RTint(colors[RStdColor::Highlight], titleLayout, source.GetMainColors());
    RReadNumber(colorTexts, "disabledalpha", stateAlphas.disabled);
    RReadNumber(colorTexts, "focusedalpha", stateAlphas.focused);
    RReadNumber(colorTexts, "highlightedalpha", stateAlphas.highlighted);
    RReadNumber(colorTexts, "clickedalpha", stateAlphas.clicked);

    const RXMLItem* const rendering = definition.FindSubItem("contentrendering");
    if (!rendering) return;
    ForEach<RControlType>([&](RControlType type) {
        const RXMLItem* const item = rendering->FindSubItem(RGetEnumName(type));
        if (!item) return;
        RReadNumber(*item, "invert", contentRendering[type].invert);
        RReadNumber(*item, "textshadowalpha", contentRendering[type].textShadowAlpha);
    });
}
