#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/presets/PresetTest.h"

namespace {

class REnvelopePresetsTests : public PresetTest {
protected:
    REnvelopePresetsTests() {
        envelope.AppendEndPoints(0, 1);
        control.SetEnvelope(&envelope, nullptr);
        window.ShowWindow();
    }

    REnvelope envelope;
    REnvelopeEditorControl& control = window.Add<REnvelopeEditorControl>("shape");
};

TEST_F(REnvelopePresetsTests, PresetsThatFitTheGraphAreListedByTheirCurves) {
    const REnvelope first = envelope;
    Press(control, "presetbutton");
    PressButton("listbox", "add");  // these presets have no names
    envelope.points[0].y = 0.5;
    control.GetGraph()->Actualise();
    Press(control, "presetnext");
    EXPECT_EQ(envelope, first);

    Press(control, "presetbutton");
    EXPECT_EQ(GetList("listbox").GetCount(), 1);
    EXPECT_FALSE(GetList("listbox").GetItems()[0]->GetContent().IsEmpty());
    envelope.maxY = 24;
    control.GetGraph()->Actualise();
    Press(control, "presetbutton");
    EXPECT_EQ(GetList("listbox").GetCount(), 0);
}

}  // namespace
