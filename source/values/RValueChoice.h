#pragma once

#include <cstdint>

#include "foundation/texts/RStringList.h"
#include "values/REnumNames.h"
#include "values/RValue.h"
#include "values/RValueLink.h"

// One out of a row of named entries. It is shown, typed and stored by its name.
class RValueChoice : public RValue {
public:
    int32_t GetIndex() const override = 0;
    int32_t defaultIndex = 0;

    bool SetDefault() override { return Take(defaultIndex); }
    void LoadDefinition(const RXMLItem& definition) override;

    double GetPlain() const override { return GetIndex(); }
    bool SetPlain(double index) override;
    RString FormatValue() const override { return GetEntryName(GetIndex()); }
    bool ParseText(const RString& text) override;
    void Validate() override { Choose(GetIndex()); }
    bool Step(int32_t count, int32_t) override { return StepFine(count); }
    bool StepFine(int32_t count) override;
    double GetRelative() const override;
    bool SetRelative(double position) override { return Take(GetIndexAt(position)); }
    RString GetTextAt(double position) const override { return GetEntryName(GetIndexAt(position)); }
    bool SetIndex(int32_t index) override { return Take(index); }
    RString GetTextAtIndex(int32_t index) const override { return GetEntryName(index); }

protected:
    virtual void WriteIndex(int32_t index) = 0;
    virtual RString GetEntryName(int32_t index) const = 0;  // empty when there is none

    void Choose(int64_t index);  // the nearest that there is

private:
    bool Change(int64_t index);  // true when it is another one afterwards
    int32_t GetIndexAt(double position) const;
    bool Take(int32_t index);  // true also when the row's end leads back to the old entry
};

// An entry of an enumeration that has names (REnumNames.h):
//     RValueEnum<RRangeMode> value(&slot.rangeMode);
template <RNamedEnum E>
class RValueEnum final : public RValueChoice {
public:
    explicit RValueEnum(RValueLink<E> entry = E{}) : link(entry) {
        Validate();
        defaultIndex = GetIndex();
    }

    void Bind(RValueLink<E> entry) {  // to another field
        link = entry;
        Validate();
    }
    bool IsLinked() const noexcept override { return link.IsLinked(); }
    E GetEntry() const noexcept { return link.Get(); }
    int32_t GetIndex() const override { return static_cast<int32_t>(link.Get()); }
    int32_t GetCount() const override { return REnumCount<E>; }

    // Texts of the owner are stored too. A name that is unknown means the fallback of the enumeration.
    RString GetValueText() const override { return GetText(); }
    void SetValueText(const RString& text) override {
        if (fromText)
            SetText(text);
        else
            link.Set(RParseEnum<E>(text));
    }

protected:
    void WriteIndex(int32_t index) override { link.Set(static_cast<E>(index)); }
    RString GetEntryName(int32_t index) const override { return RGetEnumName(static_cast<E>(index)); }

private:
    RValueLink<E> link;
};

// An entry of a list that is known only when the program runs:
//     RValueList value(&index, {"Serial", "Parallel"});
class RValueList final : public RValueChoice {
public:
    RValueList(RValueLink<int32_t> index, RStringList names);

    void Bind(RValueLink<int32_t> index);  // to another field
    bool IsLinked() const noexcept override { return link.IsLinked(); }
    int32_t GetIndex() const override { return link.Get(); }
    int32_t GetCount() const override { return entries.Count(); }

    RString GetValueText() const override { return FormatValue(); }
    void SetValueText(const RString& text) override { ParseText(text); }
    void LoadDefinition(const RXMLItem& definition) override { RValue::LoadDefinition(definition); }

protected:
    void WriteIndex(int32_t index) override { link.Set(index); }
    RString GetEntryName(int32_t index) const override;

private:
    RValueLink<int32_t> link;
    RStringList entries;
};
