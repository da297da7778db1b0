// Loads any settings document into the modulators, multiparameters and controllers, and plays sound and
// notes.
#include <cstdlib>

#include "SettingsDocument.h"
#include "modulators/ModulatedPlugin.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RXMLItem document;
    if (!ReadSettings(data, size, document)) return 0;

    ModulatedPlugin plugin;
    const auto load = [&](RXMLItem& item) {
        plugin.ChangeSettings([&] { plugin.modulation.Store(RStoreContext::Load(item)); });
    };
    load(document);
    plugin.modulation.midi.areControllersEnabled = plugin.modulation.midi.areNotesEnabled = true;
    const Sound sound = MakeTone(440, 1000);
    for (const bool isOn : {true, false}) {
        plugin.PlayNote(60, isOn);
        plugin.ProcessBlock(sound, sound);
    }
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index) {
        const double value = plugin.GetParameter(index);
        if (!(value >= 0 && value <= 1)) std::abort();
        plugin.GetParameterValueName(index);
    }

    const auto save = [&] {
        RXMLItem item("settings");
        plugin.modulation.Store(RStoreContext::Save(item));
        return item;
    };
    const auto write = [](const RXMLItem& item) {
        RMemoryStream stream;
        item.SaveToStream(stream);
        return *stream.GetBuffer();
    };
    RXMLItem saved = save();
    const std::string before = write(saved);
    load(saved);
    if (write(save()) != before) std::abort();
    return 0;
}
