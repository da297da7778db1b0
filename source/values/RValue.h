#pragma once

#include <cstdint>
#include <functional>

#include "foundation/RCharFilter.h"
#include "foundation/RString.h"
#include "values/RStorable.h"

// What a control edits: a number with its texts, its limits and its place between 0 and 1. The number may be
// the value's own or a field of the owner (RValueLink), which then changes with it.
// Operations that change the number give true when they did. The owner keeps other threads away.
class RValue : public RStorable {
public:
    // Takes the place of the class's own texts in both directions: an empty text asks for what to show, any
    // other is to be read into the value.
    std::function<RString(const RString& text)> textCallback;

    RString GetText() const;
    bool SetText(const RString& text);  // what the user typed

    // Name, limits, format and first number from the attributes of a window definition.
    virtual void LoadDefinition(const RXMLItem& definition);
    virtual const RCharFilter& GetCharFilter() const = 0;  // for typing

    virtual RString FormatValue() const = 0;
    virtual bool ParseText(const RString& text) = 0;
    virtual void Validate() = 0;  // back into the limits

    virtual bool Step(int32_t count, int32_t power) = 0;  // grows with the power of 2
    virtual bool StepFine(int32_t count) = 0;

    virtual double GetRelative() const = 0;  // 0 to 1
    virtual bool SetRelative(double position) = 0;
    virtual RString GetTextAt(double position) const = 0;  // what that position would show

    // For values with a list of choices; 0 for others.
    virtual int32_t GetCount() const { return 0; }
    virtual bool SetIndex(int32_t index) { return SetRelative(GetPosition(index)); }
    virtual RString GetTextAtIndex(int32_t index) const { return GetTextAt(GetPosition(index)); }

protected:
    RValue() { SetName("value"); }

private:
    double GetPosition(int32_t index) const;
};
