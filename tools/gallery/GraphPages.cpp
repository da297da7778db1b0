#include "Pages.h"

#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/graphs/RBandGraph.h"
#include "gui/graphs/RFrequencyAreasGraph.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RLineGraphVertical.h"
#include "gui/graphs/RPeakMeter.h"
#include "gui/graphs/RVector2DEditor.h"
#include "values/RLogFrequency.h"
#include "values/RUnitValues.h"
#include "values/RValueNumber.h"

namespace {

void FillBands(RControl& page) {
    auto& editor = page.Add<RGraphEditor>("bands", RStretch());
    editor.minimalClientSize = {540, 168};
    editor.x = RGraphAxis::ForFrequencies();
    editor.y.AddMarks(0.25, "{0} dB", 48, -24);
    page.AddLayout<RLayoutVertical>().AddControl(editor);

    auto& graph = editor.Add<RBandGraph>("graph");
    graph.toggles = {"MultiBandMute", "MultiBandSolo", "MultiBandBypass"};
    for (const double limit : {121.0, 350.0, 1000.0, 3000.0, 8000.0})
        graph.model.limits.push_back(std::make_shared<RValueFrequencyLog>(RToLogFrequency(limit)));
    constexpr RColor colors[] = {{100, 0, 100, 255}, {0, 0, 100, 255}, {0, 100, 0, 255}, {100, 0, 0, 255}};
    for (const double gain : {0.0, -4.0, 6.0, 3.0, -2.0, 0.0}) {
        auto value = std::make_shared<RValueNumber<double>>(gain, -24.0, 24.0);
        value->format = "{+0.2} dB";
        const size_t band = graph.model.bands.size();
        graph.model.bands.push_back({std::move(value), colors[band % 4], {false, band == 2, false}});
    }
    graph.selected = 2;
    graph.onHandleClick.Connect(&graph, [](RBandGraph& clicked, const ROnGraphClickParams& params) {
        const auto [kind, band, toggle] = params.handle;
        clicked.selected = clicked.GetSelection(params).value_or(clicked.selected);
        if (kind == RBandModel::Toggle)
            clicked.model.bands[static_cast<size_t>(band)].toggles[static_cast<size_t>(toggle)].flip();
        clicked.Actualise();
    });
}

void FillMeters(RControl& page) {
    // The levels of the left and the right channel, from silence to clipping.
    using Levels = std::array<RPeakLevel, 2>;
    const auto make = [&](double left, double right) -> Levels& {
        auto& levels = Keep<Levels>(page);
        for (RPeakLevel& level : levels)
            level.Prepare(1000);
        for (const double peak : {1.0, 0.4}) {  // first loud, then softer
            levels[0].Add(left * peak, 400);
            levels[1].Add(right * peak, 400);
        }
        return levels;
    };
    auto& row = page.AddLayout<RLayoutHorizontal>();
    for (const bool isLarge : {false, true}) {
        auto& meters = page.Add<RPeakMeters>(isLarge ? RString("large") : RString("small"), 2, isLarge);
        meters.AddScale(false);
        if (!isLarge) {
            for (const double peak : {0.3, 0.5, 1.1})
                meters.AddMeter(RString::FromInteger(static_cast<int64_t>(peak * 10)),
                                make(peak, peak * 0.8));
            meters.AddMeter("8", make(0, 0)).SetSelected(true);
        }
        meters.AddSpace(8);
        meters.AddMeter("In", make(0.7, 0.6));
        if (isLarge) meters.AddMeter("Side", make(0, 0));
        meters.AddMeter("Out", make(0.98, 0.9));
        meters.AddScale(true);
        if (isLarge) meters.AddMeter("R", make(0.5, 0.3), RPeakMeter::ReductionInDecibels);
        if (isLarge) meters.AddReductionScale(true);
        meters.minimalClientSize.height = 168;
        row.AddControl(meters);
    }
}

void FillSpectrum(RControl& page) {
    auto& areas = Keep<RFrequencyAreas>(page);
    const std::tuple<const char*, double, double, RColor> names[] = {{"Bass", 60, 250, {200, 80, 0, 100}},
                                                                     {"Voice", 200, 3500, {0, 120, 200, 100}},
                                                                     {"Air", 9000, 18000, {80, 160, 0, 100}}};
    for (const auto& [name, from, to, color] : names) {
        RFrequencyAreas::Area& area = areas.areas.emplace_back();
        area.name = RString::FromStaticText(name);
        area.minimum = RToLogFrequency(from);
        area.maximum = RToLogFrequency(to);
        area.color = color;
        area.row = from == 200;
    }
    auto& editor = page.Add<RGraphEditor>("spectrum");
    editor.minimalClientSize = {420, 160};
    editor.x = RGraphAxis::ForFrequencies();
    editor.y = {.minimum = -24, .maximum = 24, .toText = RGraphDecibelText};
    editor.y.AddMarks(6, "{0} dB");
    editor.right.emplace();
    editor.right->AddMarks(0.5, "{0}%", 100);
    editor.showsPointer = true;
    editor.Add<RFrequencyAreasGraph>("areas", areas);
    editor.Add<RLineGraphVertical>("line", std::make_shared<RValueFrequencyLog>(3.3)).isBold = true;
    auto& vector = page.Add<RVector2DEditor>("vector");
    vector.SetValue({3, -4});
    vector.layoutRatio = {};
    auto& row = page.AddLayout<RLayoutHorizontal>();
    row.AddControl(editor);
    row.AddControl(vector);
}

constexpr Page pages[] = {{"spectrum", FillSpectrum}, {"bands", FillBands}, {"meters", FillMeters}};

}  // namespace

std::span<const Page> GetGraphPages() {
    return pages;
}
