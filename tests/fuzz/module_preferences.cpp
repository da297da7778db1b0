// Uses any bytes as the files of the user's preferences. Every getter must return a valid value, and a
// changed preference must be kept.
#include <cstdlib>
#include <string_view>

#include "foundation/RException.h"
#include "module/RConfiguration.h"
#include "module/RModule.h"
#include "streams/TestDisk.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const TestDisk disk;
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    MakeFile(RFile::CombinePath(RModule::GetModuleDataPath(), "GlobalConfiguration.xml"), bytes);
    MakeFile(disk / "userdata/Talvore/RPluginConfiguration.xml", bytes);

    const int32_t bands = RConfiguration::GetDefaultBandCount();
    if (bands < 1 || bands > 6) std::abort();
    const auto mode = static_cast<int32_t>(RConfiguration::GetEditorMode());
    if (mode < 0 || mode >= REnumCount<REditorMode>) std::abort();
    const RConfiguration::EditorSize editor = RConfiguration::GetDefaultEditorSize("Varnelle", 1920);
    if (editor.width > 1920 || editor.height < 0 || editor.height > 32767) std::abort();
    RXMLItem settings;
    RConfiguration::LoadDefaultSettings(settings);
    RConfiguration::GetAutomationCompatibilityMode();
    RConfiguration::GetConfirmationEnabled();

    try {
        RConfiguration::SetSurround(!RConfiguration::GetSurround());
        RConfiguration::SetDefaultBandCount(bands % 6 + 1);
    } catch (const RException&) {
        return 0;  // the file has names that cannot be saved
    }
    if (RConfiguration::GetDefaultBandCount() != bands % 6 + 1) std::abort();
    return 0;
}
