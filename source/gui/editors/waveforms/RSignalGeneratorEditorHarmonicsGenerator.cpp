#include "gui/editors/waveforms/RSignalGeneratorEditorHarmonicsGenerator.h"

#include <algorithm>

#include "foundation/RRandom.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/editors/waveforms/RAudioImageGraph.h"
#include "gui/editors/waveforms/RLoadSound.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RLineGraphVertical.h"
#include "streams/RFile.h"
#include "values/RUnitValues.h"

namespace {

// Settings can come from other people. If they name a file on another machine, opening it would tell that
// machine about ours.
bool IsOnOwnDrive(const RString& path) {
    const RStringList drives = RFile::GetDrives();
    return std::any_of(drives.begin(), drives.end(), [&](const RString& drive) {
        return path.SubString(0, drive.Length()).EqualsNoCase(drive);
    });
}

}  // namespace

RSignalGeneratorEditorHarmonicsGenerator::RSignalGeneratorEditorHarmonicsGenerator(
    RControl* newOwner, const RWaveformEdit& waveformEdit, REditorMode newEditorMode)
    : RWindow(newOwner, "RSignalGeneratorHarmonicsGenerator", RTranslate("Harmonics generator")),
      edit(waveformEdit),
      editorMode(newEditorMode) {
    RRemember(*this);
    SetHelp(
        RTranslate("<name>Harmonics generator</name> is a powerful tool, that can generate various "
                   "harmonics-based timbres and even analyze a sample file and extract harmonics from "
                   "it."));
    auto& close = Add<RButton>("closebutton", RStdButton::Close);
    AddLayout<RLayoutBottom>().AddControl(close);
    AddLayout<RLayoutTop>();
    AddGenerator(RAddPanel(
        *this, "Generator", "Generator",
        "<name>Generator panel</name> contains parameters of the harmonics generator. By touching any of the "
        "parameters, the harmonics are changed, however only <reference>Random seed</reference> button "
        "changes the structure completely. Other parameters can be used to tweak the results."));
    AddPostProcessor(RAddPanel(
        *this, "PostProcessor", "Post-processor",
        "<name>Post-processor panel</name> contains parameters of the harmonics post-processor. The "
        "generator and sample analyzer first create a series of harmonics, the timbre. These harmonics are "
        "mixed depending on the <reference>Sample ratio</reference> parameter. After that the post-processor "
        "is engaged, which can further transform the harmonics in several ways."));
    auto& analyzer = Add<RPanel>("SampleAnalyzer");
    analyzer.SetCaption(RTranslate("Sample analyzer"), RCaptionType::Small);
    analyzer.SetHelp(RTranslate(
        "<name>Sample analyzer panel</name> contains parameters of the sample analyzer. If there is no "
        "sample loaded, the sample analyzer is turned off. Note that the samples are not stored with the "
        "plugin settings, only path to the target sample file is stored, so it can be used only on the same "
        "computer. However generated harmonics are not destroyed until you modify the settings somehow."));
    SetClientControl(&analyzer);
    AddAnalyzer(analyzer);
    LoadSavedSound();
}

// --- Contents --------------------------------------------------------------------------------------------

void RSignalGeneratorEditorHarmonicsGenerator::AddValue(RPanel& panel, const RString& rowName,
                                                        const RString& label, double lowest,
                                                        double defaultNumber, RAtomicValue<double>& field,
                                                        const RString& help) {
    const auto value = std::make_shared<RValuePercents>(defaultNumber, lowest);
    RControl& control =
        RCreateValueControl(panel, editorMode, RContentDataRef::FromText(RTranslate(label)), rowName, value);
    if (editorMode == REditorMode::Sliders) control.minimalClientSize.width = 200;
    RBind(control, *value, RLinkField(control, field, edit.tellHost, [this] { Regenerate(); })).Help(help);
}

