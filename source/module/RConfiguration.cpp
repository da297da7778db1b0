#include "module/RConfiguration.h"

#include <algorithm>

#include "foundation/RException.h"
#include "foundation/texts/RFormatter.h"
#include "module/RModule.h"
#include "streams/RFile.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RSharedXMLFile.h"
#include "values/REnumNames.h"
#include "values/RNumberText.h"

namespace {

RSharedXMLFile MakeFile(const RString& folder, const RString& name) {
    return {RFile::CombinePath(folder, name), "Configuration"};
}

RSharedXMLFile ProductPreferences() {
    return MakeFile(RModule::GetModuleDataPath(), "GlobalConfiguration.xml");
}

RSharedXMLFile MakerPreferences() {
    return MakeFile(RFile::GetSystemPath(RFile::UserData), "RPluginConfiguration.xml");
}

using File = RSharedXMLFile (*)();

RXMLItem Read(File file) {
    try {
        return file().Read();
    } catch (const RException&) {
        return {};  // the system has no folder for the file
    }
}

RString GetText(File file, const RString& key, const RString& fallback) {
    return Read(file).GetAttribute(key, fallback);
}

void SetText(File file, const RString& key, const RString& text) {
    file().Change([&](RXMLItem& preferences) { preferences.SetAttribute(key, text); });
}

// Switches are stored as numbers, of which only the lowest byte counts.
bool GetSwitch(File file, const RString& key, bool fallback) {
    return static_cast<uint8_t>(GetText(file, key, RString::FromInteger(fallback)).ToInteger()) != 0;
}

void SetSwitch(File file, const RString& key, bool isOn) {
    SetText(file, key, RString::FromInteger(isOn));
}

RString GetEditorSizeKey(const RString& productName) {
    RString key = "DefaultSize";
    for (int32_t i = 0; i < productName.Length(); ++i)
        if (productName[i] > u' ') key += RString::FromChar(productName[i]);
    return key;
}

}  // namespace

REditorMode RConfiguration::GetEditorMode() {
    return RParseEnum<REditorMode>(GetText(ProductPreferences, "EditorMode", "Knobs"));
}

void RConfiguration::SetEditorMode(REditorMode mode) {
    SetText(ProductPreferences, "EditorMode", RGetEnumName(mode));
}

int32_t RConfiguration::GetDefaultBandCount() {
    const int64_t count = GetText(ProductPreferences, "DefaultBandCount", "3").ToInteger();
    return static_cast<int32_t>(std::clamp<int64_t>(count, 1, 6));
}

void RConfiguration::SetDefaultBandCount(int32_t count) {
    SetText(ProductPreferences, "DefaultBandCount", RString::FromInteger(count));
}

bool RConfiguration::GetAutomationCompatibilityMode() {
    return GetSwitch(ProductPreferences, "AutomationCompatibilityMode", false);
}

void RConfiguration::SetAutomationCompatibilityMode(bool isOn) {
    SetSwitch(ProductPreferences, "AutomationCompatibilityMode", isOn);
}

RConfiguration::EditorSize RConfiguration::GetDefaultEditorSize(const RString& productName,
                                                                int32_t workAreaWidth) {
    constexpr int32_t largest = 32767;  // maximum size of the system's windows
    constexpr int32_t frame = 32;       // width of the host's window frame
    const auto [width, height] =
        RParseIntPair(GetText(ProductPreferences, GetEditorSizeKey(productName), {}));
    if (std::min(width, height) <= 0 || std::max(width, height) > largest) return {};
    return {std::min(width, workAreaWidth - frame), height};
}

void RConfiguration::SetDefaultEditorSize(const RString& productName, const EditorSize& size) {
    SetText(ProductPreferences, GetEditorSizeKey(productName), RFormat("{0},{1}", size.width, size.height));
}

void RConfiguration::RemoveDefaultEditorSize(const RString& productName) {
    ProductPreferences().Change(
        [&](RXMLItem& preferences) { preferences.RemoveAttribute(GetEditorSizeKey(productName)); });
}

bool RConfiguration::LoadDefaultSettings(RXMLItem& settings) {
    const RXMLItem preferences = Read(ProductPreferences);
    const RXMLItem* const packed = preferences.FindSubItem("DefaultSettings");
    if (!packed) return false;
    try {
        RMemoryStream document;
        packed->ReadBinaryValue(document, true);
        return settings.LoadFromStream(document);
    } catch (const RException&) {
        return false;
    }
}

void RConfiguration::SetDefaultSettings(const RXMLItem& settings) {
    ProductPreferences().Change([&](RXMLItem& preferences) {
        preferences.GetOrCreateSubItem("DefaultSettings")->SetXMLValue(settings, true);
    });
}

bool RConfiguration::GetSurround() {
    return GetSwitch(MakerPreferences, "Surround", false);
}

void RConfiguration::SetSurround(bool isOn) {
    SetSwitch(MakerPreferences, "Surround", isOn);
}

bool RConfiguration::GetConfirmationEnabled() {
    return GetSwitch(MakerPreferences, "ConfirmationEnabled", true);
}

void RConfiguration::SetConfirmationEnabled(bool isOn) {
    SetSwitch(MakerPreferences, "ConfirmationEnabled", isOn);
}

bool RConfiguration::GetOnlinePresetExchange() {
    return GetSwitch(MakerPreferences, "OnlinePresetExchange", false);
}

void RConfiguration::SetOnlinePresetExchange(bool isOn) {
    SetSwitch(MakerPreferences, "OnlinePresetExchange", isOn);
}

bool RConfiguration::LoadTabletMode(bool fallback) {
    return GetSwitch(MakerPreferences, "TabletMode", fallback);
}

void RConfiguration::SaveTabletMode(bool isOn) {
    SetSwitch(MakerPreferences, "TabletMode", isOn);
}
