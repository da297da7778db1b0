#include "EditorTest.h"
#include "gui/presets/RPresetButtons.h"

namespace {

using PresetsInEditorTests = EditorTest;

// One instance saves its settings as a preset. When another one loads it, its host is told of the new values.
TEST_F(PresetsInEditorTests, APresetOfOneInstanceLoadsInAnother) {
    constexpr int32_t parameter = 3;
    RAddPresetButtons(*part, plugin.GetPresets());
    part->minimalClientSize = {600, 50};
    part->ShowWindow();
    plugin.SetParameter(parameter, 0.25);
    const double kept = plugin.GetParameter(parameter);
    ClickCaption(*part, "presetbutton");
    user.Later([&] {
        user.Type("Dub");
        user.Key(RKey::Enter);
    });
    const RWindow& presets = *part->GetOwnedWindows().back();
    ClickOnce(Get(Get(presets, "listbox"), "add"));

    PlayedPlugin other;
    other->SetParameter(parameter, 0.75);
    EXPECT_TRUE(other->GetPresets().LoadPresetByOffset(1));
    EXPECT_EQ(other->GetParameter(parameter), kept);

    plugin.SetParameter(parameter, 0.75);
    ClickCaption(*part, "presetnext");
    EXPECT_EQ(plugin.GetParameter(parameter), kept);
}

}  // namespace
