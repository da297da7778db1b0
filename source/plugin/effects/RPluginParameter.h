#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/texts/RString.h"
#include "plugin/effects/RParameterValue.h"
#include "streams/xml/RXMLItem.h"

// How the sound processing uses a parameter.
struct RParameterSound {
    bool needsUpdate = true;        // UpdateParameters depends on it; false saves the call
    bool isInterpolated = false;    // changes in steps within long blocks, for effects that don't glide
    bool isAutoGainTarget = false;  // the automatic gain may change it
};

// A button in the caption of a group, for something that is not a parameter.
struct RGroupButton {
    RString id = {};
    RString name = {};
    RString help = {};
    std::function<void()> onPress = {};  // on the GUI thread
};

// How the parameter panel shows a parameter. The panel has three modes: sliders, knobs, buttons.
struct RParameterPanel {
    using Modes = std::array<int32_t, 3>;

    Modes columns{};         // above 0: a new grid of this many columns begins here, or in the group
    Modes positionShifts{};  // moves it this many places further on
    bool isHidden = false;
    bool isInMainView = true;
    bool isInAdvancedView = false;
    bool hasBoldLabel = false;

    // For groups only.
    bool joinsRow = false;  // placed beside the previous group, not below it
    bool isFramed = true;
    bool isCollapsible = false;
    std::vector<RGroupButton> buttons = {};  // in addition to its switch

    // For certain value types only.
    bool isCaptionButton = false;  // a switch, shown in the caption of its group
    bool isPushButton = false;     // a switch, shown as a push button
    bool isSwitcher = false;       // an integer, shown with arrows
    bool isSelector = false;       // an enumeration, showing all its entries
};

// The range for random values, from 0 to 1 as hosts see it.
struct RRandomRange {
    double lowest = 0;
    double highest = 1;
};

// One parameter of an effect. Describe it in one expression; fields that are left out have defaults:
//
//     feedback = {.name = "Feedback",
//                 .id = "feedback",
//                 .group = "Tap 1",
//                 .value = RParameterValue::MakeFloat(0, 1, 0.4, &RUnit::SqrtVolume)};
//
// Hosts and controls change the value in place and then notify the effect
// (RPluginHost::NotifyParameterChanged).
struct RPluginParameter {
    RString name = {};   // "Delay mode"
    RString id = {};     // "DelayMode": identifies the parameter in files
    RString help = {};   // may contain <name> and <value> tags
    RString group = {};  // the name of the group that it belongs to, if any

    RParameterValue value = {};
    RParameterSound sound = {};
    RParameterPanel panel = {};

    bool isAutomatable = true;  // the host sees it
    // Random settings may change it, and may make it a target of modulators, both within randomRange. False
    // for what the user connects on purpose: controllers, multiparameters, and the ranges of their targets.
    bool isRandomizable = true;
    RRandomRange randomRange = {};
    // Give a new parameter a value above 78: then hosts number it after all others, and old songs still find
    // theirs. In automation compatibility mode, hosts see all parameters sorted by this value.
    int32_t compatibilityOrder = 0;
    std::function<void()> onPress = {};  // what a button does, on the GUI thread
    // A switch that overrides this parameter while it is on, as synchronization does with a delay's own time.
    const RPluginParameter* overriddenBy = nullptr;

    // The value in effect now, for the sound and for controls to show.
    double GetValue() const noexcept { return value.GetCurrent(); }
    int32_t GetIndex() const noexcept { return static_cast<int32_t>(GetValue()); }
    bool IsOn() const noexcept { return GetValue() != 0; }
    bool IsUsable() const noexcept { return !overriddenBy || !overriddenBy->IsOn(); }
    // Sets a random value within randomRange (amount 1), or one near the old value. An old value outside of
    // randomRange moves no further away from it.
    void Randomize(double amount) noexcept;

    // The name of the group that it belongs to. A group belongs to itself.
    const RString& GetGroup() const noexcept { return value.type == RParameterValue::Group ? name : group; }
    RString GetFullName() const;  // "Tap 1 - Feedback", as hosts know it

    // Saves or loads the value as an attribute of the effect's settings. If that is missing, loading sets the
    // default. Copies of a group differ in the number at the end of their identifiers; without it, one group
    // can load the settings of another.
    void Save(RXMLItem& item, bool withoutNumber = false) const;
    void Load(const RXMLItem& item, bool withoutNumber = false);

private:
    RString GetAttributeName(bool withoutNumber) const;
};

// "first - second", or the one of them that is not empty.
RString RJoinParameterName(const RString& first, const RString& second);
