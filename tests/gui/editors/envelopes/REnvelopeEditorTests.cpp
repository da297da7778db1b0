#include "gui/editors/envelopes/REnvelopeEditor.h"

#include "gui/editors/envelopes/EnvelopeTest.h"

namespace {

class REnvelopeEditorTests : public EnvelopeTest {
protected:
    // Opens the envelope in a dialog, lets the user work, and then clicks the button `answer`.
    void Edit(const std::function<void(REnvelopeEditor&)>& work, const RString& answer) {
        REnvelopeEditor dialog(&window, "shape", "Shape", envelope, &lock);
        dialog.onChange.Connect(&dialog, [this](REnvelopeEditor&) { heard = envelope; });
        user.Later([&] {
            work(dialog);
            Click(*ControlTest::Find(dialog, answer));
        });
        dialog.ShowModal();
    }
    static REnvelopeModel& GetModel(const REnvelopeEditor& dialog) {
        return static_cast<REnvelopeGraph*>(ControlTest::Find(dialog, "envelope"))->model;
    }
    static void Change(const REnvelopeEditor& dialog) {
        GetModel(dialog).Select(true);
        GetModel(dialog).ChangeSettings([](REnvelope& shown) { shown.points[1].y = 0.9; });
        ControlTest::Find(dialog, "envelope")->Actualise();
    }

    RLock lock;
    REnvelope heard;  // the envelope that a listener of the dialog has received last
};

}  // namespace

TEST_F(REnvelopeEditorTests, CancelBringsTheOldEnvelopeBack) {
    const REnvelope before = envelope;
    Edit(&Change, "okbutton");
    EXPECT_EQ(envelope.points[1].y, 0.9);
    EXPECT_EQ(heard, envelope);

    envelope = before;
    Edit(&Change, "cancelbutton");
    EXPECT_EQ(envelope, before);
    EXPECT_EQ(heard, before);

    heard = {};
    Edit([](REnvelopeEditor&) {}, "cancelbutton");
    EXPECT_EQ(heard, REnvelope()) << "without an edit, nothing has changed";
}

TEST_F(REnvelopeEditorTests, CancelLeavesAnotherSongAlone) {
    bool isLoaded = false;
    RStaleAnswerGuard::Set(window, [&] { return [&] { return !isLoaded; }; });
    Edit(
        [&](REnvelopeEditor& dialog) {
            Change(dialog);
            isLoaded = true;
        },
        "cancelbutton");
    EXPECT_EQ(envelope.points[1].y, 0.9);
}

TEST_F(REnvelopeEditorTests, PresetButtonsAreInItsCaption) {
    const REnvelopeEditor dialog(&window, "shape", "Shape", envelope, &lock);
    ASSERT_FALSE(dialog.GetCaptionButtons().empty());
    EXPECT_EQ(dialog.GetCaptionButtons().front()->GetName(), RString("presetbutton"));
}

// A list of targets does this with the curve of the selected one.
TEST_F(REnvelopeEditorTests, CanShowOneEnvelopeAfterAnother) {
    auto& control = window.Add<REnvelopeEditorControl>("shape");
    EXPECT_FALSE(control.IsEnabled());
    REnvelope other;
    other.minY = -1;
    other.AppendEndPoints(0, 0);
    control.SetEnvelope(&other, nullptr);
    EXPECT_TRUE(control.IsEnabled());
    EXPECT_EQ(control.GetGraph()->model.GetEnvelope(), other);
    control.SetEnvelope(&envelope, nullptr);
    EXPECT_EQ(control.GetGraph()->model.GetEnvelope(), envelope);
    control.SetEnvelope(nullptr, nullptr);
    EXPECT_FALSE(control.GetGraph());
    EXPECT_FALSE(control.IsEnabled());
}
