#include "hosts/vst2/RShortenName.h"

#include <algorithm>

namespace Vst2 {

namespace {

// Applied in this order, until the name is short enough.
constexpr const char* shortForms[][2] = {
    {"MIDI note controllers - Note controller", "Note"},
    {"MIDI controllers - ", ""},
    {" - ", " "},
    {"Band ", "B"},
    {"LFO ", "L"},
    {"MultiParameter", "Multi"},
    {"Synchronization", "Sync"},
    {"Synchronization", "Sync"},  // again, because the switch of the group has the same name
    {"Shape - Step sequencer", "Steps"},
    {"Shape - Transformations", "Shape"},
    {"modulation", "mod"},
    {"Parameter", "Par"},
    {"Follower", "Foll"},
    {"Envelope", "Env"},
    {"Randomizer", "Rand"},
    {"Auto-tune", "Tune"},
    {"Detection accuracy", "Accuracy"},
    {"semitones", "semi"},
    {"recognized", "rec"},
    {"frequency", "freq"},
};

}  // namespace

RString RShortenName(RString name, int32_t maximalLength) {
    for (const auto& [longForm, shortForm] : shortForms) {
        if (name.Length() <= maximalLength) return name;
        const RString found = RString::FromStaticText(longForm);
        const int32_t position = name.FindNoCase(found);
        if (position < 0) continue;
        name.Remove(position, found.Length());
        name.Insert(position, RString::FromStaticText(shortForm));
    }
    return name.SubString(std::max(0, name.Length() - maximalLength));
}

}  // namespace Vst2
