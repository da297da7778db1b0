#include "module/RModule.h"

#include "foundation/RException.h"
#include "module/RModuleUse.h"
#include "module/RReadOnce.h"
#include "platform/RSystemLibrary.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

RString ReadUTF8(RStream& file) {
    RMemoryStream bytes;
    file.CopyTo(bytes);
    RString text = RString::FromUTF8(*bytes.GetBuffer());
    text.ReplaceChar(u'\r', {});
    return text;
}

}  // namespace

RModule::RModule(std::string_view package, const RString& libraryPath) : path(libraryPath) {
    try {
        LoadResources(package);
    } catch (const RException&) {
        resources.Clear();  // a plug-in without pictures still plays
    }
}

RModule::~RModule() {
    windows.reset();
    // The system allows no such call while it unloads a library.
    if (RSystemLibrary::isBeingUnloaded) components.release();
}

void RModule::LoadResources(std::string_view package) {
    if (!package.empty()) {
        RMemoryStream stream;
        stream.AttachBuffer(package.data(), static_cast<int32_t>(package.size()));
        return resources.LoadFromMemory(stream);
    }
    const RString file = RFile::ChangeExtension(path, "rrf");
    if (!RFile::Exists(file)) return;
    RStdFileStream stream(file, RFileMode::Read);
    resources.Load(stream);
}

RString RModule::GetDataPath(const RString& name) {
    const RString folder = RFile::CombinePath(RFile::GetSystemPath(RFile::UserData), name);
    RReadOnce::HasFolder(folder, [&] {
        try {
            RFile::CreatePath(folder);
            return true;
        } catch (const RException&) {
            return false;  // whoever wants to save something there will hear of it
        }
    });
    return folder;
}

RString RModule::GetModuleDataPath() {
    return GetDataPath("Talvore Varnelle");
}

RString RModule::GetGlobalDataPath() {
    return GetDataPath("Data");
}

RString RModule::LoadDocumentation(const RString& name) {
    try {
        const RString folder = RFile::CombinePath(GetGlobalDataPath(), "DocEffects");
        const RString file = RFile::CombinePath(folder, name + ".txt");
        const bool hasTranslations = RReadOnce::HasFolder(folder, [&] { return RFile::Exists(folder); });
        if (hasTranslations && RFile::Exists(file)) {
            RStdFileStream translated(file, RFileMode::Read);
            return ReadUTF8(translated);
        }
        RModule* const module = RGetModule();
        RResourceTable::Entry* const own = module ? module->resources.FindOptionalResource(name) : nullptr;
        return own ? ReadUTF8(own->GetStream()) : RString();
    } catch (const RException&) {
        return {};
    }
}

int64_t RModule::CallService(const RString& service, RTaggedValueBlock& arguments) {
    if (service.EqualsNoCase("RWindowsConfiguration")) {
        // Windows that are open keep what they have.
        if (!windows) windows.reset(arguments[0].GetPointer<RWindows>(), [](RWindows*) {});
        return 0;
    }
    // There are no further plug-ins here to register, and no further styles to make.
    const bool isKnown = service.EqualsNoCase("RRegisterAllPlugins") ||
                         service.EqualsNoCase("RWindowsCreateStyle") ||
                         service.EqualsNoCase("RWindowsRegisterStyle");
    return isKnown ? 0 : -1;
}
