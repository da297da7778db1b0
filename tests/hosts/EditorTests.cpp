// Tests of how hosts of both formats handle an editor.
#include <gtest/gtest.h>

#include <thread>

#include "OpenDoor.h"
#include "StandInEditor.h"

std::unique_ptr<RAudioPlugin::REditor> RCreateEditor(RAudioPlugin& plugin) {
    return std::make_unique<StandInEditor>(plugin);
}

namespace {

using Size = PluginHost::Size;

class EditorTests : public testing::TestWithParam<Format> {
protected:
    void TearDown() override { EXPECT_EQ(host->faults, std::vector<std::string>()); }

    StandInPlugin* const plugin = new StandInPlugin;
    std::unique_ptr<PluginHost> host = OpenDoor(GetParam(), plugin);
    int firstWindow = 0;
    int secondWindow = 0;
};

TEST_P(EditorTests, TheSameEditorOpensAgain) {
    const int32_t madeBefore = StandInEditor::madeCount;
    EXPECT_EQ(host->GetEditorSize(), (Size{400, 300}));
    for (int* const window : {&firstWindow, &secondWindow}) {
        EXPECT_TRUE(host->OpenEditor(window));
        EXPECT_EQ(StandInEditor::present->window, window);
        host->CloseEditor();
        EXPECT_EQ(StandInEditor::present->window, nullptr);
        host->CloseEditor();
    }
    EXPECT_EQ(StandInEditor::madeCount, madeBefore + 1);

    host->OpenEditor(&firstWindow);
    host.reset();  // while the editor is open
    EXPECT_EQ(StandInEditor::present, nullptr);
    host = OpenDoor(GetParam(), new StandInPlugin);
}

TEST_P(EditorTests, AnotherThreadMayAskForTheSize) {
    const int32_t madeBefore = StandInEditor::madeCount;
    std::thread([&] { EXPECT_EQ(host->GetEditorSize(), (Size{400, 300})); }).join();
    EXPECT_TRUE(host->OpenEditor(&firstWindow));
    std::thread([&] { EXPECT_EQ(host->GetEditorSize(), (Size{400, 300})); }).join();
    EXPECT_EQ(StandInEditor::madeCount, madeBefore + 1);
}

TEST_P(EditorTests, HostsAreAskedForTheSizeThatItWants) {
    host->OpenEditor(&firstWindow);
    StandInEditor& editor = *StandInEditor::present;
    std::vector<Size> asked;
    host->onEditorSize = [&](Size size) {
        asked.push_back(size);
        return true;
    };
    EXPECT_TRUE(editor.ChangeSize({500, 350}));
    EXPECT_EQ(asked, (std::vector<Size>{{500, 350}}));
    EXPECT_EQ(host->GetEditorSize(), (Size{500, 350}));
    EXPECT_EQ(editor.resizings, 0) << "it has that size already";

    host->onEditorSize = {};
    EXPECT_EQ(editor.ChangeSize({600, 350}), GetParam() == Format::Vst2);
    EXPECT_EQ(editor.resizedHosts, GetParam() == Format::Vst2)
        << "where the host does not, it does that itself";
    EXPECT_EQ(host->GetEditorSize(), (Size{600, 350}));
    host->CloseEditor();
    EXPECT_FALSE(editor.ChangeSize({700, 400}));
    EXPECT_EQ(host->GetEditorSize(), (Size{700, 400}));
}

TEST_P(EditorTests, KeysAreTranslatedAndUnusedOnesReturned) {
    host->OpenEditor(&firstWindow);
    StandInEditor& editor = *StandInEditor::present;
    EXPECT_FALSE(host->PressKey(u'a', 0));
    editor.isTyping = true;
    EXPECT_TRUE(host->PressKey(u'\u00E9', 0));
    EXPECT_TRUE(host->PressKey(0, 11, false));
    EXPECT_TRUE(host->PressKey(0, 24));  // on the numeric keypad
    ASSERT_EQ(editor.keys.size(), 4u);
    EXPECT_EQ(editor.keys[1].character, u'\u00E9');
    EXPECT_EQ(editor.keys[2].code, 37);
    EXPECT_FALSE(editor.keys[2].isDown);
    EXPECT_EQ(editor.keys[3].code, 0);
}

TEST_P(EditorTests, ADragOfTheMouseIsOneEdit) {
    host->OpenEditor(&firstWindow);
    plugin->SendAutomation(1, 0.1);
    EXPECT_EQ(host->finishedEdits, 1);

    plugin->BeginEdit();
    for (const double value : {0.25, 0.5, 0.75}) {
        plugin->SendAutomation(1, value);
        plugin->SendAutomation(2, value);  // this parameter is linked with the first one
        EXPECT_EQ(host->held, (std::vector<int32_t>{1, 2}));
    }
    plugin->EndEdit();
    EXPECT_EQ(host->finishedEdits, 3);
    EXPECT_EQ(host->edits.size(), 7u);
}

INSTANTIATE_TEST_SUITE_P(, EditorTests, testing::Values(Format::Vst2, Format::Vst3),
                         [](const auto& test) { return test.param == Format::Vst2 ? "Vst2" : "Vst3"; });

class Vst3EditorTests : public testing::Test {
protected:
    void TearDown() override { EXPECT_EQ(host.faults, std::vector<std::string>()); }

    Vst3Host host{new Vst3::RAudioPluginVST3Adapter(std::make_unique<StandInPlugin>())};
    int window = 0;
    int otherWindow = 0;
};

TEST_F(Vst3EditorTests, HostsResizeIt) {
    host.OpenEditor(&window);
    StandInEditor& editor = *StandInEditor::present;
    // Some editors ask for another size within the call. Hosts would answer that with the next one.
    int32_t asked = 0;
    host.onEditorSize = [&](Size) { return ++asked > 0; };
    editor.onResize = [&] { editor.ChangeSize(editor.size); };
    EXPECT_EQ(host.ResizeEditor({10, 333}), (Size{200, 333}));
    EXPECT_EQ(host.ResizeEditor({200, 333}), (Size{200, 333}));
    EXPECT_EQ(editor.size, (RAudioPlugin::REditor::Size{200, 333}));
    EXPECT_EQ(editor.resizings, 1);
    EXPECT_EQ(host.ResizeEditor({300, 100'000}), (Size{300, 16'384}));
    Vst3::ViewRect unchecked{0, 0, 100'000, 400};
    EXPECT_EQ(host.MakeView()->onSize(&unchecked), Vst3::kResultTrue);
    EXPECT_EQ(editor.size, (RAudioPlugin::REditor::Size{16'384, 400}));
    EXPECT_EQ(asked, 0);
}

TEST_F(Vst3EditorTests, OtherViewsLeaveTheOpenOneAlone) {
    EXPECT_EQ(host.controller->createView("mixer"), nullptr);
    EXPECT_EQ(host.controller->createView(nullptr), nullptr);
    host.OpenEditor(&window);
    {
        const auto other = host.MakeView();
        EXPECT_NE(other.Get(), host.MakeView().Get());
        EXPECT_EQ(other->isPlatformTypeSupported("NSView"), Vst3::kResultFalse);
        other->removed();
    }
    EXPECT_EQ(StandInEditor::present->window, &window);
    {
        const auto other = host.MakeView();
        other->attached(&otherWindow, "HWND");
        host.CloseEditor();
        EXPECT_EQ(StandInEditor::present->window, &otherWindow);
    }
    EXPECT_EQ(StandInEditor::present->window, nullptr);
}

}  // namespace
