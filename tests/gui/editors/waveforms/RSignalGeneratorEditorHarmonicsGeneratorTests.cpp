#include "gui/editors/waveforms/RSignalGeneratorEditorHarmonicsGenerator.h"

#include <cmath>

#include "Repeat.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/editors/waveforms/SaveTone.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/styles/RTexturedStyle.h"
#include "module/RModuleReference.h"
#include "streams/TestDisk.h"

namespace {

class HarmonicsGeneratorTests : public ControlTest {
protected:
    HarmonicsGeneratorTests() {
        generator.mode = RSignalGeneratorMode::Harmonics;
        generator.ComputeTable();
    }
    using Window = RSignalGeneratorEditorHarmonicsGenerator;

    // Waits for a busy disk, and returns the length of the sound in frames.
    int32_t AwaitSound() {
        const RAudioSample& sound = generator.harmonics.GetSourceSample();
        for (int32_t waited = 0; sound.IsEmpty() && waited < 20000; ++waited) {
            user.Settle();
            RSleep(1);
        }
        return sound.GetLength();
    }
    RString GetReport(const Window& window) const {
        return static_cast<REdit*>(Find(window, "Log"))->GetText();
    }

    const TestDisk disk;
    RSignalGenerator generator;
    int32_t changes = 0;
    const RWaveformEdit edit{generator, [this] { ++changes; }};
};

}  // namespace

TEST_F(HarmonicsGeneratorTests, EachSettingChangesTheHarmonics) {
    Window window(nullptr, edit, REditorMode::Sliders);
    window.ShowWindow();
    EXPECT_EQ(changes, 0);  // opening the window changes nothing
    Click(*Find(window, "NewSeed"));
    for (const RString& name : {RString("Harmonicity"), RString("Fullness"), RString("Harmonize")}) {
        SCOPED_TRACE(name);
        const RSignalGenerator::Cycle before = generator.GetTable();
        changes = 0;
        dynamic_cast<RControlValue*>(Find(window, name))->SetRelativeValue(0.3);
        user.Settle();
        EXPECT_EQ(changes, 1);
        EXPECT_NE(generator.GetTable(), before);
    }
}

// The disk is slow. Meanwhile, the user may close the window or load another sound.
TEST_F(HarmonicsGeneratorTests, TheSoundOfAPresetMayBeLoadedLate) {
    RDiskTask::UseForTests(0);
    const std::shared_ptr<void> last(nullptr, [](void*) { RDiskTask::UseForTests({}); });
    SaveTone(disk / "tone.wav", 110);
    generator.harmonics.sampleFilePath = disk / "tone.wav";
    { const Window closed(nullptr, edit, REditorMode::Sliders); }
    Window window(nullptr, edit, REditorMode::Sliders);
    window.ShowWindow();
    EXPECT_EQ(AwaitSound(), 22050);
    EXPECT_EQ(changes, 0);
}

// Only the thread sanitizer notices whether both use a setting at once.
TEST_F(HarmonicsGeneratorTests, OpensWhileAHostLoadsAnotherSong) {
    const std::jthread host = Repeat([&](int32_t round) {
        RXMLItem song;
        song.GetOrCreateSubItem("Harmonics")->SetAttribute("SampleFilePath", RString::FromInteger(round));
        generator.Load(song);
    });
    for (int32_t round = 0; round < 30; ++round)
        const Window window(nullptr, edit, REditorMode::Sliders);
}

// The path comes with a preset, which anybody may have made. Opening a file on another machine would log on
// there.
TEST_F(HarmonicsGeneratorTests, OpensNoFilesOfOtherMachinesByItself) {
    const RString path = disk / "tone.wav";
    SaveTone(path, 110);
    for (const RString& remote : {RString("\\\\host\\share\\tone.wav"), RString("\\??\\UNC\\host\\tone.wav"),
                                  RString("missing.wav")}) {
        generator.harmonics.sampleFilePath = remote;
        const Window window(nullptr, edit, REditorMode::Sliders);
        EXPECT_TRUE(generator.harmonics.GetSourceSample().IsEmpty()) << remote;
        EXPECT_EQ(generator.harmonics.sampleFilePath, remote);
    }
    generator.harmonics.sampleFilePath = path;
    Window window(nullptr, edit, REditorMode::Sliders);
    window.ShowWindow();
    EXPECT_EQ(AwaitSound(), 22050);
    EXPECT_EQ(changes, 0);

    // The line shows the position that is analyzed.
    const auto& graph = static_cast<const RGraphEditor&>(*Find(window, "Sample"));
    const auto at = [&](double place) {
        return graph.GetScreenPosition() + RPoint{graph.x.ToWholePixel(place), graph.y.ToWholePixel(0)};
    };
    user.Move(at(generator.harmonics.samplePosition));
    user.Press();
    user.Move(at(0.5));
    user.Release();
    EXPECT_NEAR(generator.harmonics.samplePosition, 0.5, 0.01);
    EXPECT_GT(changes, 0);
    EXPECT_NEAR(generator.harmonics.magnitudes[0], 1, 0.01);
    EXPECT_NEAR(generator.harmonics.magnitudes[2], std::sqrt(0.5), 0.02);
    EXPECT_LT(generator.harmonics.magnitudes[1], 0.1);
    EXPECT_GE(GetReport(window).FindNoCase("110"), 0) << GetReport(window);
}

// The left channel is drawn upwards, and the right one downwards.
TEST_F(HarmonicsGeneratorTests, EachChannelHasItsOwnColor) {
    RAudioSample sound;
    sound.SetSize(2, 22050);
    std::fill_n(sound.GetChannel(0), sound.GetLength(), 0.5f);
    std::fill_n(sound.GetChannel(1), sound.GetLength(), -0.5f);
    generator.harmonics.SwapSourceSample(sound);
    const RModuleReference module;
    const auto colored = RTexturedStyle::OpenForUser();
    Window window(nullptr, edit, REditorMode::Sliders);
    window.SetStyle(colored.get());
    window.ShowWindow();
    const auto& graph = static_cast<const RGraphEditor&>(*Find(window, "Sample"));
    const RBitmap shown = user.TakeSnapshot(window);
    const auto getInk = [&](double level) {
        const RPoint place =
            graph.GetWindowPosition() + RPoint{graph.x.ToWholePixel(0.1), graph.y.ToWholePixel(level)};
        return *shown.At(place.x, place.y);
    };
    const RColor left = getInk(0.5), right = getInk(-0.5);
    EXPECT_GT(left.blue, left.red);
    EXPECT_GT(right.red, right.blue);
}
