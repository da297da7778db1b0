#include "effect/RDelayParameters.h"

#include <cmath>

#include "effect/RDelayTap.h"

namespace {

constexpr const char* delayModeHelp =
    "<name>Delay mode</name> defines how the separate taps are processed. <value>Serial</value> mode "
    "produces higher density of echoes when both tap are used, because it makes the second tap process "
    "signal output from the first one.";
constexpr const char* filterModeHelp =
    "<name>Mode</name> determines which signal is being processing by the bandpass, if enabled. "
    "<value>Input filter</value> makes the filter process the input directly. <value>Feedback "
    "filter</value> performs processing in the feedback loop, which makes every echo processed once more. "
    "This results in the typical tape sound, where the echoes become less and less similar to the original "
    "sound due to imperfection of the tape.";
constexpr const char* minFrequencyHelp =
    "<name>Min frequency</name> defines minimal frequency passed into the delay taps.";
constexpr const char* maxFrequencyHelp =
    "<name>Max frequency</name> defines maximal frequency passed into the delay taps.";
constexpr const char* resonanceHelp = "<name>Resonance</name> defines the bandpass filter resonance.";
constexpr const char* saturationHelp =
    "<name>Saturation</name> defines amount of saturation applied on the delayed signal. Note that it is "
    "applied in the feedback, therefore the signal is saturated more and more on each echo.";
constexpr const char* tapHelp = "<name>Tap panel</name> determines properties of one delay tap.";
constexpr const char* feedbackHelp =
    "<name>Feedback</name> determines how much of the signal is returned to the input after the delay time.";
constexpr const char* gainHelp =
    "<name>Gain</name> defines amount of signal created by particular tap. It affects only volume of the "
    "delayed signal.";
constexpr const char* panoramaHelp = "<name>Panorama</name> determines tap panorama.";
constexpr const char* delayHelp =
    "<name>Delay</name> determines how long it takes to pass the signal from the output back to the input, "
    "thus how long it takes to the sound to be played again.";
constexpr const char* leftOffsetHelp =
    "<name>Left offset</name> determines the predelay of left channel. When negative, the predelay is "
    "applied on right channel similarly. This effect can be useful for controlling stereo spread. It can "
    "also be used to make the delay \"slightly off-sync\". Note that this is actually applied on stereo "
    "signals only.";
constexpr const char* rightOffsetHelp =
    "<name>Right offset</name> determines the predelay of right channel. When negative, the predelay is "
    "applied on left channel similarly. This effect can be useful for controlling stereo spread. It can "
    "also be used to make the delay \"slightly off-sync\". Note that this is actually applied on stereo "
    "signals only.";
constexpr const char* modeHelp =
    "<name>Mode</name> determines way the delay is working. <value>Default</value> mode makes the first "
    "echo dependent on the feedback. Conversely <value>classic</value> mode makes the first echo "
    "independent on the feedback setting. Finally <value>ping-pong</value> mode is similar to classic "
    "mode, but is switching between channel in stereo, so you can use it to get the typical left-right "
    "ping-pong echos with nonzero panorama.";

constexpr const char* delayModes[] = {"Parallel", "Serial"};
constexpr const char* filterModes[] = {"Input filter", "Feedback filter"};
constexpr const char* tapModes[] = {"Default", "Classic", "PingPong"};

}  // namespace

RDelayParameters::RDelayParameters() {
    const double lowest = std::log10(20.0);
    const double highest = std::log10(20000.0);

    all[DelayMode].InitEnum("Delay mode", "DelayMode", delayModeHelp, delayModes, Parallel);
    all[FilterMode].InitEnum("Filter mode", "FilterMode", filterModeHelp, filterModes, InputFilter);
    all[MinFrequency].InitFloat("Min frequency", "MinFrequency", minFrequencyHelp, lowest, highest, lowest,
                                &RUnit::LogFrequency);
    all[MaxFrequency].InitFloat("Max frequency", "MaxFrequency", maxFrequencyHelp, lowest, highest, highest,
                                &RUnit::LogFrequency);
    all[Resonance].InitFloat("Resonance", "Resonance", resonanceHelp, 0, 1, 0.5, &RUnit::Percents);
    all[Saturation].InitFloat("Saturation", "Saturation", saturationHelp, 0, 1, 0, &RUnit::Percents);
    all[Saturation].hasBoldLabel = true;

    all[DelayMode].needsUpdate = false;
    all[DelayMode].columns = {0, 2, 2};
    all[MinFrequency].columns = {0, 4, 4};
    all[FilterMode].order = 5;
    all[MinFrequency].order = 1;
    all[MaxFrequency].order = 1;
    all[Resonance].order = 5;
    all[Saturation].order = 73;

    for (int32_t tap = 0; tap < TapCount; ++tap)
        InitTap(tap);
}

void RDelayParameters::InitTap(int32_t tap) {
    const RString number = RString::FromInteger(tap + 1);
    const RString suffix = tap == 0 ? RString() : RString::FromInteger(tap);
    RPluginParameter* const first = &all[GetIndex(tap, Tap)];

    first[Tap].InitGroup("Tap " + number, "tap" + suffix, tapHelp, tap == 0);
    first[Feedback].InitFloat("Feedback", "feedback" + suffix, feedbackHelp, 0, 1, 0.4, &RUnit::SqrtVolume);
    first[Gain].InitFloat("Gain", "gain" + suffix, gainHelp, 0, 1, 0.707106781186, &RUnit::SqrtVolume);
    first[Panorama].InitFloat("Panorama", "panorama" + suffix, panoramaHelp, -1, 1, 0, &RUnit::Pan);
    first[Delay].InitFloat("Delay", "delay" + suffix, delayHelp, 0, 0.5, 0.1, &RUnit::Milliseconds);
    first[LeftOffset].InitFloat("Left offset", "LeftOffset" + suffix, leftOffsetHelp, -0.1, 0.1, 0,
                                &RUnit::Milliseconds);
    first[RightOffset].InitFloat("Right offset", "RightOffset" + suffix, rightOffsetHelp, -0.1, 0.1, 0,
                                 &RUnit::Milliseconds);
    first[Mode].InitEnum("Mode", "mode" + suffix, modeHelp, tapModes, RDelayTap::Classic);
    first[Freeze].InitSwitch("Freeze", "Freeze" + suffix, {}, false);

    // The sound follows these by itself.
    for (const auto parameter : {Feedback, Gain, Panorama, Mode})
        first[parameter].needsUpdate = false;
    first[Gain].isRandomizable = false;
    first[Freeze].isCaptionButton = true;
    first[Mode].columns = {0, 1, 1};
    first[LeftOffset].order = 74;
    first[RightOffset].order = 1;
    first[Freeze].order = 73;

    RPluginParameter* const sync = &all[GlobalCount + TapCount * OfTapCount + tap * OfSyncCount];
    syncs[tap].InitSyncParameters(sync[Sync], sync[SyncLength], sync[SyncType], nullptr, number);
    sync[Sync].name += " " + number;
    first[Tap].joinsRow = sync[Sync].joinsRow = tap == 1;
}
