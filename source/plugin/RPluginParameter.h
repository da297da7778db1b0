#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <span>

#include "foundation/RString.h"
#include "streams/xml/RXMLItem.h"
#include "values/RUnitText.h"

// One parameter of an effect: its value, the texts that a user sees, and how the parameter panel shows it.
// The effect owns an array of them; hosts and controls change the values in place and then tell the effect
// (RPluginHost::NotifyParameterChanged).
struct RPluginParameter {
    // Hosts know the numbers. A group heads the parameters that follow it, up to the next one.
    enum Type : int32_t { None, Float, Integer, Enumeration, Switch, Group, Button, Text };

    void InitFloat(const RString& newName, const RString& newId, const RString& newHelp, double lowest,
                   double highest, double newDefault, const RUnit* newUnit = nullptr);
    void InitEnum(const RString& newName, const RString& newId, const RString& newHelp,
                  std::span<const char* const> newEntries, int32_t newDefault);
    void InitSwitch(const RString& newName, const RString& newId, const RString& newHelp, bool newDefault);
    void InitGroup(const RString& newName, const RString& newId, const RString& newHelp, bool newDefault);

    // What counts for the sound now. A host thread or a control may be writing it.
    double GetValue() const noexcept { return Read(isGliding ? glideValue : value); }
    int32_t GetIndex() const noexcept { return Read(index); }
    bool IsOn() const noexcept { return Read(on) != 0; }
    // Within the limits; what is not a number changes nothing.
    void SetValue(double number) noexcept;
    void SetIndex(int32_t number) noexcept;
    void SetOn(uint8_t number) noexcept { Write(on, number); }

    RString GetFullName() const;  // "prefix - qualifier"
    RString GetValueText() const;
    // What a user typed: a text like that of GetValueText, or a number in the unit that it shows. False, and
    // no change, when it means nothing.
    bool SetValueText(const RString& valueText);

    void CopyValue(const RPluginParameter& other);
    // A new value (amount 1), or one near the old value.
    void Randomize(double amount, bool isForced = false);

    // As an attribute of the effect's settings. Copies of a group differ by the number at the end of their
    // identifiers; without it a group can be loaded into another.
    void Save(RXMLItem& item, bool withoutNumber = false) const;
    void Load(const RXMLItem& item, bool withoutNumber = false);

    Type type = None;
    RString name;       // "Delay mode"
    RString id;         // "DelayMode"
    RString help;       // with <name> and <value> marked
    RString prefix;     // of the full name
    RString qualifier;  // likewise

    // The value and its limits. An integer and the entry of an enumeration stand in `index`; the limits of an
    // enumeration are 0 and its last entry.
    double minimum = 0;
    double maximum = 0;
    double defaultValue = 0;
    double value = 0;
    int32_t index = 0;
    uint8_t on = 0;  // of a switch or a group: old settings may hold other numbers than 0 and 1
    RString text;
    std::span<const char* const> entries;
    std::function<void(int32_t parameterIndex)> press;  // what a button does

    double appliedValue = 0;  // what the last block of sound ended with: the next one glides on from there
    double glideValue = 0;    // counts in place of the value while the host glides to that
    bool isGliding = false;

    enum Scale : int32_t { Linear, Squared, FourthPower };  // of a position between 0 and 1
    Scale scale = Linear;
    const RUnit* unit = nullptr;  // texts of the value, in both directions
    RString format;               // of RFormatter, for a value without a unit

    bool isAutomatable = true;    // the host sees it
    bool isInterpolated = false;  // it glides within long blocks
    bool needsUpdate = true;      // the effect computes something from it: a change is followed by an update
    bool isRandomizable = true;
    bool isRandomizedWhole = false;  // to whole numbers
    bool isAutoGainTarget = false;   // the automatic gain may change it
    bool isEnabled = true;
    int32_t order = 0;  // the host's parameters can be sorted by it

    // For the parameter panel. It has three modes: sliders, knobs, buttons.
    using PanelModes = std::array<int32_t, 3>;
    PanelModes columns{};
    PanelModes positionShifts{};
    bool hasSwitch = true;  // a group without one is a heading only
    bool joinsRow = false;  // a group stands beside the one before, not below it
    bool endsGroup = false;
    bool isFramed = true;
    bool isCollapsible = false;
    bool hasBoldLabel = false;
    bool isHidden = false;
    bool isInMainView = true;
    bool isInAdvancedView = false;
    bool isCaptionButton = false;  // a switch in the caption of its group
    bool isPushButton = false;     // a switch that looks like a button
    bool isSwitcher = false;       // an integer with arrows
    bool isSelector = false;       // an enumeration that shows all its entries

private:
    template <class T>
    static T Read(const T& field) noexcept {
        return std::atomic_ref(const_cast<T&>(field)).load(std::memory_order_relaxed);
    }
    template <class T>
    static void Write(T& field, T number) noexcept {
        std::atomic_ref(field).store(number, std::memory_order_relaxed);
    }

    void Describe(Type newType, const RString& newName, const RString& newId, const RString& newHelp);
    RString GetAttributeName(bool withoutNumber) const;
};

// "first - second", or the one of them that is not empty.
RString RJoinParameterName(const RString& first, const RString& second);
