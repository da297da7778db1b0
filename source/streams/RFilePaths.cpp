// The functions of RFile that only work on the text of a path.
#include <algorithm>

#include "foundation/texts/RStringList.h"
#include "platform/RDisk.h"
#include "streams/RFile.h"

namespace {

bool IsSeparator(char16_t character) {
    return character == u'/' || character == u'\\';
}

int32_t FindLastSeparator(const RString& path) {
    const int32_t backslash = path.FindLastChar(u'\\');
    return backslash >= 0 ? backslash : path.FindLastChar(u'/');
}

bool IsNetworkPath(const RString& path) {
    return path.Length() > 1 && IsSeparator(path[0]) && IsSeparator(path[1]);
}

// Returns the length of the root, which ".." can't leave ("C:/", "//server/share/"),
// or 0 for a relative path.
int32_t GetRootLength(const RString& path) {
    if (!RFile::IsAbsolutePath(path)) return 0;
    int32_t end = IsNetworkPath(path) ? path.FindChar(u'/', 2) + 1 : 0;
    end = path.FindChar(u'/', end) + 1;
    return end > 0 ? end : path.Length();
}

bool BeginsWithParentStep(const RString& path) {
    return path[0] == u'.' && path[1] == u'.' && (path.Length() == 2 || path[2] == u'/');
}

bool EndsWithParentStep(const RString& path) {  // path ends with '/'
    const int32_t start = path.Length() - 3;
    return start >= 0 && path[start] == u'.' && path[start + 1] == u'.' &&
           (start == 0 || path[start - 1] == u'/');
}

// Windows has its devices in every folder and with every extension: "nul.xml" is the device NUL.
bool IsDeviceName(const RString& name) {
    const int32_t dot = name.FindChar(u'.');
    const RString device = name.SubString(0, dot < 0 ? name.Length() : dot).Trimmed().UpperCase();
    for (const char* reserved : {"CON", "PRN", "AUX", "NUL", "CONIN$", "CONOUT$"})
        if (device == reserved) return true;
    const RString port = device.SubString(0, 3);
    constexpr std::u16string_view numbers = u"123456789\u00B9\u00B2\u00B3";
    return device.Length() == 4 && (port == "COM" || port == "LPT") &&
           numbers.find(device[3]) != numbers.npos;
}

RString Canonical(RString path) {
    path.ReplaceChar(u'\\', "/");
    if (path.Length() > 1 && path[path.Length() - 1] == u'/') path.Remove(path.Length() - 1, 1);
    return path;
}

}  // namespace

RString RFile::GetDirectory(const RString& path) {
    const int32_t separator = FindLastSeparator(path);
    return separator >= 0 ? path.SubString(0, separator) : RString();
}

RString RFile::GetFileName(const RString& path) {
    return path.SubString(FindLastSeparator(path) + 1);
}

RString RFile::GetFileTitle(const RString& path) {
    const RString name = GetFileName(path);
    const int32_t dot = name.FindLastChar(u'.');
    return dot >= 0 ? name.SubString(0, dot) : name;
}

RString RFile::GetExtension(const RString& path) {
    const RString name = GetFileName(path);
    const int32_t dot = name.FindLastChar(u'.');
    return dot >= 0 ? name.SubString(dot + 1) : RString();
}

RString RFile::RemoveExtension(const RString& path) {
    const int32_t length = GetExtension(path).Length();
    return length > 0 ? path.SubString(0, path.Length() - length - 1) : path;
}

RString RFile::ChangeExtension(const RString& path, const RString& extension) {
    const int32_t dot = path.FindLastChar(u'.');
    if (dot < std::max(FindLastSeparator(path), 0)) return path + "." + extension;
    return path.SubString(0, dot + 1) + extension;
}

bool RFile::IsSafeFileName(const RString& name) {
    bool hasText = false;  // Windows ignores dots and blanks at the end: ".. " is ".."
    for (int32_t i = 0; i < name.Length(); ++i) {
        if (name[i] < 32 || std::u16string_view(uR"(/\:*?"<>|)").find(name[i]) != std::u16string_view::npos)
            return false;
        hasText = hasText || (name[i] != u'.' && name[i] != u' ');
    }
    return hasText && !IsDeviceName(name);
}

RString RFile::CombinePath(const RString& base, const RString& relative) {
    if (base.IsEmpty()) return relative;
    if (relative.IsEmpty()) return base;
    RString folder = base[base.Length() - 1] == u'/' ? base : base + "/";
    RString rest = relative[0] == u'/' ? relative.SubString(1) : relative;

    const int32_t rootLength = GetRootLength(folder);
    while (folder.Length() > 1 && BeginsWithParentStep(rest) && !EndsWithParentStep(folder)) {
        rest = rest.SubString(3);
        const int32_t parentEnd = folder.FindLastChar(u'/', folder.Length() - 2) + 1;
        folder = folder.SubString(0, std::max(parentEnd, rootLength));
    }
    return folder + rest;
}

RString RFile::CombineWithFolderOf(const RString& path, const RString& name) {
    return CombinePath(GetDirectory(path), name);
}

bool RFile::IsAbsolutePath(const RString& path) {
    return (path.Length() > 1 && path[1] == u':') || IsNetworkPath(path) ||
           (RDisk::pathsBeginWithSlash && path[0] == u'/');
}

RString RFile::MakeAbsolutePath(const RString& path) {
    if (path.IsEmpty()) return path;
    if (IsAbsolutePath(path)) return Canonical(path);
    const RString currentFolder = GetCurrentDirectory();
    if (!IsSeparator(path[0])) return Canonical(currentFolder + "/" + path);
    return Canonical(CombinePath(currentFolder.SubString(0, GetRootLength(currentFolder)),
                                 Canonical(path)));  // on this drive
}

RString RFile::GetCurrentDirectory() {
    return Canonical(RString::FromWideText(RDisk::GetCurrentFolder()));
}

// Two names that differ only in their accents belong to different folders, so accents count here.
RString RFile::GetRelativePath(const RString& target, const RString& base) {
    RStringList targetParts;
    RStringList baseParts;
    target.Split(u'/', targetParts);
    base.Split(u'/', baseParts);
    size_t common = 0;
    while (common < std::min(targetParts.size(), baseParts.size()) &&
           targetParts[common].LowerCase() == baseParts[common].LowerCase())
        ++common;
    const bool onNetwork = IsNetworkPath(target);  // there the root consists of a server and a share
    if (onNetwork != IsNetworkPath(base) || common < (onNetwork ? 2u : 1u)) return target;

    RString path;
    for (size_t i = common; i < baseParts.size(); ++i)
        path = CombinePath(path, "..");
    for (size_t i = common; i < targetParts.size(); ++i)
        path = CombinePath(path, targetParts[i]);
    return path;
}
