#pragma once

#include <cstdint>

#include "values/RValue.h"
#include "values/RValueLink.h"

// A number with limits. The end of this file lists its types. Subclasses change its texts or its scale.
template <class T>
class RValueNumber : public RValue {
public:
    explicit RValueNumber(RValueLink<T> number = T{0}, T lowest = T{0}, T highest = T{100});

    T GetNumber() const noexcept { return link.Get(); }
    void Bind(RValueLink<T> number);  // links the value to another field and applies the limits to it
    bool IsLinked() const noexcept override { return link.IsLinked(); }

    RString GetValueText() const override;
    void SetValueText(const RString& text) override;
    bool SetDefault() override { return Take(defaultNumber); }
    void Save(RXMLItem& item) const override;
    void Load(const RXMLItem& item) override;  // doesn't apply the limits
    void LoadDefinition(const RXMLItem& definition) override;

    const RCharFilter& GetCharFilter() const override;
    double GetPlain() const override { return static_cast<double>(GetNumber()); }
    bool SetPlain(double number) override;
    RString FormatValue() const override { return ToText(GetNumber()); }
    bool ParseText(const RString& text) override;
    void Validate() override { Write(Constrain(GetNumber())); }
    bool Step(int32_t count, int32_t power) override;
    bool StepFine(int32_t count) override;
    double GetRelative() const override;
    bool SetRelative(double position) override;
    RString GetTextAt(double position) const override;
    double GetZero() const override;
    int32_t GetCount() const override;

    // The owner may change these. Steps grow from `increment` to `maximalIncrement`.
    T minimum;
    T maximum;
    T increment;
    T maximalIncrement;
    T defaultNumber;
    RString format = "{0}";  // for RFormatter

protected:
    virtual RString ToText(T number) const;
    virtual bool FromText(const RString& text, T& number) const;
    virtual T Constrain(T number) const;                // the nearest valid number
    virtual double GetNumberAt(double position) const;  // may exceed the limits
    virtual T Move(T number, double distance) const;    // may exceed the limits

    void Write(T number);
    // Sets the increments. If `fine` exceeds 1% of the range, they become 1% and 10% of it instead.
    void SetIncrements(T fine, T coarse);
    // Moves the number by a fraction of its range.
    bool MoveRelative(double distance);

private:
    bool Take(T number);    // also returns true if the limits lead back to the old number
    bool Change(T number);  // returns true if the number has changed

    RValueLink<T> link;
};

// A number that is always a multiple of `step` or one of the limits. Step and StepFine move it to the
// next of these numbers, or further.
class RValueStepDouble : public RValueNumber<double> {
public:
    RValueStepDouble();
    RValueStepDouble(RValueLink<double> number, double lowest, double highest);

    void LoadDefinition(const RXMLItem& definition) override;

    double step;

protected:
    double Constrain(double number) const override;
    double Move(double number, double distance) const override;
};

extern template class RValueNumber<double>;
extern template class RValueNumber<float>;
extern template class RValueNumber<int64_t>;
extern template class RValueNumber<int32_t>;
extern template class RValueNumber<int16_t>;