void RSignalGeneratorEditorHarmonicsGenerator::AddGenerator(RPanel& panel) {
    AddValue(
        panel, "Harmonicity", "Harmonicity", -1, 0.5, harmonics.harmonicity,
        "<name>Harmonicity</name> controls the ratio between natural harmonics and those, which sound "
        "disharmonically. The 2nd harmonic is an octave above the fundamental, the 3rd one an octave and "
        "a fifth, the 4th one two octaves, and the 5th one two octaves and a major third. The higher "
        "they are, the less they fit to the notes that we know.<p>When harmonicity parameter is set to "
        "100%, only octaves are allowed. By lowering the value more and more disharmonic harmonics are "
        "created and with 0% all frequencies are allowed. For values below 0% disharmonics are "
        "preferred, hence you can expect more ringing timbres.");
    AddValue(panel, "Slope", "Slope", -1, -0.5, harmonics.slope,
             "<name>Slope</name> defines the amount of higher harmonics compared to lower ones. When 0%, the "
             "higher harmonics have the same levels as lower ones. Typically you use values below 0%, which "
             "attenuates the higher harmonics making the resulting sound darker. Similarly values above 0% "
             "make the sound brighter.");
    AddValue(panel, "Fullness", "Fullness", 0, 0.5, harmonics.fullness,
             "<name>Fullness</name> controls the number of generated harmonics. With values around 0% the "
             "resulting timbers will contain only a few harmonics making the sound clear. Higher values "
             "increase number of harmonics making the timbre rich.");
    AddValue(panel, "FundamentalMinimum", "Fundamental minimum", 0, 0.75, harmonics.fundamentalMinimum,
             "<name>Fundamental minimum</name> controls the minimum level of the fundamental (1st harmonic). "
             "Most sounds have the fundamental very strong as it carries the pitch.");
    RAddButton(panel, "NewSeed", "Random seed", {}, [this] { SetRandomSeed(); })
        .Help(
            "<name>Random seed button</name> generates a new series of harmonics. Pressing this button will "
            "create a whole new timbre.");
}

void RSignalGeneratorEditorHarmonicsGenerator::AddPostProcessor(RPanel& panel) {
    AddValue(
        panel, "Sharpen", "Sharpen", -1, 0, harmonics.postProcessSharpen,
        "<name>Sharpen</name> is a sort of soft compression/expanding unit. Values below 0% increase the "
        "level of silent harmonics, while values above 0% decrease it.");
    AddValue(panel, "Noise", "Noise", 0, 0, harmonics.postProcessNoise,
             "<name>Noise</name> defines amount of noise added to the timbre. Noise can make the results "
             "dirty providing much richer timbres.");
    AddValue(panel, "Clean", "Clean", 0, 0, harmonics.postProcessClean,
             "<name>Clean</name> controls the threshold of a gate. It basically attenuates or removes "
             "harmonics below this level making the output cleaner.");
    AddValue(panel, "Compress", "Compress", 0, 0, harmonics.postProcessCompress,
             "<name>Compress</name> reduces the dynamic range of the harmonics by increasing levels of the "
             "silent ones, but keeping levels of the loud ones.");
    AddValue(panel, "Harmonize", "Harmonize", 0, 0, harmonics.postProcessHarmonize,
             "<name>Harmonize</name> creates additional higher harmonics from existing ones. This is "
             "especially useful to transform rich dirty disharmonic timbres into similarly rich but more "
             "harmonic timbres.");
}

