// Tests of the product's editor in hosts of both formats. The test plays the user.
#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <utility>

#include "AllocationCount.h"
#include "Vst2Host.h"
#include "Vst3Host.h"
#include "adapter/PlayedPlugin.h"
#include "editor/FindBandPanel.h"
#include "editor/RCustomEditor.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/controls/values/RTracker.h"
#include "gui/system/RGUILock.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "hosts/vst2/VSTPluginMain.h"
#include "hosts/vst3/RPluginFactory.h"
#include "module/RConfiguration.h"
#include "module/RModule.h"
#include "module/RModuleReference.h"
#include "platform/RShell.h"
#include "platform/RSystemThread.h"
#include "streams/TestDisk.h"

namespace {

enum class Format { Vst2, Vst3 };

std::unique_ptr<PluginHost> Open(Format format) {
    if (format == Format::Vst2) return std::make_unique<Vst2Host>(&VSTPluginMain);
    return std::make_unique<Vst3Host>(GetPluginFactory());
}

class EditorInHostTests : public testing::TestWithParam<Format> {
protected:
    EditorInHostTests() {
        RGetModule()->windows = std::make_shared<RWindows>(std::make_unique<ROffscreenWindowSystem>());
        host = Open(GetParam());
    }
    void TearDown() override { EXPECT_EQ(host->faults, std::vector<std::string>()); }

    static ROffscreenWindowSystem& User() {
        return static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    }
    static RWindow& Window() { return *RWindow::GetAll().front(); }
    // Returns the control of the first parameter of that name in the first band.
    RControl& Find(const char* parameterName) const {
        const RBandPanel& panel = GetBandPanel();
        for (const RPluginParameter* const parameter : panel.GetPlugin()->GetDescription().parameters)
            if (parameter->name == RString::FromCText(parameterName)) return *panel.FindControl(*parameter);
        throw std::runtime_error("no such parameter");
    }
    static int32_t FindIndex(const char* identifier) {
        const std::unique_ptr<PluginHost> other = Open(Format::Vst3);  // because VST 2 shortens the names
        for (int32_t index = 0; index < other->GetParameterCount(); ++index)
            if (other->GetParameterName(index) == RString::FromCText(identifier)) return index;
        throw std::runtime_error("no such parameter");
    }
    static RPoint On(const RControl& control) {
        const RSize size = control.GetSize();
        return control.GetScreenPosition() + RPoint{size.height / 2, size.height / 2};
    }
    // Clicks the text of a knob, which opens a dialog to type the value.
    static void ClickText(const RControl& knob) {
        const RSize size = knob.GetSize();
        User().Click(knob.GetScreenPosition() + RPoint{size.width - 9, size.height - 9});
        User().Advance(50);
    }
    static int32_t CountShownWindows() {
        const auto& all = RWindow::GetAll();
        return static_cast<int32_t>(
            std::count_if(all.begin(), all.end(), [](const RWindow* shown) { return shown->IsVisible(); }));
    }
    static RBitmap Look() {
        RBitmap picture;
        RWindows::GetSystem().CopyWindowImage(Window(), picture);
        return picture;
    }
    static bool AreEqual(const RBitmap& one, const RBitmap& other) {
        return one.Size() == other.Size() &&
               std::equal(one.At(0, 0), one.At(0, 0) + one.Width() * one.Height(), other.At(0, 0));
    }
    // Waits until the window looks different.
    static bool ChangesFrom(const RBitmap& before) {
        return WaitUntil([&] { return !AreEqual(Look(), before); });
    }
    static bool ChangesTo(const RBitmap& wanted) {
        return WaitUntil([&] { return AreEqual(Look(), wanted); });
    }
    template <class Condition>
    static bool WaitUntil(const Condition& isReached) {
        for (int32_t waited = 0; waited < 30'000; waited += 10) {
            if (isReached()) return true;
            RSleep(10);
            User().Advance(10);
        }
        return false;
    }

