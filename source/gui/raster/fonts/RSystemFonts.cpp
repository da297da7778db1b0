// The part of RFont that finds the fonts of the system.
#include <algorithm>
#include <optional>
#include <vector>

#include "foundation/RThrow.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/raster/fonts/RFontFile.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

std::optional<std::vector<RFontDescriptor>> systemFonts;  // empty until the first search

// Windows fonts that together cover the scripts of most people: Hebrew and Arabic, Japanese, Korean, Chinese,
// Thai, Indian, African and Burmese scripts, and symbols.
constexpr const char* worldwideFonts[] = {"segoeui.ttf", "YuGothR.ttc",  "msgothic.ttc", "malgun.ttf",
                                          "msyh.ttc",    "LeelawUI.ttf", "Nirmala.ttf",  "Nirmala.ttc",
                                          "ebrima.ttf",  "mmrtext.ttf",  "seguisym.ttf"};
std::optional<std::vector<RFontFile>> openWorldwideFonts;

}  // namespace

const RFontFile* RFont::FindSystemFontWith(char16_t character) {
    if (!openWorldwideFonts) {
        openWorldwideFonts.emplace();
        for (const char* const name : worldwideFonts)
            RGuard("FindSystemFontWith", [&] {  // the font may not be installed
                const RString path = RFile::GetSystemPath(RFile::Fonts) + "/" + RString::FromStaticText(name);
                openWorldwideFonts->emplace_back(std::make_unique<RStdFileStream>(path, RFileMode::Read));
            });
    }
    const auto found =
        std::ranges::find_if(*openWorldwideFonts, [&](const RFontFile& font) { return font.Has(character); });
    return found == openWorldwideFonts->end() ? nullptr : &*found;
}

void RFont::ReScanSystemFonts() {
    openWorldwideFonts.reset();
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
