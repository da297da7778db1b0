#include "gui/editors/waveforms/RAudioImageGraph.h"

#include "gui/controls/ControlTest.h"
#include "gui/graphs/RGraphEditor.h"

namespace {

// Another thread empties the sound while the graph waits for the lock.
struct EmptyingLock final : RSynchronizer {
    explicit EmptyingLock(RAudioSample& lockedSound) : sound(lockedSound) {}
    int32_t Lock(int32_t) override {
        RAudioSample empty;
        sound.SwapSound(empty);
        return 0;
    }
    void Unlock() override {}

    RAudioSample& sound;
};

}  // namespace

using RAudioImageGraphTests = ControlTest;

TEST_F(RAudioImageGraphTests, ASoundMayBeReplacedByAnEmptyOneAtAnyTime) {
    for (const bool isPeriod : {false, true}) {
        RAudioSample sound;
        sound.SetFormat(1, 44100, 100, true);
        EmptyingLock lock(sound);
        RWindow window(nullptr, "window", {});
        auto& editor = window.Add<RGraphEditor>("editor");
        editor.minimalClientSize = {200, 100};
        window.SetClientControl(&editor);
        editor.Add<RAudioImageGraph>("sound", sound, lock).isPeriod = isPeriod;
        window.ShowWindow();
        user.TakeSnapshot(window);
        EXPECT_TRUE(sound.IsEmpty());
    }
}
