#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "foundation/texts/RCharFilter.h"
#include "foundation/texts/RString.h"
#include "values/RStorable.h"

// What a control edits: a number with its texts, its limits and its place between 0 and 1. The number may be
// the value's own or a field of the owner (RValueLink), which then changes with it.
// Operations that move the number give true when they did. The owner keeps other threads away.
//
// A modulator may take the number away from what is set for the moment. Only the operations for showing it
// know that: whoever changes the number begins at what is set.
class RValue : public RStorable {
public:
    // When set, they take the place of the class's own texts, as the two of a unit:
    //     value.toText = RUnit::Pan.toText;
    //     value.fromText = RUnit::Pan.fromText;
    // Of a choice the number is the index.
    std::function<RString(double number)> toText;
    std::function<bool(const RString& text, double& number)> fromText;

    RString GetText() const;
    bool SetText(const RString& text);  // what the user typed; false, and no change: it means nothing

    // The number is somebody else's, who keeps it: controls don't save it with the state of their window.
    virtual bool IsLinked() const noexcept { return false; }

    virtual double GetPlain() const = 0;  // the number, or the index of a choice
    virtual bool SetPlain(double number) = 0;

    // Name, limits, format and first number from the attributes of a window definition.
    virtual void LoadDefinition(const RXMLItem& definition);
    virtual const RCharFilter& GetCharFilter() const { return RCharFilter::AllFilter; }  // for typing

    virtual RString FormatValue() const = 0;
    virtual bool ParseText(const RString& text) = 0;
    virtual void Validate() = 0;  // back into the limits

    virtual bool Step(int32_t count, int32_t power) = 0;  // grows with the power of 2
    virtual bool StepFine(int32_t count) = 0;

    virtual double GetRelative() const = 0;  // 0 to 1
    virtual bool SetRelative(double position) = 0;
    virtual RString GetTextAt(double position) const = 0;  // what that position would show
    virtual double GetZero() const { return 0; }  // the position of 0 among numbers on both sides of it

    // For values with a list of choices; 0 for others.
    virtual int32_t GetCount() const { return 0; }
    virtual int32_t GetIndex() const;  // the nearest one, as a number may lie between them
    virtual bool SetIndex(int32_t index) { return SetRelative(GetPosition(index)); }
    virtual RString GetTextAtIndex(int32_t index) const { return GetTextAt(GetPosition(index)); }

    // --- For showing it -----------------------------------------------------------------------------------
    virtual double GetShownRelative() const { return moved ? moved->relative : GetRelative(); }
    virtual RString GetShownText() const { return moved ? moved->text : GetText(); }
    int32_t GetShownIndex() const { return FindIndex(GetShownRelative()); }
    void ShowAt(double number);  // where it is at the moment

protected:
    RValue() { SetName("value"); }

private:
    int32_t FindIndex(double position) const;
    double GetPosition(int32_t index) const;

    struct Moved {
        double relative;
        RString text;
    };
    std::optional<Moved> moved;
};
