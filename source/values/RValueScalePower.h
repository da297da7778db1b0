#pragma once

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "values/RValue.h"

// Shows another value on a scale that gives small numbers more room: position x of the control corresponds to
// position x^power of the value. Everything else is passed on to that value, including its name in files.
template <int power>
class RValueScalePower : public RValue {
public:
    explicit RValueScalePower(RValue& value) : wrapped(value) {}
    explicit RValueScalePower(std::unique_ptr<RValue> value) : owned(std::move(value)), wrapped(*owned) {}

    RString GetValueText() const override { return wrapped.GetValueText(); }
    void SetValueText(const RString& text) override { wrapped.SetValueText(text); }
    bool SetDefault() override { return wrapped.SetDefault(); }
    void Save(RXMLItem& item) const override { wrapped.Save(item); }
    void Load(const RXMLItem& item) override { wrapped.Load(item); }
    void LoadDefinition(const RXMLItem& definition) override { wrapped.LoadDefinition(definition); }

    const RCharFilter& GetCharFilter() const override { return wrapped.GetCharFilter(); }
    double GetPlain() const override { return wrapped.GetPlain(); }
    bool SetPlain(double number) override { return wrapped.SetPlain(number); }
    RString FormatValue() const override { return wrapped.GetText(); }
    bool ParseText(const RString& text) override { return wrapped.SetText(text); }
    void Validate() override { wrapped.Validate(); }
    bool Step(int32_t count, int32_t stepPower) override { return wrapped.Step(count, stepPower); }
    bool StepFine(int32_t count) override {
        return SetRelative(std::clamp(GetRelative() + count * 0.001, 0.0, 1.0));
    }
    double GetRelative() const override { return std::pow(wrapped.GetRelative(), 1.0 / power); }
    bool SetRelative(double position) override { return wrapped.SetRelative(std::pow(position, power)); }
    RString GetTextAt(double position) const override { return wrapped.GetTextAt(std::pow(position, power)); }
    double GetZero() const override { return std::pow(wrapped.GetZero(), 1.0 / power); }
    int32_t GetCount() const override { return wrapped.GetCount(); }
    bool SetIndex(int32_t index) override { return wrapped.SetIndex(index); }
    RString GetTextAtIndex(int32_t index) const override { return wrapped.GetTextAtIndex(index); }

private:
    std::unique_ptr<RValue> owned;
    RValue& wrapped;
};

using RValueScaleSqr = RValueScalePower<2>;
