#include "Pages.h"

#include <cmath>
#include <numbers>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/editors/colors/RColorDialog.h"
#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/editors/equalizer/RAddEqualizer.h"
#include "gui/editors/equalizer/REqualizerBandWindow.h"
#include "gui/editors/modulation/RADSREditor.h"
#include "gui/editors/modulation/RDynamicsProcessorAdvancedSettings.h"
#include "gui/editors/modulation/RMIDIResetProcessorEditor.h"
#include "gui/editors/steps/RStepSequencerEditor.h"
#include "gui/editors/waveforms/RSignalGeneratorEditor.h"
#include "gui/editors/waveforms/RSignalGeneratorEditorAdvanced.h"
#include "gui/editors/waveforms/RSignalGeneratorEditorHarmonicsGenerator.h"
#include "gui/graphs/RGraphEditor.h"

namespace {

REnvelope& KeepEnvelope(RControl& page) {
    auto& envelope = Keep<REnvelope>(page);
    envelope.AppendEndPoints(0, 1);
    REnvelopePoint middle;
    middle.x = 0.5;
    middle.y = 0.7;
    middle.smoothX1 = middle.smoothX2 = 0.1;
    envelope.points.insert(envelope.points.begin() + 1, middle);
    envelope.points[0].c = 0.3;
    return envelope;
}

// Fills the whole page with a single control.
template <class Control, class... Arguments>
Control& FillWith(RControl& page, const RString& name, Arguments&&... arguments) {
    auto& control = page.Add<Control>(name, std::forward<Arguments>(arguments)...);
    page.AddLayout<RLayoutVertical>().AddControl(control);
    return control;
}

void FillEnvelope(RControl& page) {
    FillWith<REnvelopeEditorControl>(page, "envelope", &KeepEnvelope(page));
}

std::unique_ptr<RWindow> MakeCustomShape(RWindow& owner) {
    REnvelope& envelope = KeepEnvelope(owner);
    envelope.minY = -1;
    return std::make_unique<REnvelopeEditor>(&owner, RString("signalenvelopeeditor"),
                                             RTranslate("Edit signal shape"), envelope, nullptr);
}

void FillWaveform(RControl& page) {
    auto& generator = Keep<RSignalGenerator>(page);
    generator.stepDepth = 0.35;
    generator.smoothness = 0.1;
    generator.ComputeTable();
    FillWith<RSignalGeneratorEditor>(page, "waveform", generator, REditorMode::Knobs)
        .SetCaption(RTranslate("Modulator shape"), RCaptionType::Normal);
}

void FillHarmonics(RControl& page) {
    auto& generator = Keep<RSignalGenerator>(page);
    generator.harmonics.seed = 7;
    generator.AnalyzeSamplePitch();
    generator.mode = RSignalGeneratorMode::Harmonics;
    generator.ComputeTable();
    FillWith<RSignalGeneratorEditor>(page, "harmonics", generator, REditorMode::Knobs);
}

void FillADSR(RControl& page) {
    auto& adsr = Keep<RADSR>(page);
    adsr.delay = 0.02;
    adsr.attack = 0.12;
    adsr.decay = 0.25;
    adsr.release = 0.4;
    adsr.attackShape = adsr.releaseShape = -0.4;
    adsr.ComputeEnvelope();
    FillWith<RADSREditor>(page, "adsr", adsr, REditorMode::Knobs)
        .SetCaption(RTranslate("Shape"), RCaptionType::Small);
}

struct Notes final : RMIDIResetProcessor {
    void PerformReset() override {}
};

void FillNotes(RControl& page) {
    auto& notes = Keep<Notes>(page);
    notes.isEnabled = true;
    FillWith<RMIDIResetProcessorEditor>(page, "notes", notes, REditorMode::Knobs);
}

// The editor as a narrow column, with its graph beside it.
void FillNarrowADSR(RControl& page) {
    auto own = std::make_unique<RADSR>();
    own->customShape = true;
    FillWith<RADSREditor>(page, "adsr", std::move(own), REditorMode::Sliders,
                          RADSRLook{.isNarrow = true, .hasGraphBeside = true, .captionedControl = &page});
}

std::unique_ptr<RWindow> MakeNotes(RWindow& owner) {
    return std::make_unique<RMIDIResetProcessorWindow>(&owner, Keep<Notes>(owner), REditorMode::Sliders);
}

std::unique_ptr<RWindow> MakeSteps(RWindow& owner) {
    auto& generator = Keep<RSignalGenerator>(owner);
    RStepSequence& steps = generator.steps;
    steps.baseLowest = false;
    steps.values = {1, 0.35f, -0.6f, 0.8f, 0.2f, -1, -0.3f, 0.55f};
    steps.types = {0, 1, 1, 0, 5, 0, 3, 3};
    return std::make_unique<RStepSequencerEditor>(&owner, RString("steps"), generator, ROnFieldEdit());
}

std::unique_ptr<RWindow> MakeShapeSettings(RWindow& owner) {
    return std::make_unique<RSignalGeneratorEditorAdvanced>(
        &owner, Keep<RWaveformEdit>(owner, RWaveformEdit{Keep<RSignalGenerator>(owner)}));
}

// The sample that it analyzes is a tone that fades out.
std::unique_ptr<RWindow> MakeHarmonicsGenerator(RWindow& owner) {
    auto& generator = Keep<RSignalGenerator>(owner);
    RAudioSample tone;
    tone.SetSize(1, 22050);
    for (int32_t frame = 0; frame < tone.GetLength(); ++frame) {
        const double phase = 2 * std::numbers::pi * 110 * frame / tone.rate;
        const double level = std::exp(-frame / 8000.0);
        tone.GetChannel(0)[frame] =
            static_cast<float>(level * (0.6 * std::sin(phase) + 0.3 * std::sin(3 * phase)));
    }
    generator.harmonics.SwapSourceSample(tone);
    generator.AnalyzeSamplePitch();
    return std::make_unique<RSignalGeneratorEditorHarmonicsGenerator>(
        &owner, Keep<RWaveformEdit>(owner, RWaveformEdit{generator}), REditorMode::Knobs);
}

std::unique_ptr<RWindow> MakeDetector(RWindow& owner) {
    using Settings = RDynamicsProcessorAdvancedSettings;
    return std::make_unique<Settings>(
        &owner, Settings::Detector{Keep<RFollowerSettings>(owner), Keep<Settings::Processor>(owner),
                                   Keep<RDetectorEqualizer>(owner), nullptr, [] {}});
}

REqualizerProcessor& KeepEqualizer(RControl& page) {
    struct Band {
        double frequency, gain, width;
        RFilterType type;
        bool isOn = true;
    };
    constexpr double defaultWidth = 0.874617;
    constexpr Band bands[] = {{45, 0, defaultWidth, RFilterType::HighPass},
                              {190, -6.5, 0.80, RFilterType::Peak},
                              {640, 5, 0.66, RFilterType::Peak},
                              {1500, 0, defaultWidth, RFilterType::Peak, false},
                              {3600, -9, 0.74, RFilterType::Peak},
                              {9500, 4.5, defaultWidth, RFilterType::HighShelf}};
    auto& equalizer = Keep<REqualizerProcessor>(page);
    equalizer.sampleRate = 48000;
    for (size_t index = 0; index < std::size(bands); ++index) {
        auto& band = equalizer.bands[index];
        band.x = std::log10(bands[index].frequency);
        band.y = bands[index].gain;
        band.qPosition = bands[index].width;
        band.type = bands[index].type;
        band.enabled = bands[index].isOn;
    }
    equalizer.UpdateFilters();
    return equalizer;
}

void FillEqualizer(RControl& page) {
    auto& list = page.Add<RPanel>("list", false);
    page.AddLayout<RLayoutBottom>().AddControl(list);
    const REqualizerOptions all{
        .hasGainAbove = true, .hasGainBelow = true, .bandList = &list, .buttons = {true, true}};
    page.SetClientControl(&RAddEqualizer(page, KeepEqualizer(page), all));
}

std::unique_ptr<RWindow> MakeEqualizerBand(RWindow& owner) {
    return std::make_unique<REqualizerBandWindow>(&owner, KeepEqualizer(owner), 2);
}

std::unique_ptr<RWindow> MakeColor(RWindow& owner) {
    return std::make_unique<RColorDialog>(owner, RColor{2, 160, 249, 255});
}

constexpr Page pages[] = {{"envelope", FillEnvelope},
                          {"customshape", nullptr, MakeCustomShape},
                          {"waveform", FillWaveform},
                          {"harmonics", FillHarmonics},
                          {"adsr", FillADSR},
                          {"narrowadsr", FillNarrowADSR},
                          {"notes", FillNotes},
                          {"noteswindow", nullptr, MakeNotes},
                          {"steps", nullptr, MakeSteps},
                          {"shapesettings", nullptr, MakeShapeSettings},
                          {"harmonicsgenerator", nullptr, MakeHarmonicsGenerator},
                          {"detector", nullptr, MakeDetector},
                          {"color", nullptr, MakeColor},
                          {"equalizer", FillEqualizer},
                          {"equalizerband", nullptr, MakeEqualizerBand}};

}  // namespace

std::span<const Page> GetEditorPages() {
    return pages;
}
