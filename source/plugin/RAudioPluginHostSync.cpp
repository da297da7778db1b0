/*
 * Describes the parameters that tie something to the host's tempo and turns the chosen length and
 * type into a rate. InitSyncParameters has to run first, because IsOn and ComputeRate read through
 * the pointers it keeps without checking them. The parameters belong to the owner and must outlive
 * this object.
 */
#include "plugin/RAudioPluginHostSync.h"

#include <cmath>
#include <iterator>
#include <span>

#include "foundation/RTranslate.h"

namespace {

constexpr const char* lengthNames[] = {"128",    "64",     "32",      "16",     "8",     "4",
                                       "2",      "1",      "1 / 2",   "1 / 4",  "1 / 8", "1 / 16",
                                       "1 / 32", "1 / 64", "1 / 128", "1 / 256"};
// One less than the table holds, so the list can start at either of the first two names.
constexpr size_t lengthCount = std::size(lengthNames) - 1;
// The index that gives one note in a whole note: "1" with a phase, "1 / 2" without.
constexpr int32_t wholeNote = 7;

constexpr const char* typeNames[] = {"Straight", "Triplets", "Dotted", "Tuplets"};
constexpr double typeRates[] = {1, 1.5, 4.0 / 3, 1.25};

}  // namespace

void RAudioPluginHostSync::InitSyncParameters(RPluginParameter& group, RPluginParameter& length,
                                              RPluginParameter& type, RPluginParameter* phase,
                                              const RString& suffix) {
    groupParameter = &group;
    lengthParameter = &length;
    typeParameter = &type;
    phaseParameter = phase;

    group.InitGroup(RTranslate("Synchronization"), "sync" + suffix,
                    RTranslate("<name>Synchronization panel</name> contains parameters for to-host "
                               "synchronization."),
                    false);
    const int32_t settings = phase ? 3 : 2;  // in one row
    group.columns = {settings, settings, settings};
    // Index 9 is "1 / 4" with a phase and "1 / 8" without; the rate is the same.
    length.InitEnum(RTranslate("Length"), "synclength__" + suffix,
                    RTranslate("<name>Length</name> defines note length, therefore speed."),
                    std::span(lengthNames).subspan(phase ? 0 : 1, lengthCount), 9);
    type.InitEnum(RTranslate("Type"), "synctype" + suffix,
                  RTranslate("<name>Type</name> defines note type, such as straight notes or triplets."),
                  typeNames, 0);
    if (phase)
        phase->InitFloat(
            RTranslate("Phase"), "syncphase" + suffix,
            RTranslate("<name>Phase</name> defines phase offset of the to-host synchronization."), 0, 1, 0.25,
            &RUnit::Degrees);
}

// Each step in length doubles the rate: index 9 with triplets gives 1.5 * 2^(9 - 7) = 6.
double RAudioPluginHostSync::ComputeRate() const noexcept {
    return std::ldexp(typeRates[typeParameter->GetIndex()], lengthParameter->GetIndex() - wholeNote);
}
