#include "gui/editors/equalizer/RAddEqualizer.h"

#include "dsp/filters/RValueQ.h"
#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/values/RValueButton.h"
#include "gui/editors/equalizer/REqualizerCurve.h"
#include "gui/editors/equalizer/REqualizerPoints.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RFrequencyAreasGraph.h"
#include "gui/graphs/RGraphEditor.h"
#include "values/RUnitText.h"
#include "values/RUnitValues.h"

namespace {

// Shows the named parts of the spectrum that are stored with the equalizer.
void AddAreas(RGraphEditor& editor, const REqualizerBase& equalizer) {
    const auto areas = std::make_shared<RFrequencyAreas>();
    auto& graph = editor.Add<RFrequencyAreasGraph>("areas", *areas);
    RUpdateOnRefresh(graph, [areas, &graph, &equalizer] {
        RXMLItem stored = [&] {
            const RSynchronizerLock guard(equalizer.lock);
            return equalizer.areas;
        }();
        if (areas->areas.empty() && stored.GetSubItems().empty()) return;
        areas->Store(RStoreContext::Load(stored));
        graph.Invalidate();
    });
}

// Adds a column for each band: a button that shows its type and opens its window, and its values.
void AddBandList(RControl& list, REqualizerBase& equalizer, REqualizerPoints& points) {
    using BandPoint = REqualizerBase::BandPoint;
    auto& grid = list.AddLayout<RLayoutGrid>(REqualizerBase::bandCount);
    const auto getBand = [&equalizer](size_t index) {
        const RSynchronizerLock guard(equalizer.lock);
        return equalizer.bands[index];
    };
    for (size_t index = 0; index < REqualizerBase::bandCount; ++index) {
        auto& button = list.Add<RButton>("Band" + RString::FromUnsigned(index + 1));
        grid.AddControl(button);
        button.onClick.Connect(
            &points, [index](REqualizerPoints& self) { self.OpenBand(static_cast<int32_t>(index)); });
        RUpdateOnRefresh(button, [=, &button, shown = std::optional<RFilterType>()]() mutable {
            const RFilterType type = getBand(index).type;
            if (std::exchange(shown, type) != type)
                button.SetContent(
                    RContentDataRef({.image = button.GetStyle().GetPicture(RGetTypePicture(type))}));
        });
    }
    const auto addNumbers = [&](const RString& name, const auto& makeValue, double BandPoint::*field,
                                int32_t kind, bool (*isUsed)(RFilterType)) {
        for (size_t index = 0; index < REqualizerBase::bandCount; ++index) {
            const std::shared_ptr<RValue> value = makeValue();
            auto& control = list.Add<RValueButton>(name + RString::FromUnsigned(index + 1), value);
            grid.AddControl(control);
            const auto set = [=, &equalizer, &points](double number) {
                {
                    const RSynchronizerLock guard(equalizer.lock);
                    equalizer.bands[index].*field = number;
                }
                equalizer.OnBandControlChanged(static_cast<int32_t>(index), kind, kind);
                points.PostChangeEvent();
            };
            RBind(control, *value, {[=] { return getBand(index).*field; }, set}).EnableWhile([=] {
                const BandPoint band = getBand(index);
                return band.enabled && isUsed(band.type);
            });
        }
    };
    addNumbers(
        "Frequency", [] { return std::make_shared<RValueFrequencyLog>(); }, &BandPoint::x,
        REqualizerParameters::Frequency, [](RFilterType) { return true; });
    addNumbers("Gain", &RMakeBandGain, &BandPoint::y, REqualizerParameters::Gain, &RHasGain);
    addNumbers(
        "Q", [] { return std::make_shared<RValueQ>(); }, &BandPoint::qPosition, REqualizerParameters::Q,
        &RHasWidth);
}

}  // namespace

RGraphEditor& RAddEqualizer(RControl& parent, REqualizerProcessor& equalizer,
                            const REqualizerOptions& options) {
    auto& editor = parent.Add<RGraphEditor>("EqEditor");
    editor.SetHelp(RTranslate(
        "<name>Equalizer shape graph</name> defines the frequency response. You can use it to edit each eq "
        "band or you can use the separate editors underneath. Double-click on a band point to enable or "
        "disable it. Click using the right mouse button on a band point to edit additional settings."));
    editor.x = RGraphAxis::ForFrequencies();
    editor.y = {.minimum = -24, .maximum = 24, .toText = &RGraphDecibelText};
    editor.y.AddMarks(6, "{0} dB");

    AddAreas(editor, equalizer);
    auto& curve = editor.Add<REqualizerCurve>("curve", equalizer);
    auto& points = editor.Add<REqualizerPoints>("points", equalizer, options);
    points.onChange.Connect(&curve, &REqualizerCurve::Actualise);
    points.onChange.Forward(editor.onChange);
    if (options.bandList) AddBandList(*options.bandList, equalizer, points);
    return editor;
}
