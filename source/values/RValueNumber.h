#pragma once

#include <cstdint>

#include "values/RValue.h"
#include "values/RValueLink.h"

// A number between limits; its types are listed at the end. Subclasses give it other texts or another scale.
template <class T>
class RValueNumber : public RValue {
public:
    explicit RValueNumber(RValueLink<T> number = T{0}, T lowest = T{0}, T highest = T{100});

    T GetNumber() const noexcept { return link.Get(); }
    void Bind(RValueLink<T> number);  // to another field; the limits hold there too
    bool IsLinked() const noexcept override { return link.IsLinked(); }

    RString GetValueText() const override;
    void SetValueText(const RString& text) override;
    bool SetDefault() override { return Take(defaultNumber); }
    void Save(RXMLItem& item) const override;
    void Load(const RXMLItem& item) override;  // as it stands, without the limits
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

    // For the owner to set. Steps grow from the increment to the maximal one.
    T minimum;
    T maximum;
    T increment;
    T maximalIncrement;
    T defaultNumber;
    RString format = "{0}";  // of RFormatter

protected:
    virtual RString ToText(T number) const;
    virtual bool FromText(const RString& text, T& number) const;
    virtual T Constrain(T number) const;                // the nearest that the value may have
    virtual double GetNumberAt(double position) const;  // unlimited
    virtual T Move(T number, double distance) const;    // unlimited

    void Write(T number);
    // Steps of at most a hundredth of the range.
    void SetIncrements(T fine, T coarse);
    // By a part of the way from one limit to the other.
    bool MoveRelative(double distance);

private:
    bool Take(T number);    // true also when the limits lead back to the old number
    bool Change(T number);  // true when it is another one afterwards

    RValueLink<T> link;
};

// Keeps to multiples of a step, and to the limits even where they are none. It never moves by less than a
// step.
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
