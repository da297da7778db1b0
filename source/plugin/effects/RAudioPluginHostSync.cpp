#include "plugin/effects/RAudioPluginHostSync.h"

#include <cmath>
#include <iterator>

#include "foundation/texts/RTranslate.h"

namespace {

constexpr const char* lengthNames[] = {"128",    "64",     "32",      "16",     "8",     "4",
                                       "2",      "1",      "1 / 2",   "1 / 4",  "1 / 8", "1 / 16",
                                       "1 / 32", "1 / 64", "1 / 128", "1 / 256"};
constexpr size_t lengthCount = std::size(lengthNames) - 1;
constexpr int32_t wholeNote = 7;

constexpr const char* typeNames[] = {"Straight", "Triplets", "Dotted", "Tuplets"};
constexpr double typeRates[] = {1, 1.5, 4.0 / 3, 1.25};

}  // namespace

void RAudioPluginHostSync::InitSyncParameters() {
    Describe(RTranslate("Synchronization"), {}, std::span(lengthNames).first(lengthCount));
    groupParameter.panel.columns = {3, 3, 3};
    phaseParameter = {
        .name = RTranslate("Phase"),
        .id = "syncphase",
        .help = RTranslate("<name>Phase</name> defines where on the shape each cycle starts. With 0 degrees, "
                           "a step sequence starts with its first step."),
        .group = groupParameter.name,
        .value = RParameterValue::MakeFloat(0, 1, 0.25, &RUnit::Degrees)};
}

void RAudioPluginHostSync::InitDelaySyncParameters(int32_t number) {
    const RString suffix = RString::FromInteger(number);
    Describe(RTranslate("Synchronization") + " " + suffix, suffix, std::span(lengthNames).last(lengthCount));
    groupParameter.panel.columns = {2, 2, 2};
    lengthParameter.randomRange = {0.47, 0.79};  // 1 / 2 to 1 / 32
}

void RAudioPluginHostSync::Describe(const RString& groupName, const RString& suffix,
                                    std::span<const char* const> lengths) {
    groupParameter = {.name = groupName,
                      .id = "sync" + suffix,
                      .help = RTranslate("<name>Synchronization panel</name> contains parameters for to-host "
                                         "synchronization."),
                      .value = RParameterValue::MakeGroup(false)};
    lengthParameter = {.name = RTranslate("Length"),
                       .id = "synclength__" + suffix,
                       .help = RTranslate("<name>Length</name> defines note length, therefore speed."),
                       .group = groupName,
                       .value = RParameterValue::MakeEnum(lengths, 9)};
    typeParameter = {
        .name = RTranslate("Type"),
        .id = "synctype" + suffix,
        .help = RTranslate("<name>Type</name> defines note type, such as straight notes or triplets. "
                           "<value>Triplets</value> last 2/3 of the note, <value>Dotted</value> ones 3/4, "
                           "and <value>Tuplets</value> 4/5."),
        .group = groupName,
        .value = RParameterValue::MakeEnum(typeNames, 0)};
}

double RAudioPluginHostSync::ComputeRate() const noexcept {
    return std::ldexp(typeRates[typeParameter.GetIndex()], lengthParameter.GetIndex() - wholeNote);
}

// Settings that are missing in a file get the fallbacks below, which can differ from a new modulator's.
void RAudioPluginHostSync::Store(const RStoreContext& context) {
    bool isOn = groupParameter.value.IsOn();
    context.Store("Enabled", isOn, false);
    int32_t length = context.saving ? lengthParameter.value.GetIndex() - wholeNote : 0;  // exponent of 2
    context.Store("Length", length);
    int32_t type = typeParameter.value.GetIndex();
    context.Store("Type", type, 0);
    double phase = phaseParameter.value.Get();
    context.Store("Phase", phase, 0.25);
    if (context.saving) return;
    groupParameter.value.Set(isOn);
    lengthParameter.value.Set(static_cast<double>(length) + wholeNote);
    typeParameter.value.Set(type);
    phaseParameter.value.SetBeyondLimits(phase);
}
