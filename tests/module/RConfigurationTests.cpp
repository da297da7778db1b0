#include "module/RConfiguration.h"

#include <gtest/gtest.h>

#include "streams/TestDisk.h"

namespace {

using EditorSize = RConfiguration::EditorSize;

const RString productFile = "userdata/Talvore/Talvore Varnelle/GlobalConfiguration.xml";
const RString makerFile = "userdata/Talvore/RPluginConfiguration.xml";

void Write(const RString& path, const RXMLItem& preferences) {
    RFile::CreatePath(RFile::GetDirectory(path));
    preferences.SaveToFile(path);
}

}  // namespace

TEST(RConfiguration, HasDefaultsUntilTheUserChooses) {
    const TestDisk disk;
    EXPECT_EQ(RConfiguration::GetEditorMode(), REditorMode::Knobs);
    EXPECT_EQ(RConfiguration::GetDefaultBandCount(), 3);
    EXPECT_EQ(RConfiguration::GetDefaultEditorSize("Varnelle"), EditorSize());
    EXPECT_FALSE(RConfiguration::GetAutomationCompatibilityMode());
    EXPECT_FALSE(RConfiguration::GetSurround());
    EXPECT_TRUE(RConfiguration::GetConfirmationEnabled());
    EXPECT_FALSE(RConfiguration::GetOnlinePresetExchange());
    EXPECT_TRUE(RConfiguration::LoadTabletMode(true));
    RXMLItem settings;
    EXPECT_FALSE(RConfiguration::LoadDefaultSettings(settings));
    EXPECT_FALSE(RFile::Exists(disk / productFile));
}

TEST(RConfiguration, RemembersWhatTheUserChose) {
    const TestDisk disk;
    RXMLItem settings("Settings");
    settings.SetAttribute("Gain0", "0.5");
    RConfiguration::SetDefaultSettings(RXMLItem("old"));
    RConfiguration::SetDefaultSettings(settings);
    RConfiguration::SetDefaultBandCount(4);
    RConfiguration::SetDefaultEditorSize("My Delay", {800, 600});
    RConfiguration::SetEditorMode(REditorMode::Buttons);
    RConfiguration::SetSurround(true);
    RConfiguration::SetConfirmationEnabled(false);
    RConfiguration::SaveTabletMode(false);

    RXMLItem loaded;
    EXPECT_TRUE(RConfiguration::LoadDefaultSettings(loaded));
    EXPECT_EQ(loaded.GetName(), "Settings");
    EXPECT_EQ(loaded.GetAttribute("Gain0"), "0.5");
    EXPECT_EQ(RConfiguration::GetDefaultBandCount(), 4);
    EXPECT_EQ(RConfiguration::GetDefaultEditorSize("MyDelay"), (EditorSize{800, 600}));
    EXPECT_EQ(RConfiguration::GetEditorMode(), REditorMode::Buttons);
    EXPECT_TRUE(RConfiguration::GetSurround());
    EXPECT_FALSE(RConfiguration::GetConfirmationEnabled());
    EXPECT_FALSE(RConfiguration::LoadTabletMode(true));

    RConfiguration::RemoveDefaultEditorSize("My Delay");
    EXPECT_EQ(RConfiguration::GetDefaultEditorSize("My Delay"), EditorSize());
    EXPECT_EQ(Contents(disk / makerFile),
              "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Configuration ConfirmationEnabled=\"0\" "
              "Surround=\"1\" TabletMode=\"0\"/>\n");
}

TEST(RConfiguration, ReadsWhatPeopleAndOtherVersionsWrite) {
    const TestDisk disk;
    RXMLItem product("Configuration");
    RXMLItem maker("Configuration");
    product.SetAttribute("EditorMode", "knobs");
    maker.SetAttribute("Surround", "-1");
    maker.SetAttribute("ConfirmationEnabled", "no");
    product.AppendSubItem("DefaultSettings")->SetText("0123456789abcdef");
    Write(disk / makerFile, maker);
    EXPECT_TRUE(RConfiguration::GetSurround());
    EXPECT_FALSE(RConfiguration::GetConfirmationEnabled());

    Write(disk / productFile, product);
    EXPECT_EQ(RConfiguration::GetEditorMode(), REditorMode::Knobs);
    RXMLItem settings;
    EXPECT_FALSE(RConfiguration::LoadDefaultSettings(settings));

    const struct {
        const char* text;
        EditorSize size;
    } sizes[] = {{"3000,800", {1888, 800}}, {"700;500", {700, 500}}, {"700", {}}, {"-5,500", {}},
                 {"wide,high", {}},         {"700,2000000000", {}}};
    for (const auto& [text, size] : sizes) {
        product.SetAttribute("DefaultSizeVarnelle", RString::FromStaticText(text));
        product.SetAttribute("EditorMode", "Grid");
        Write(disk / productFile, product);
        EXPECT_EQ(RConfiguration::GetDefaultEditorSize("Varnelle", 1920), size) << text;
    }
    EXPECT_EQ(RConfiguration::GetEditorMode(), REditorMode::Sliders);
}
