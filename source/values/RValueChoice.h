#pragma once

#include <cstdint>

#include "foundation/texts/RStringList.h"
#include "values/REnumNames.h"
#include "values/RValue.h"
#include "values/RValueLink.h"

// A choice from a list of named entries. It is shown, typed and stored by name.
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
    virtual RString GetEntryName(int32_t index) const = 0;  // empty if there is no such entry

    void Choose(int64_t index);  // selects the nearest valid index

private:
    bool Change(int64_t index);  // returns true if the entry has changed
    int32_t GetIndexAt(double position) const;
    bool Take(int32_t index);  // also returns true if the limits lead back to the old entry
};

// A value of an enumeration that has names (REnumNames.h):
//     RValueEnum<RRangeMode> value(&slot.rangeMode);
template <RNamedEnum E>
class RValueEnum final : public RValueChoice {
public:
    explicit RValueEnum(RValueLink<E> entry = E{}) : link(entry) {
        Validate();
        defaultIndex = GetIndex();
    }

    void Bind(RValueLink<E> entry) {  // links the value to another field
        link = entry;
        Validate();
    }
    bool IsLinked() const noexcept override { return link.IsLinked(); }
    E GetEntry() const noexcept { return link.Get(); }
    int32_t GetIndex() const override { return static_cast<int32_t>(link.Get()); }
    int32_t GetCount() const override { return REnumCount<E>; }

    // If the owner has replaced the texts (toText, fromText), the new ones are stored. An unknown name is
    // loaded as the fallback entry of the enumeration.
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

// A choice from a list that is known only at run time:
//     RValueList value(&index, {"Serial", "Parallel"});
class RValueList final : public RValueChoice {
public:
    RValueList(RValueLink<int32_t> index, RStringList names);

    void Bind(RValueLink<int32_t> index);  // links the value to another field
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
