#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/texts/RString.h"
#include "plugin/effects/RParameterValue.h"
#include "streams/xml/RXMLItem.h"

// What the sound does with a parameter.
struct RParameterSound {
    bool needsUpdate = true;        // UpdateParameters computes something from it; false saves the call
    bool isInterpolated = false;    // it moves in steps within long blocks, for effects that don't glide
    bool isAutoGainTarget = false;  // the automatic gain may change it
};

// A button in the caption of a group, for something that is no parameter.
struct RGroupButton {
    RString id = {};
    RString name = {};
    RString help = {};
    std::function<void()> press = {};  // on the GUI thread
};

// How the parameter panel shows a parameter. The panel has three modes: sliders, knobs, buttons.
struct RParameterPanel {
    using Modes = std::array<int32_t, 3>;

    Modes columns{};         // above 0: a new grid of so many begins here, or within the group
    Modes positionShifts{};  // it stands so many places further on
    bool isHidden = false;
    bool isInMainView = true;
    bool isInAdvancedView = false;
    bool hasBoldLabel = false;

    // Of a group.
    bool joinsRow = false;  // it stands beside the group before, not below it
    bool isFramed = true;
    bool isCollapsible = false;
    std::vector<RGroupButton> buttons = {};  // besides its switch

    // Of one type of value.
    bool isCaptionButton = false;  // a switch in the caption of its group
    bool isPushButton = false;     // a switch that looks like a button
    bool isSwitcher = false;       // an integer with arrows
    bool isSelector = false;       // an enumeration that shows all its entries
};

// Where chance may take a parameter, from 0 to 1 as hosts see it.
struct RRandomRange {
    double lowest = 0;
    double highest = 1;
};

// One parameter of an effect. It is described in one go, and what is not said is as usual:
//
//     feedback = {.name = "Feedback",
//                 .id = "feedback",
//                 .group = "Tap 1",
//                 .value = RParameterValue::MakeFloat(0, 1, 0.4, &RUnit::SqrtVolume)};
//
// Hosts and controls change the value in place and then tell the effect
// (RPluginHost::NotifyParameterChanged).
struct RPluginParameter {
    RString name = {};   // "Delay mode"
    RString id = {};     // "DelayMode": settings in files go by it
    RString help = {};   // with <name> and <value> marked
    RString group = {};  // the name of the group that it belongs to, if any

    RParameterValue value = {};
    RParameterSound sound = {};
    RParameterPanel panel = {};

    bool isAutomatable = true;  // the host sees it
    // Chance may change it, and let modulators move it. Not so what the user connects: controllers,
    // multiparameters, and how far targets go.
    bool isRandomizable = true;
    RRandomRange randomRange = {};  // for both
    // A new parameter gets one above 78: then hosts number it behind all others, and old songs find theirs
    // again. In automation compatibility mode they see all parameters sorted by it.
    int32_t compatibilityOrder = 0;
    std::function<void()> press = {};  // what a button does, on the GUI thread
    // The switch that makes it useless while it is on: synchronization, for a delay's own time.
    const RPluginParameter* replacedBy = nullptr;

    // What counts at the moment: for the sound, and for controls to show.
    double GetValue() const noexcept { return value.GetCurrent(); }
    int32_t GetIndex() const noexcept { return static_cast<int32_t>(GetValue()); }
    bool IsOn() const noexcept { return GetValue() != 0; }
    bool IsUsable() const noexcept { return !replacedBy || !replacedBy->IsOn(); }
    // A new value (amount 1), or one near the old value, which leads no further away than a new one would.
    void Randomize(double amount) noexcept;

    // A group belongs to itself.
    const RString& GetGroup() const noexcept { return value.type == RParameterValue::Group ? name : group; }
    RString GetFullName() const;  // "Tap 1 - Feedback", as hosts know it

    // As an attribute of the effect's settings; where that is missing, loading sets the default. Copies of a
    // group differ by the number at the end of their identifiers; without it a group can be loaded into
    // another.
    void Save(RXMLItem& item, bool withoutNumber = false) const;
    void Load(const RXMLItem& item, bool withoutNumber = false);

private:
    RString GetAttributeName(bool withoutNumber) const;
};

// "first - second", or the one of them that is not empty.
RString RJoinParameterName(const RString& first, const RString& second);
