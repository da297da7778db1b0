#include "gui/editors/equalizer/RAddEqualizer.h"

#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/editors/equalizer/REqualizerCurve.h"
#include "gui/editors/equalizer/REqualizerPoints.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RAreasGraph.h"
#include "gui/graphs/RGraphEditor.h"

namespace {

// The names for parts of the spectrum that are stored with the equalizer.
void AddAreas(RGraphEditor& editor, const REqualizerBase& equalizer) {
    const auto areas = std::make_shared<RAreas>();
    auto& graph = editor.Add<RAreasGraph>("areas", *areas);
    RKeepShown(graph, [areas, &graph, &equalizer] {
        RXMLItem stored = [&] {
            const RSynchronizerLock guard(equalizer.lock);
            return equalizer.areas;
        }();
        if (areas->areas.empty() && stored.GetSubItems().empty()) return;
        areas->Store({false, &stored});
        graph.Invalidate();
    });
}

}  // namespace

RGraphEditor& RAddEqualizer(RControl& parent, REqualizerProcessor& equalizer) {
    auto& editor = parent.Add<RGraphEditor>("EqEditor");
    editor.SetHelp(RTranslate(
        "<name>Equalizer shape graph</name> defines the frequency response. You can use it to edit each eq "
        "band or you can use the separate editors underneath. Double-click on a band point to enable or "
        "disable it. Click using the right mouse button on a band point to edit additional settings."));
    editor.x = RGraphAxis::OfFrequencies();
    editor.y = {
        .minimum = -24, .maximum = 24, .toText = [](double gain) { return RFormat("{+0.2} dB", gain); }};
    editor.y.AddMarks(6, "{0} dB");

    AddAreas(editor, equalizer);
    auto& curve = editor.Add<REqualizerCurve>("curve", equalizer);
    auto& points = editor.Add<REqualizerPoints>("points", equalizer);
    points.onChange.Connect(&curve, &REqualizerCurve::Actualise);
    points.onChange.Forward(editor.onChange);
    return editor;
}
