// The part of RFont that knows the fonts of the system.
#include <optional>
#include <vector>

#include "foundation/RThrow.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/raster/fonts/RFontFile.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

std::optional<std::vector<RFontDescriptor>> systemFonts;  // once they have been looked for

}  // namespace

void RFont::ReScanSystemFonts() {
    systemFonts.emplace();
    RStringList files;
    try {
        files = RFile::CollectFiles(RFile::GetSystemPath(RFile::Fonts), {.recursive = true});
    } catch (const RException&) {
        return;  // a system without such a folder
    }
    for (const RString& path : files) {
        try {
            const RFontFile file(std::make_unique<RStdFileStream>(path, RFileMode::Read));
            systemFonts->push_back(file.Describe());
            systemFonts->back().file = path;
        } catch (const RException&) {
            // The folder holds other files, too.
        }
    }
}

const RFontDescriptor& RFont::FindSystemFont(const RString& faceName, bool bold, bool italic,
                                             bool acceptOtherStyle) {
    if (!systemFonts) ReScanSystemFonts();
    const auto countStyles = [](const RFontDescriptor& font) { return font.isBold + font.isItalic; };
    const RFontDescriptor* plainest = nullptr;
    for (const RFontDescriptor& font : *systemFonts) {
        if (!font.faceName.EqualsNoCase(faceName)) continue;
        if (font.isBold == bold && font.isItalic == italic) return font;
        if (!plainest || countStyles(font) < countStyles(*plainest)) plainest = &font;
    }
    if (!plainest) RThrow("Font {0} was not found in the system.", faceName);
    if (acceptOtherStyle) return *plainest;
    RThrow("Font {0} was not found in the system with correct styles.", faceName);
}
