#include "module/RModule.h"

#include "foundation/RException.h"
#include "module/RModuleReference.h"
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
        resources.Clear();  // the plug-in still works without images
    }
}

RModule::~RModule() {
    windows.reset();
    // COM can't be released while the system unloads the library.
    if (RSystemLibrary::isBeingUnloaded) comApartment.release();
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
    try {
        RFile::CreatePath(folder);
    } catch (const RException&) {
        // Saving something there will report the error.
    }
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
        if (RFile::Exists(file)) {
            RStdFileStream translated(file, RFileMode::Read);
            return ReadUTF8(translated);
        }
        RModule* const module = RGetModule();
        RResourceTable::Entry* const resource =
            module ? module->resources.FindOptionalResource(name) : nullptr;
        return resource ? ReadUTF8(resource->GetStream()) : RString();
    } catch (const RException&) {
        return {};
    }
}

int64_t RModule::CallService(const RString& service, RTaggedValueBlock& arguments) {
    if (service.EqualsNoCase("RWindowsConfiguration")) {
        // If there is an object already, keep it, because open windows use it.
        if (!windows) windows.reset(arguments[0].GetPointer<RWindows>(), [](RWindows*) {});
        return 0;
    }
    // These services have nothing to do: there are no further plug-ins to register or styles to create.
    const bool isKnown = service.EqualsNoCase("RRegisterAllPlugins") ||
                         service.EqualsNoCase("RWindowsCreateStyle") ||
                         service.EqualsNoCase("RWindowsRegisterStyle");
    return isKnown ? 0 : -1;
}
