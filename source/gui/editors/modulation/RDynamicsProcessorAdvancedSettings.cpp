#include "gui/editors/modulation/RDynamicsProcessorAdvancedSettings.h"

#include <utility>

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/editors/equalizer/RAddEqualizer.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "values/RValueChoice.h"

namespace {

// Until the user draws another shape, the custom mode is equal to `sameMode`.
RString MakeSpeedHelp(const RString& title, const RString& stage, const RString& sameMode) {
    return RFormat(
        RTranslate(
            "<name>{0} shape</name> controls the shape of {1} stage. The shape mainly controls the <b>ratio "
            "between pumping and distortion</b>: either you hear the modulation swell after loud moments, or "
            "it follows single waves of the sound and becomes rough. What the <reference>{2}</reference> "
            "time means depends on the mode, so adjust the time again after you change the "
            "mode.<p><value>Slow</value> modes give more pumping and less distortion, <value>fast</value> "
            "modes the reverse, and each mode has its own kind of distortion. Let your ears decide.<p>There "
            "are also <value>2 custom modes</value>, for which you draw the <reference>Custom {3} "
            "shape</reference> graph. The graph converts the difference of the input level and actual "
            "envelope value into speed. This means that what you draw is NOT what you get.<p>For example, "
            "the default graph, 100% over the whole X axis, behaves like <value>{4}</value> mode. Move the "
            "right point up to 400%, and the envelope initially follows a big jump much faster; the speed-up "
            "shrinks as the envelope nears the level. Move the left point down to 0%, and the envelope slows "
            "down as it reaches the level."),
        title, stage, title, stage, sameMode);
}

bool IsCustom(RAttackReleaseMode mode) {
    return mode == RAttackReleaseMode::Custom || mode == RAttackReleaseMode::CustomLogarithmic;
}

}  // namespace

RDynamicsProcessorAdvancedSettings::RDynamicsProcessorAdvancedSettings(RControl* newOwner,
                                                                       Detector editedDetector)
    : RWindow(newOwner, "AdvancedDetectorSettings", RTranslate("Advanced settings")),
      detector(std::move(editedDetector)) {
    sizing.growsToPreferred = false;
    RRemember(*this);
    RAddOk(*this);
    auto& columns = AddLayout<RLayoutHorizontal>();
    auto& left = Add<RPanel>("left", false);
    columns.AddControl(left);
    left.sizing.setsRatio = true;
    left.AddLayout<RLayoutVertical>();
    RPanel& level = RAddPanel(left, "RMS", "Signal level detector");
    level.layoutRatio.y = 0;
    level.isPlastic = true;  // its texts wrap
    AddLevelRows(level);
    AddSpeedRows(RAddPanel(left, "EnvelopeDetector", "Envelope detector"));
    AddEqualizer();
    onChange.Connect(this, &RWindow::MarkEdited);
}

// Makes a change and posts onChange, because the owner may show something that depends on it.
void RDynamicsProcessorAdvancedSettings::Change(const std::function<void()>& change) {
    {
        const RSynchronizerLock guard(detector.lock);
        change();
        detector.update();
    }
    PostChangeEvent();
}

template <class T>
RSetting RDynamicsProcessorAdvancedSettings::Link(RAtomicValue<T>& field) {
    return {[&field] { return static_cast<double>(field.Get()); },
            [this, &field](double number) { Change([&] { field = static_cast<T>(number); }); }};
}

void RDynamicsProcessorAdvancedSettings::AddLevelRows(RPanel& panel) {
    const auto add = [&](const RString& rowName, const RString& title, const RString& info,
                         RAtomicValue<bool>& option) {
        RAddOption(panel, rowName, title, info, Link(option));
    };
    RDetectorSideChainSettings& filters = detector.equalizer.settings;
    add("TrueRMS", "True RMS",
        "Enables true RMS calculation instead of simplified approximation with a little different response.",
        detector.settings.trueRMS);
    add("DynamicsPsychoAcousticPrefiltering", "Psycho-acoustic prefiltering",
        "Enables simulation of human hearing system and makes the processor use an approximated loudness as "
        "input level.",
        filters.weightingEnabled);
    add("ThreePhaseFiltering", "Spectral smoothing",
        "Enables special pre processing, which can further reduce distortion, especially with low attack "
        "values.",
        filters.magnitudeEnabled);
}

void RDynamicsProcessorAdvancedSettings::AddSpeedRows(RPanel& panel) {
    struct Stage {
        const char* name;
        const char* word;
        const char* sameMode;
        RAtomicValue<RAttackReleaseMode>& mode;
        REnvelope& shape;
    };
    const Stage stages[] = {
        {"Attack", "attack", "Fast", detector.settings.attackMode, detector.processor.attackShape},
        {"Release", "release", "Slow", detector.settings.releaseMode, detector.processor.releaseShape}};
    panel.AddLayout<RLayoutGrid>(2);
    for (const auto& [name, word, sameMode, mode, shape] : stages) {
        const RString prefix = RString::FromStaticText(name);
        RAddValue<RSwitcher>(panel, prefix + "Mode", prefix + " shape",
                             std::make_shared<RValueEnum<RAttackReleaseMode>>(), Link(mode))
            .control.SetHelp(
                MakeSpeedHelp(prefix, RString::FromStaticText(word), RString::FromStaticText(sameMode)));
    }
    panel.AddLayout<RLayoutHorizontal>();
    for (const auto& [name, word, sameMode, mode, shape] : stages) {
        const RString prefix = RString::FromStaticText(name);
        auto& editor = panel.Add<REnvelopeEditorControl>(prefix + "Shape", &shape, detector.lock);
        editor.SetControlType(RControlType::Control);
        editor.SetCaption(RTranslate(RFormat("Custom {0} shape", RString::FromStaticText(word))),
                          RCaptionType::Small);
        panel.GetLayouts().back()->AddControl(editor);
        editor.onChange.Connect(this, [](RDynamicsProcessorAdvancedSettings& self) { self.Change([] {}); });
        RRow{editor}.EnableWhile([&used = mode] { return IsCustom(used); });
    }
}

void RDynamicsProcessorAdvancedSettings::AddEqualizer() {
    RPanel& panel = RAddPanel(*this, "SideChainEq", "Side-chain equalizer");
    panel.minimalClientSize = {300, 300};
    panel.sizing.setsRatio = true;
    RAddPanelSwitch(panel, Link(detector.equalizer.settings.equalizerEnabled),
                    "<name><img icon=enable> button</name> enables or disables the side-chain equalizer. It "
                    "is disabled by default to lower CPU consumption.");
    RGraphEditor& graph = RAddEqualizer(panel, detector.equalizer.equalizer);
    panel.SetClientControl(&graph);
    graph.onChange.Forward(onChange);
}