    const TestDisk disk;
    const RModuleReference module;
    std::unique_ptr<PluginHost> host;
    int window = 0;
};

TEST_P(EditorInHostTests, OpensInTheSizeThatItReportedAndOpensAgain) {
    const PluginHost::Size size = host->GetEditorSize();
    EXPECT_GE(size.width, 620);
    ASSERT_TRUE(host->OpenEditor(&window));
    const RBitmap first = Look();
    EXPECT_EQ(first.Size(), (RSize{size.width, size.height}));
    host->CloseEditor();
    EXPECT_FALSE(Window().IsVisible());
    ASSERT_TRUE(host->OpenEditor(&window));
    EXPECT_TRUE(AreEqual(Look(), first));
}

// Hosts may ask for the size on a thread that handles no events, so the audio thread still loads the presets.
TEST_P(EditorInHostTests, PresetsCanBeSteppedThroughBeforeItOpens) {
    constexpr int32_t parameter = 3;
    PlayedPlugin other;
    other->SetParameter(parameter, 0.25);
    other->GetPresets().AddCurrentAsPreset("Dub");
    host->GetEditorSize();
    host->SetParameter(FindIndex("Preset trigger - next"), 1);
    host->Start(48000, 64);
    std::vector<float> sound(64);
    for (int32_t block = 0; block < 2; ++block)
        host->Process({sound.data()}, {sound.data()}, 64);
    EXPECT_NEAR(host->GetParameter(parameter), 0.25, 1e-6);
}

// The message appears once, however often the host asks for the size.
TEST(EditorInBrokenInstallationTests, TheUserReadsOnlyOnceWhatIsWrong) {
    const TestDisk disk;
    const RModuleReference module;
    RGetModule()->GetResources().Clear();
    std::vector<std::u16string> told;
    RShell::UseForTests([&](const std::u16string& text) { told.push_back(text); });
    const auto host = Open(Format::Vst2);
    int window = 0;
    EXPECT_FALSE(host->OpenEditor(&window));
    EXPECT_FALSE(host->OpenEditor(&window));
    ASSERT_EQ(told.size(), 1u);
    EXPECT_TRUE(told[0].starts_with(u"Could not load required resources."));
    RShell::UseForTests();
}

TEST_P(EditorInHostTests, OpensInTheDefaultSizeOfTheUser) {
    RConfiguration::SetDefaultEditorSize("Varnelle", {1000, 10});
    const PluginHost::Size size = host->GetEditorSize();
    EXPECT_EQ(size.width, 1000);
    EXPECT_GT(size.height, 100) << "all of it fits in";
}

TEST_P(EditorInHostTests, SlidersHaveRoomForTheirTexts) {
    RConfiguration::SetEditorMode(REditorMode::Sliders);
    host->OpenEditor(&window);
    for (const char* const name : {"Max frequency", "Feedback", "Gain", "Panorama", "Delay"}) {
        auto& slider = dynamic_cast<RTracker&>(Find(name));
        const RRect box = slider.GetStyle().GetTrackerRect(slider);
        EXPECT_GT(box.Width(), slider.GetMinimalContentSize().width) << name;
    }
}

TEST_P(EditorInHostTests, ShowsWhatTheHostAutomatesAndLoads) {
    const std::string state = host->SaveState();
    host->OpenEditor(&window);
    const RBitmap first = Look();
    host->SetParameter(FindIndex("Band 1 - Tap 1 - Feedback"), 0.9);
    host->Process({}, {}, 0);
    EXPECT_TRUE(ChangesFrom(first));
    EXPECT_TRUE(host->LoadState(state));
    EXPECT_TRUE(ChangesTo(first));

    // The editor may have been open only for a moment when it showed other values.
    host->CloseEditor();
    host->SetParameter(FindIndex("Band 1 - Tap 1 - Feedback"), 0.9);
    host->Process({}, {}, 0);
    host->OpenEditor(&window);
    host->CloseEditor();
    host->OpenEditor(&window);
    EXPECT_TRUE(host->LoadState(state));
    EXPECT_TRUE(ChangesTo(first));
}

// This must work even while the song rests and no sound is processed.
TEST_P(EditorInHostTests, ParametersWithoutEffectAreDisabled) {
    host->OpenEditor(&window);
    const RControl& delay = Find("Delay");
    for (const bool isSynchronized : {true, false}) {
        host->SetParameter(FindIndex("Band 1 - Synchronization 1 - Synchronization 1"), isSynchronized);
        host->Process({}, {}, 0);
        EXPECT_TRUE(WaitUntil([&] { return delay.IsEnabled() != isSynchronized; }));
    }
}

TEST_P(EditorInHostTests, TellsTheHostWhatTheUserMoves) {
    const int32_t index = FindIndex("Band 1 - Tap 1 - Feedback");
    const double before = host->GetParameter(index);
    host->OpenEditor(&window);
    User().Move(On(Find("Feedback")));
    User().Press();
    for (int32_t step = 0; step < 5; ++step) {
        User().Move(User().GetCursorScreenPosition() - RPoint{0, 4});
        EXPECT_EQ(host->held, std::vector<int32_t>{index});
    }
    User().Release();
    User().Advance(100);
    EXPECT_TRUE(host->held.empty());
    EXPECT_EQ(host->finishedEdits, 1);
    ASSERT_GE(host->edits.size(), 2u);
    EXPECT_GT(host->edits.back().value, before);
    EXPECT_NEAR(host->GetParameter(index), host->edits.back().value, 1e-6);
}

// Processing holds a lock during each block, and must not wait for the mouse either.
TEST_P(EditorInHostTests, AKnobMovesWhileABlockIsProcessed) {
    host->OpenEditor(&window);
    const RControl& knob = Find("Min frequency");
    RPluginHost& band = *GetBandPanel().GetPlugin();
    RSynchronizer& soundLock =
        reinterpret_cast<const RPlugin*>(band.CallPlugin(RPluginCommand::GetEffect))->GetLock();
    std::atomic<bool> isProcessing = false, hasMoved = false;
    std::thread sound([&] {
        const RSynchronizerLock block(soundLock);
        isProcessing = true;
        for (int32_t waited = 0; !hasMoved && waited < 30'000; ++waited)
            RSleep(1);
        EXPECT_TRUE(hasMoved);
    });
    while (!isProcessing)
        RSleep(1);
    User().Move(On(knob));
    User().Press();
    User().Move(On(knob) - RPoint{0, 10});
    User().Release();
    hasMoved = true;
    sound.join();
    EXPECT_EQ(host->edits.size(), 1u);
}

// Some hosts set the processor's value a block after the user's change, when the user has moved the knob
// further.
TEST_P(EditorInHostTests, LateAnswersOfTheHostDoNotMoveAKnobBack) {
    if (GetParam() == Format::Vst2) GTEST_SKIP() << "VST 2 hosts answer at once";
    const int32_t index = FindIndex("Band 1 - Tap 1 - Feedback");
    host->OpenEditor(&window);
    User().Move(On(Find("Feedback")));
    User().Press();
    double answer = host->GetParameter(index);
    for (int32_t step = 0; step < 5; ++step) {
        User().Move(User().GetCursorScreenPosition() - RPoint{0, 4});
        ASSERT_FALSE(host->edits.empty());
        const double moved = host->edits.back().value;
        EXPECT_GT(moved, answer);
        host->SetParameter(index, std::exchange(answer, moved));
        host->Process({}, {}, 0);
        EXPECT_NEAR(host->GetParameter(index), moved, 1e-6);
    }
    User().Release();
    host->SetParameter(index, 0.125);
    host->Process({}, {}, 0);
    EXPECT_NEAR(host->GetParameter(index), 0.125, 1e-6) << "it is the host's again";
}

TEST_P(EditorInHostTests, ClosesDuringADrag) {
    host->OpenEditor(&window);
    User().Move(On(Find("Feedback")));
    User().Press();
    User().Move(User().GetCursorScreenPosition() - RPoint{0, 9});
    EXPECT_EQ(host->held.size(), 1u);
    host->CloseEditor();
    EXPECT_TRUE(host->held.empty());
    host->OpenEditor(&window);
    User().Move(On(Find("Feedback")));
    User().Press();
    host = Open(GetParam());
    host->OpenEditor(&window);
}

TEST_P(EditorInHostTests, ClosesUnderAnOpenDialog) {
    host->OpenEditor(&window);
    ClickText(Find("Feedback"));
    EXPECT_EQ(CountShownWindows(), 2);
    host->CloseEditor();
    EXPECT_EQ(CountShownWindows(), 0);
    host->OpenEditor(&window);
    EXPECT_EQ(CountShownWindows(), 1);
    ClickText(Find("Feedback"));
    host = Open(GetParam());
    EXPECT_EQ(CountShownWindows(), 0);
}

// Whatever fails, the host must survive it, and the editor must open the next time.
TEST_P(EditorInHostTests, OpensAgainAfterEveryFailedAllocation) {
    const auto isRefusedOne = [&](int64_t request) {
        allocationsUntilRefusal = request;
        try {
            host->OpenEditor(&window);
        } catch (...) {  // thrown by the host itself
        }
        return std::exchange(allocationsUntilRefusal, -1) < 0;
    };
    int64_t refusals = 0;
    for (int64_t request = 0; isRefusedOne(request); request += 1 + request / 12) {
        ++refusals;
        ASSERT_TRUE(host->OpenEditor(&window)) << request;
        EXPECT_GT(Look().Width(), 600) << request;
        host = Open(GetParam());
    }
    EXPECT_GT(refusals, 50);
}

// A list of choices is open, or a question waits for its answer. The host closes the editor within their
// event loops.
TEST_P(EditorInHostTests, ClosesWhileAListOrAQuestionIsOpen) {
    const std::function<void()> endings[] = {[&] { host->CloseEditor(); }, [&] { host.reset(); }};
    const std::function<void()> openings[] = {
        [&] { User().Click(On(Find("Filter mode"))); },
        [&] {
            RBandPanel& panel = GetBandPanel();
            for (const RButton* const button : panel.GetCaptionButtons())
                if (button->GetName() == "reset") return User().Click(On(*button));
        }};
    for (const auto& open : openings)
        for (const auto& end : endings) {
            if (!host) host = Open(GetParam());
            host->OpenEditor(&window);
            int32_t shownCount = 0;
            User().Later([&] {
                shownCount = CountShownWindows();
                end();
            });
            open();
            EXPECT_EQ(shownCount, 2);
            EXPECT_EQ(CountShownWindows(), 0);
        }
    host = Open(GetParam());
}

// Some keys come from the host, some from the system, and some from both.
TEST_P(EditorInHostTests, ValuesCanBeTypedEvenIfTheHostHasShortcuts) {
    host->OpenEditor(&window);
    EXPECT_FALSE(host->PressKey(u'6', 0)) << "nobody types yet";
    ClickText(Find("Feedback"));
    EXPECT_TRUE(host->PressKey(u'-', 0));
    User().Advance(50);
    User().Type("6");
    User().Advance(50);
    EXPECT_TRUE(host->PressKey(u'6', 0));
    User().Type("6");
    User().Advance(50);
    constexpr int32_t back = 1, enter = 4;
    EXPECT_TRUE(host->PressKey(0, back));
    User().Advance(50);
    EXPECT_TRUE(host->PressKey(0, enter));
    EXPECT_TRUE(host->PressKey(0, enter, false));
    User().Advance(50);
    EXPECT_EQ(CountShownWindows(), 1);
    const RString text = host->GetParameterText(FindIndex("Band 1 - Tap 1 - Feedback"));
    EXPECT_EQ(text.SubString(0, 3), "-6.") << text.ConvertToUTF8();
    EXPECT_FALSE(host->PressKey(u'6', 0));
}

// Keys that the list doesn't use are the host's shortcuts. Some hosts also let the system send the keys that
// it has used.
TEST_P(EditorInHostTests, KeysThatAnOpenListDoesNotUseGoBackToTheHost) {
    constexpr int32_t enter = 4, home = 10, down = 12;
    const int32_t index = FindIndex("Band 1 - Tap 1 - Mode");
    host->SetParameter(index, 1);
    host->Process({}, {}, 0);
    host->OpenEditor(&window);
    User().Later([&] {
        EXPECT_FALSE(host->PressKey(u's', 0));
        EXPECT_TRUE(host->PressKey(0, home));
        EXPECT_TRUE(host->PressKey(0, down));
        User().Key(RKey::Down);
        User().Advance(50);
        EXPECT_TRUE(host->PressKey(0, enter));
    });
    User().Click(On(Find("Mode")));
    EXPECT_EQ(host->GetParameterText(index), RString("Classic")) << "the second of three";
}

TEST_P(EditorInHostTests, RebuildsItselfWhenTheUserChoosesAnotherMode) {
    host->onEditorSize = [](PluginHost::Size) { return true; };
    host->OpenEditor(&window);
    User().Move(On(Find("Feedback")));
    User().Press();
    User().Move(User().GetCursorScreenPosition() - RPoint{0, 9});
    RConfiguration::SetEditorMode(REditorMode::Sliders);
    auto& editor = dynamic_cast<RCustomEditor&>(Window());
    editor.Rebuild();
    EXPECT_TRUE(host->held.empty());
    EXPECT_TRUE(dynamic_cast<RTracker*>(&Find("Feedback")));
    EXPECT_EQ(Look().Size(), editor.GetSize());

    editor.SetSize({900, 800});
    editor.StoreSizeAsDefault();
    host = Open(GetParam());
    EXPECT_EQ(host->GetEditorSize(), (PluginHost::Size{900, 800}));
}

TEST_P(EditorInHostTests, TakesTheSizeThatTheHostSets) {
    auto* const vst3 = dynamic_cast<Vst3Host*>(host.get());
    if (!vst3) GTEST_SKIP() << "VST 2 hosts give none";
    host->OpenEditor(&window);
    const PluginHost::Size least = vst3->ResizeEditor({1, 1});
    EXPECT_GT(least.width, 100);
    for (const PluginHost::Size size : {least, PluginHost::Size{1200, 900}, least}) {
        EXPECT_EQ(vst3->ResizeEditor(size), size);
        EXPECT_EQ(host->GetEditorSize(), size);
        EXPECT_EQ(Look().Size(), (RSize{size.width, size.height}));
    }

    // Some hosts don't ask whether the editor can be so small. The next window must be large enough again.
    Vst3::ViewRect tiny{0, 0, 1, 1};
    vst3->MakeView()->onSize(&tiny);
    EXPECT_EQ(host->GetEditorSize(), (PluginHost::Size{1, 1}));
    host->CloseEditor();
    EXPECT_EQ(host->GetEditorSize(), least);
    host->OpenEditor(&window);
    EXPECT_EQ(User().GetWindowRect(Window()).Size(), (RSize{least.width, least.height}));
}

// The sound must never wait for a window, and windows must not wait for a host that loads on another thread.
TEST_P(EditorInHostTests, OpensAndClosesWhileSoundRunsAndStatesLoad) {
    const int32_t index = FindIndex("Band 1 - Tap 1 - Feedback");
    std::vector<std::string> states;
    std::vector<RBitmap> looks;
    for (const double value : {0.2, 0.9}) {
        host->SetParameter(index, value);
        host->Process({}, {}, 0);
        states.push_back(host->SaveState());
        host->OpenEditor(&window);
        looks.push_back(Look());
        host->CloseEditor();
    }
    ASSERT_FALSE(AreEqual(looks[0], looks[1]));

    host->Start(48000, 64);
    std::atomic<bool> shallEnd = false;
    std::atomic<int32_t> loads = 0;  // begun and ended ones; while this is odd, blocks are silent
    int32_t droppedBlocks = 0;
    std::thread sound([&] {
        while (!shallEnd) {
            std::vector<float> samples(64, 0.5f);
            const int32_t before = loads;
            host->Process({samples.data(), samples.data()}, {samples.data(), samples.data()}, 64);
            droppedBlocks += samples[63] == 0 && before % 2 == 0 && before == loads;
            RSleep(1);
        }
    });
    for (size_t round = 0; round < 100; ++round) {
        std::thread loader([&] {
            if (round % 10 != 0) return;
            ++loads;
            EXPECT_TRUE(host->LoadState(states[round / 10 % 2]));
            ++loads;
        });
        EXPECT_TRUE(host->OpenEditor(&window));
        loader.join();
        EXPECT_TRUE(ChangesTo(looks[round / 10 % 2])) << round;
        host->CloseEditor();
    }
    shallEnd = true;
    sound.join();
    EXPECT_EQ(droppedBlocks, 0);
    EXPECT_EQ(RWindow::GetAll().size(), 1u);
}

// The threads create the first editor, together with everything that all editors share.
TEST(EditorThreadTests, SeveralThreadsMayAskForTheSizeAtOnce) {
    const TestDisk disk;
    for (int32_t round = 0; round < 10; ++round) {
        std::atomic<int32_t> readyCount = 0;
        std::vector<std::jthread> threads;
        for (int32_t number = 0; number < 3; ++number)
            threads.emplace_back([&, format = number == 0 ? Format::Vst2 : Format::Vst3] {
                const auto host = Open(format);
                for (++readyCount; readyCount < 3;)
                    std::this_thread::yield();
                EXPECT_GE(host->GetEditorSize().width, 620);
                int window = 0;
                EXPECT_TRUE(host->OpenEditor(&window));
                host->CloseEditor();
            });
    }
}

// A menu may be open when the host deletes the last plug-in, and with it the window system that all windows
// share.
TEST(LastPluginTests, IsDeletedUnderAnOpenMenu) {
    const TestDisk disk;
    for (const Format format : {Format::Vst2, Format::Vst3, Format::Vst2}) {
        std::unique_ptr<PluginHost> host;
        {
            const RModuleReference module;
            RGetModule()->windows = std::make_shared<RWindows>(std::make_unique<ROffscreenWindowSystem>());
            host = Open(format);
        }
        int window = 0;
        ASSERT_TRUE(host->OpenEditor(&window));
        {
            const RGUILock lock;  // like a call by the system
            auto& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
            user.Later([&] {
                host.reset();
                EXPECT_EQ(RGetModule(), nullptr);
            });
            RControl& editor = *RWindow::GetAll().front();
            RMenu menu(&editor);
            menu.AddItem("One");
            EXPECT_EQ(menu.Ask(), std::nullopt);
        }
        EXPECT_FALSE(RWindows::Exist());
        EXPECT_TRUE(RWindow::GetAll().empty());
    }
}

INSTANTIATE_TEST_SUITE_P(, EditorInHostTests, testing::Values(Format::Vst2, Format::Vst3),
                         [](const auto& test) { return test.param == Format::Vst2 ? "Vst2" : "Vst3"; });

}  // namespace