void RSignalGeneratorEditorHarmonicsGenerator::AddAnalyzer(RPanel& panel) {
    AddValue(panel, "SampleRatio", "Sample ratio", 0, 1, harmonics.sampleRatio,
             "<name>Sample ratio</name> controls the ratio between the harmonics generator and the sample "
             "analyzer. When this is 0% the sample analyzer is disabled. When this is 100% the harmonics "
             "generator is disabled.");
    RAddButton(panel, "File", "Load file", {}, [this] {
        LoadSound();
    }).Help("<name>Load file button</name> lets you select a sample file to analyzer.");

    auto& report = panel.Add<RMultiLineEdit>("Log");
    report.rows = 2;
    report.SetReadOnly(true);
    report.SetControlType(RControlType::Panel);
    report.layoutRatio.y = 0;
    panel.AddLayout<RLayoutBottom>().AddControl(report);
    RBind(report, {[this] { return GetReport(); }, [](const RString&) {}});

    panel.AddLayout<RLayoutHorizontal>();
    RGraphEditor& whole = AddGraph(
        panel, "Sample", "Sample",
        "<name>Sample graph</name> shows the analyzed sample and contains a position mark which shows the "
        "position in the sample which is analyzed and the harmonics are extracted from. You can drag this "
        "vertical line to specify this position.");
    soundImage = &whole.Add<RAudioImageGraph>("sound", harmonics.GetSourceSample(), generator.lock);
    auto& line = whole.Add<RLineGraphVertical>("position");
    line.styleColor = RStdColor::Red;
    line.onChange.Connect(this, &RSignalGeneratorEditorHarmonicsGenerator::Regenerate);
    RUpdateOnRefresh(
        line, [this, &line, position = std::make_shared<RValuePercents>(harmonics.samplePosition.Link())] {
            if (harmonics.GetSourceSample().IsEmpty())
                line.model.value.reset();
            else
                line.model.value = position;
            line.Actualise();
        });

    RGraphEditor& period =
        AddGraph(panel, "SamplePeriod", "Period",
                 "<name>Period graph</name> shows the image of one period of the analyzed signal.");
    periodImage = &period.Add<RAudioImageGraph>("period", harmonics.GetAnalysedPeriod(), generator.lock);
    periodImage->isPeriod = true;
}

RGraphEditor& RSignalGeneratorEditorHarmonicsGenerator::AddGraph(RPanel& panel, const RString& graphName,
                                                                 const RString& caption,
                                                                 const RString& help) {
    auto& graph = panel.Add<RGraphEditor>(graphName);
    graph.SetCaption(RTranslate(caption), RCaptionType::Small);
    graph.SetHelp(RTranslate(help));
    graph.minimalClientSize = {250, 150};
    graph.savesState = false;  // the zoom isn't kept, so that the next sound is fully visible
    graph.x.hasTexts = false;
    graph.y.minimum = -1;
    graph.y.AddMarks(0.5, "{0}%", 100);
    panel.GetLayouts().back()->AddControl(graph);
    return graph;
}

// --- Generating ------------------------------------------------------------------------------------------

RString RSignalGeneratorEditorHarmonicsGenerator::GetReport() const {
    const RSynchronizerLock guard(generator.lock);
    return harmonics.GetAnalysisStatus();
}

void RSignalGeneratorEditorHarmonicsGenerator::Regenerate() {
    generator.AnalyzeSamplePitch();
    edit.Finish();
    periodImage->Actualise();
    Refresh();
}

void RSignalGeneratorEditorHarmonicsGenerator::SetRandomSeed() {
    harmonics.seed = RRandomSeed::Next();
    Regenerate();
}

void RSignalGeneratorEditorHarmonicsGenerator::LoadSound() {
    RLoadSound(*this, "Analyse audio file", [this](RAudioSample& sound, const RString& path) {
        savedSound.Forget();
        UseSound(sound, path);
        Regenerate();
    });
}

void RSignalGeneratorEditorHarmonicsGenerator::UseSound(RAudioSample& sound, const RString& path) {
    {
        const RSynchronizerLock guard(generator.lock);
        harmonics.SwapSourceSample(sound);
        harmonics.sampleFilePath = path;
    }
    soundImage->Actualise();
}

// Reads the sound file that the settings name, to show it. The harmonics stay as they are. There is no
// message if the file has gone.
void RSignalGeneratorEditorHarmonicsGenerator::LoadSavedSound() {
    // A host may be loading another song.
    const auto getPath = [this] { return RCopyLocked(harmonics.sampleFilePath, &generator.lock); };
    const RString path = getPath();
    if (!harmonics.GetSourceSample().IsEmpty() || path.IsEmpty() || !IsOnOwnDrive(path)) return;
    savedSound.Run<std::shared_ptr<RAudioSample>>([path] { return RReadSound(path); },
                                                  [=, this](const std::shared_ptr<RAudioSample>& sound) {
                                                      if (!sound || getPath() != path) return;
                                                      UseSound(*sound, path);
                                                      Refresh();
                                                  });
}
