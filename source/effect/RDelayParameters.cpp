#include "effect/RDelayParameters.h"

#include "effect/RDelayTaps.h"
#include "values/RLogFrequency.h"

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
    "delayed signal. In stereo, <value>-6.02 dB</value> keeps the level of the sound.";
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

// The random ranges are chosen so that random settings give echoes that are heard in each band, end soon, and
// aren't much louder than the input.
RDelayParameters::RDelayParameters() {
    using Value = RParameterValue;
    const auto makeFrequency = [](double defaultFrequency) {
        return Value::MakeFloat(RToLogFrequency(20), RToLogFrequency(20000),
                                RToLogFrequency(defaultFrequency), &RUnit::LogFrequency);
    };
    delayMode = {.name = "Delay mode",
                 .id = "DelayMode",
                 .help = delayModeHelp,
                 .value = Value::MakeEnum(delayModes, Parallel),
                 .sound = {.needsUpdate = false},
                 .panel = {.columns = {0, 2, 2}}};
    filterMode = {.name = "Filter mode",
                  .id = "FilterMode",
                  .help = filterModeHelp,
                  .value = Value::MakeEnum(filterModes, InputFilter),
                  .compatibilityOrder = 5};
    minFrequency = {.name = "Min frequency",
                    .id = "MinFrequency",
                    .help = minFrequencyHelp,
                    .value = makeFrequency(20),
                    .panel = {.columns = {0, 4, 4}},
                    .randomRange = {.highest = 0.23},  // 100 Hz
                    .compatibilityOrder = 1};
    maxFrequency = {.name = "Max frequency",
                    .id = "MaxFrequency",
                    .help = maxFrequencyHelp,
                    .value = makeFrequency(20000),
                    .randomRange = {.lowest = 0.9},  // 10 kHz, so that even the highest of six bands is heard
                    .compatibilityOrder = 1};
    resonance = {.name = "Resonance",
                 .id = "Resonance",
                 .help = resonanceHelp,
                 .value = Value::MakeFloat(0, 1, 0.5, &RUnit::Percents),
                 .randomRange = {.lowest = 0.4},
                 .compatibilityOrder = 5};
    saturation = {.name = "Saturation",
                  .id = "Saturation",
                  .help = saturationHelp,
                  .value = Value::MakeFloat(0, 1, 0, &RUnit::Percents),
                  .sound = {.needsUpdate = false},
                  .panel = {.hasBoldLabel = true},
                  .randomRange = {.highest = 0.3},
                  .compatibilityOrder = 73};
    for (int32_t number = 1; number <= tapCount; ++number)
        taps[number - 1].Describe(number);
}

void RDelayParameters::Tap::Describe(int32_t number) {
    using Value = RParameterValue;
    const RString group = "Tap " + RString::FromInteger(number);
    const RString suffix = number == 1 ? RString() : RString::FromInteger(number - 1);  // of the ids
    const auto makeOffset = [] { return Value::MakeFloat(-0.1, 0.1, 0, &RUnit::Milliseconds); };

    tap = {.name = group,
           .id = "tap" + suffix,
           .help = tapHelp,
           .value = Value::MakeGroup(number == 1),
           .sound = {.needsUpdate = false},
           .panel = {.columns = {1, 2, 2}, .joinsRow = number > 1},
           .randomRange = {.lowest = number > 1 ? 0.0 : 1.0}};
    feedback = {.name = "Feedback",
                .id = "feedback" + suffix,
                .help = feedbackHelp,
                .group = group,
                .value = Value::MakeFloat(0, 1, 0.4, &RUnit::SqrtVolume),
                .sound = {.needsUpdate = false},
                .randomRange = {0.2, 0.68}};
    gain = {.name = "Gain",
            .id = "gain" + suffix,
            .help = gainHelp,
            .group = group,
            .value = Value::MakeFloat(0, 1, 0.707106781186, &RUnit::SqrtVolume),
            .sound = {.needsUpdate = false},
            .randomRange = {0.36, 0.48}};
    panorama = {.name = "Panorama",
                .id = "panorama" + suffix,
                .help = panoramaHelp,
                .group = group,
                .value = Value::MakeFloat(-1, 1, 0, &RUnit::Pan),
                .sound = {.needsUpdate = false}};
    delay = {.name = "Delay",
             .id = "delay" + suffix,
             .help = delayHelp,
             .group = group,
             .value = Value::MakeFloat(0, 0.5, 0.1, &RUnit::Milliseconds),
             .sound = {.needsUpdate = false},
             .overriddenBy = &sync.groupParameter};
    leftOffset = {.name = "Left offset",
                  .id = "LeftOffset" + suffix,
                  .help = leftOffsetHelp,
                  .group = group,
                  .value = makeOffset(),
                  .randomRange = {0.45, 0.55},
                  .compatibilityOrder = 74};
    rightOffset = {.name = "Right offset",
                   .id = "RightOffset" + suffix,
                   .help = rightOffsetHelp,
                   .group = group,
                   .value = makeOffset(),
                   .randomRange = {0.45, 0.55},
                   .compatibilityOrder = 1};
    mode = {.name = "Mode",
            .id = "mode" + suffix,
            .help = modeHelp,
            .group = group,
            .value = Value::MakeEnum(tapModes, RDelayTaps::Classic),
            .sound = {.needsUpdate = false},
            .panel = {.columns = {0, 1, 1}},
            .randomRange = {.lowest = 0.34}};  // leaves out Default, which is a softer Classic
    freeze = {.name = "Freeze",
              .id = "Freeze" + suffix,
              .group = group,
              .value = Value::MakeSwitch(false),
              .sound = {.needsUpdate = false},
              .panel = {.isCaptionButton = true},
              .randomRange = {.highest = 0},
              .compatibilityOrder = 73};
    sync.InitDelaySyncParameters(number);
    sync.groupParameter.panel.joinsRow = number > 1;
}
