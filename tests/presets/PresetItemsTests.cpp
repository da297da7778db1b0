#include <gtest/gtest.h>

#include "MessageOf.h"
#include "presets/TestPresets.h"
#include "streams/xml/DescribeXML.h"

TEST(PresetItems, FoldersComeAfterThePresetsBesideThem) {
    EXPECT_EQ(Names(Parse("<r><preset name='A'/><directory Name='X'><PRESET name='B'/><Directory Name='Y'>"
                          "<preset name='C'/></Directory></directory><other><preset name='E'/></other>"
                          "<preset name='D'/></r>")),
              "A D B C");
}

TEST(PresetItems, APackedPresetHoldsAllOfTheOpenOne) {
    const RXMLItem open = Parse(
        "<r><Directory Name='X'><Preset name='A' Gain='2' ExchangeIndex='7'>text"
        "<band0 a='1'/></Preset></Directory><preset Gain='3'/><preset name='B'/></r>");
    RXMLItem packed(open);
    RCompressPresets(packed);
    const RXMLItem& preset = *RCollectPresets(packed).back();
    EXPECT_EQ(preset.GetName(), "Preset");
    EXPECT_EQ(preset.GetText().SubString(0, 4), "78DA");
    EXPECT_EQ(preset.GetAttributes().Count(), 3);
    EXPECT_EQ(preset.GetAttribute("compressed"), "1");
    EXPECT_EQ(preset.GetAttribute("ExchangeIndex"), "7") << "or it looks like one of the user's own";
    EXPECT_EQ(Describe(RDecodePreset(preset)), Describe(*RCollectPresets(open).back()));
    EXPECT_FALSE(RCollectPresets(packed)[1]->FindAttribute("compressed")) << "behind one without a name";

    RXMLItem lowerCase(preset);
    lowerCase.SetText(preset.GetText().LowerCase());
    EXPECT_EQ(Describe(RDecodePreset(lowerCase)), Describe(RDecodePreset(preset)));
}

TEST(PresetItems, DamagedPresetsThrow) {
    const struct {
        const char* text;
        int32_t code;
        const char* message;
    } cases[] = {
        {"", RException::InvalidData, "The XML does not contain any elements."},
        {"78 DA", RException::General, "Invalid character to be converted to a number."},
        {"3C613E", RException::InvalidData, "Invalid file contents. No closing element found."},
    };
    for (const auto& [text, code, message] : cases) {
        RXMLItem preset("preset");
        preset.SetAttribute("compressed", "0");
        preset.SetText(RString::FromStaticText(text));
        EXPECT_EQ(MessageOf([&] { RDecodePreset(preset); }, code), message);
    }
    EXPECT_EQ(RUnpackDocument("3C612F3E").GetName(), "a") << "plain XML is fine";
    EXPECT_EQ(RUnpackDocument("3c612f3e7").GetName(), "a") << "half a byte is none";
}

TEST(PresetItems, MergeByNameWithinAFolder) {
    const struct {
        const char* own;
        const char* other;
        int32_t added;
        const char* merged;
    } cases[] = {
        {"<preset name='Bass'/>", "<preset name='bass'/>", 0, "r (preset name=Bass)"},
        {"<preset name='Bass'/>", "<Directory Name='X'><preset name='bass'/></Directory>", 1,
         "r (preset name=Bass, Directory Name=X (preset ExchangeIndex=12 name=bass))"},
        {"<Directory Name='Pads'/><preset name='a'/>",
         "<preset name='b' ExchangeIndex='7'/><directory Name='pads'><preset name='c'/></directory>", 2,
         "r (Directory Name=Pads (preset ExchangeIndex=12 name=c), preset name=a, preset ExchangeIndex=12 "
         "name=b)"},
        {"", "<preset name='n'/><preset name='n'/>", 2,
         "r (preset ExchangeIndex=12 name=n, preset ExchangeIndex=12 name=n)"},
        // Colours are presets without names.
        {"<preset value='F00'/>", "<preset value='F00'/><preset value='0F0'/><Directory/>", 1,
         "r (preset value=F00, preset ExchangeIndex=12 value=0F0, Directory)"},
        {"<preset name='Caf\u00e9'/>", "<preset name='Cafe'/>", 1,
         "r (preset name=Caf\u00e9, preset ExchangeIndex=12 name=Cafe)"},
    };
    for (const auto& [own, other, added, merged] : cases) {
        RXMLItem folder = Parse("<r>" + std::string(own) + "</r>");
        EXPECT_EQ(RMergePresets(folder, Parse("<x>" + std::string(other) + "</x>"), 12), added);
        EXPECT_EQ(Describe(folder), merged);
        EXPECT_EQ(RMergePresets(folder, Parse("<x>" + std::string(other) + "</x>"), 13), 0);
    }
}

TEST(PresetItems, AreFoundAgainAfterOthersHaveChangedTheFile) {
    const RXMLItem shown = Parse(
        "<r><preset name='a' v='1'/><Directory Name='X'><preset name='a' v='2'/>"
        "<preset name='b'/><preset name='a' v='3'/></Directory></r>");
    RXMLItem now = Parse(
        "<r><preset name='new'/><Directory Name='Y'/><preset name='a' v='4'/>"
        "<Directory Name='x'><preset name='a' v='3'/><preset name='a' v='5'/></Directory></r>");
    const auto find = [&](size_t place) {
        const RXMLItem* const found = RFindMatchingItem(now, *RCollectPresets(shown)[place]);
        return found ? found->GetAttribute("v") : RString("gone");
    };
    EXPECT_EQ(find(0), "4") << "somebody replaced it";
    EXPECT_EQ(find(1), "gone") << "there are two of that name, and none is the same";
    EXPECT_EQ(find(2), "gone");
    EXPECT_EQ(find(3), "3");
    EXPECT_EQ(RFindMatchingItem(now, *shown.FindSubItem("Directory")), now.GetSubItems()[3].get());

    // Folders can have the same name. A user who deletes the second one doesn't mean the first.
    const RXMLItem twins = Parse(
        "<r><Directory Name='X'><preset name='a'/></Directory><Directory Name='X'/>"
        "<Directory Name='X'><preset name='b'/></Directory><Directory Name='X'/></r>");
    RXMLItem same(twins);
    for (size_t folder = 0; folder < 4; ++folder)
        EXPECT_EQ(RFindMatchingItem(same, *twins.GetSubItems()[folder]), same.GetSubItems()[folder].get());
    same.GetSubItems()[2]->DeleteSubItems();
    EXPECT_FALSE(RFindMatchingItem(same, *twins.GetSubItems()[2]->GetSubItems()[0]))
        << "nobody knows which one";
    while (same.GetSubItems().size() > 1)
        same.GetSubItems().back()->Delete();
    EXPECT_FALSE(RFindMatchingItem(same, *twins.GetSubItems()[2])) << "the one that is left is the first";
}
