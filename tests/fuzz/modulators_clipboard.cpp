// Pastes any bytes from the clipboard wherever that is possible, since another program may have put them
// there.
#include <cstdlib>

#include "foundation/RException.h"
#include "modulators/ModulatedPlugin.h"
#include "streams/RClipboard.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ModulatedPlugin plugin;
    const auto bytes = std::make_shared<const std::string>(reinterpret_cast<const char*>(data), size);
    const auto paste = [&](const char* format, auto& record) {
        RSetClipboardData(RRegisterClipboardFormat(RString::FromCText(format)), bytes);
        try {
            plugin.modulation.Paste(record);
        } catch (const RException&) {
        }
    };
    paste("TalvoreModulator", plugin.modulation.modulators[0]);
    paste("TalvoreMultiParameter", plugin.modulation.multiParameters[0]);
    try {
        RGetClipboardText();
    } catch (const RException&) {
    }

    const Sound sound = MakeTone(440, 1000);
    plugin.ProcessBlock(sound, sound);
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index) {
        const double value = plugin.GetParameter(index);
        if (!(value >= 0 && value <= 1)) std::abort();
    }
    return 0;
}
