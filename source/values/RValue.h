#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "foundation/texts/RCharFilter.h"
#include "foundation/texts/RString.h"
#include "values/RStorable.h"

// The value that a control edits: a number with its texts, its limits and its position between them, from 0
// to 1. The number is stored either in this object or in a field of the owner (RValueLink).
// Functions that change the number return true if it has changed. The owner must keep other threads away.
//
// A modulator can temporarily move the number away from the value that is set. Only the functions
// in the section "For showing it" take that into account. All others use the value that is set, so
// an edit starts from there.
class RValue : public RStorable {
public:
    // If set, these functions replace the texts of the class, for example by those of a unit:
    //     value.toText = RUnit::Pan.toText;
    //     value.fromText = RUnit::Pan.fromText;
    // For a choice, the number is the index of the entry.
    std::function<RString(double number)> toText;
    std::function<bool(const RString& text, double& number)> fromText;

    RString GetText() const;
    bool SetText(const RString& text);  // for typed text; returns false and changes nothing if it is invalid

    // True if the number is a field of the owner. Controls then don't save it with their window's state.
    virtual bool IsLinked() const noexcept { return false; }

    virtual double GetPlain() const = 0;  // the number, or the index of a choice
    virtual bool SetPlain(double number) = 0;

    // Reads the name, limits, format and initial number from the attributes of a window definition.
    virtual void LoadDefinition(const RXMLItem& definition);
    virtual const RCharFilter& GetCharFilter() const { return RCharFilter::AllFilter; }  // valid when typing

    virtual RString FormatValue() const = 0;
    virtual bool ParseText(const RString& text) = 0;
    virtual void Validate() = 0;  // moves the number back into the limits

    virtual bool Step(int32_t count, int32_t power) = 0;  // larger steps for a higher power: 2^power
    virtual bool StepFine(int32_t count) = 0;

    virtual double GetRelative() const = 0;  // 0 to 1
    virtual bool SetRelative(double position) = 0;
    virtual RString GetTextAt(double position) const = 0;  // the text for this position
    virtual double GetZero() const { return 0; }  // the position of 0 if the limits are on both sides of it

    // Choices and integers also have an index, the position in the list of all possible values. For others,
    // GetCount returns 0.
    virtual int32_t GetCount() const { return 0; }
    virtual int32_t GetIndex() const;  // the nearest choice, because a number may lie between two
    virtual bool SetIndex(int32_t index) { return SetRelative(GetPosition(index)); }
    virtual RString GetTextAtIndex(int32_t index) const { return GetTextAt(GetPosition(index)); }

    // --- For showing it -----------------------------------------------------------------------------------
    virtual double GetShownRelative() const { return modulated ? modulated->relative : GetRelative(); }
    virtual RString GetShownText() const { return modulated ? modulated->text : GetText(); }
    int32_t GetShownIndex() const { return FindIndex(GetShownRelative()); }
    void ShowModulated(double number);  // sets the number to show while a modulator moves it

protected:
    RValue() { SetName("value"); }

private:
    int32_t FindIndex(double position) const;
    double GetPosition(int32_t index) const;

    struct Modulated {
        double relative;
        RString text;
    };
    std::optional<Modulated> modulated;
};
