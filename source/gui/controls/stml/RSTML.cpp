#include "gui/controls/stml/RSTML.h"

#include "gui/controls/stml/RSTMLParser.h"
#include "gui/raster/RColorFunctions.h"
#include "streams/xml/RXMLEntityTable.h"

RSTML::RSTML(const RString& markup, bool isSingleLine) {
    RSTMLParser(root, isSingleLine).ParseText(markup);
}

RString RSTML::Escape(const RString& text) {
    std::u16string escaped;
    RXMLEntityTable::AppendEncoded(escaped, text);
    return RString::FromWideText(escaped);
}

RSTMLContext RSTML::MakeContext(const RContentData& content, RDrawer& drawer) const {
    const RColor color = content.ownTextColor.value_or(drawer.GetColor(content.textColor));
    return {images, drawer, content.font.value_or(RStdFont::Normal),
            RMultiplyAlpha(color, content.textAlpha)};
}

void RSTML::Draw(const RContentData& content, RDrawer& drawer, const RRect& area) const {
    root.Draw(MakeContext(content, drawer), area, false);
}

// Returns the size at which all paragraphs have one line.
RSize RSTML::GetSize(const RContentData& content, RDrawer& drawer) const {
    const RSTMLContext context = MakeContext(content, drawer);
    const int32_t width = root.FitWidthToHeight(context, root.GetMinimalHeight(context));
    return {width, root.Measure(context, width).height};
}

int32_t RSTML::GetMinimalWidth(const RContentData& content, RDrawer& drawer) const {
    return root.GetMinimalWidth(MakeContext(content, drawer));
}

int32_t RSTML::GetWidthForHeight(const RContentData& content, RDrawer& drawer, int32_t height) const {
    return root.FitWidthToHeight(MakeContext(content, drawer), height);
}

RSize RSTML::GetSizeForWidth(const RContentData& content, RDrawer& drawer, int32_t width) const {
    return root.Measure(MakeContext(content, drawer), width);
}
