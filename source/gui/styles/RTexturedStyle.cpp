#include "gui/styles/RTexturedStyle.h"

#include <algorithm>

#include "foundation/RException.h"
#include "gui/styles/RStyleTextures.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

RTexturedStyle::RTexturedStyle() = default;
RTexturedStyle::~RTexturedStyle() = default;

RStyleInfo RTexturedStyle::GetInfo() const {
    return {"RTexturedStyle", "Universal textured style using XML definition",
            "The typeface is Inter, under the SIL Open Font License 1.1."};
}

void RTexturedStyle::LoadTextures(const RStylePackageReader& source, RStyleBasics& newBasics) {
    textures = std::make_unique<const Textures>(source, newBasics);
}

// --- Files -----------------------------------------------------------------------------------------------

namespace {

const RString builtInName = "Silver";
const RString defaultName = "Default";
const RString extension = "rrf";

// Returns the first file that exists: the requested style, the default style, or any other. The path is empty
// for the built-in style.
RString FindStyleFile(const RString& folder, const RString& name) {
    for (const RString& candidate : {name, defaultName}) {
        const RString path = RFile::CombinePath(folder, candidate + "." + extension);
        if (RFile::IsSafeFileName(candidate) && RFile::Exists(path)) return path;
        if (candidate.EqualsNoCase(builtInName)) return {};
    }
    if (!RFile::DirectoryExists(folder)) return {};
    for (const RString& file : RFile::CollectFiles(folder))
        if (RFile::GetExtension(file).EqualsNoCase(extension)) return file;
    return {};
}

}  // namespace

RString RTexturedStyle::GetStylesFolder() const {
    if (!stylesFolder.IsEmpty()) return stylesFolder;
    const auto getFolder = [](RSystemFolder location) {
        return RFile::CombinePath(RFile::GetSystemPath(location), "RTexturedStyles");
    };
    const RString userFolder = getFolder(RFile::UserData);
    return RFile::Exists(userFolder) ? userFolder : getFolder(RFile::Data);
}

void RTexturedStyle::LoadSettings(const RXMLItem& settings) {
    RString name = settings.GetAttribute("Style");
    if (name.IsEmpty()) name = defaultName;
    const RString path = FindStyleFile(GetStylesFolder(), name);
    if (path.IsEmpty()) {
        UsePackage(ReadBuiltInPackage(builtInName));
    } else {
        RStdFileStream file(path, RFileMode::Read);
        UsePackage(ReadPackage(file, RFile::GetFileTitle(path)));
    }
    RBaseStyle::LoadSettings(settings);
}

void RTexturedStyle::StoreSettings(RXMLItem& settings) const {
    RBaseStyle::StoreSettings(settings);
    settings.SetAttribute("Style", GetPackage()->name);
}

std::unique_ptr<RTexturedStyle> RTexturedStyle::OpenForUser() {
    RXMLItem settings;
    try {
        if (!settings.LoadFromFile(GetSettingsPath())) settings.Clear();
    } catch (const RException&) {
        settings.Clear();
    }
    if (settings.GetAttribute("Style").IsEmpty()) settings.SetAttribute("Style", builtInName);

    auto style = std::make_unique<RTexturedStyle>();
    try {
        style->LoadSettings(settings);
        style->LoadDefinition();
    } catch (...) {  // also if a damaged file would need more memory than there is
        style->UsePackage(ReadBuiltInPackage(builtInName));
        style->RBaseStyle::LoadSettings(settings);
        style->LoadDefinition();
    }
    return style;
}

void RTexturedStyle::Change(const RXMLItem& settings) {
    RBaseStyle::Change([&] {
        if (settings.GetAttribute("Style").EqualsNoCase(GetPackage()->name))
            RBaseStyle::LoadSettings(settings);
        else
            LoadSettings(settings);
    });
}

RStringList RTexturedStyle::GetStyleNames() const {
    RStringList names;
    names.Append(builtInName);
    const RString folder = GetStylesFolder();
    if (RFile::DirectoryExists(folder))
        for (const RString& file : RFile::CollectFiles(folder))
            if (RFile::GetExtension(file).EqualsNoCase(extension) &&
                !RFile::GetFileTitle(file).EqualsNoCase(builtInName))
                names.Append(RFile::GetFileTitle(file));
    std::sort(names.begin(), names.end(),
              [](const RString& a, const RString& b) { return a.CompareNoCase(b) < 0; });
    return names;
}
