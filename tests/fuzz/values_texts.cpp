// Reads any text as every kind of value, as people type, hosts send and files hold them.
#include <cmath>
#include <cstdlib>

#include "streams/xml/RXMLItem.h"
#include "values/RNumberText.h"
#include "values/RSignalGeneratorShape.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"

namespace {

// Whatever the text is, the number must stay within the limits, and the value must be able to show it.
template <class T>
void Read(const RString& text) {
    T value;
    value.SetText(text);
    const double number = value.GetNumber();
    if (!(number >= value.minimum && number <= value.maximum)) std::abort();
    if (value.GetText().IsEmpty()) std::abort();
}

template <class T>
void Load(const RString& text) {
    RXMLItem item;
    for (const char* const name : {"value", "min", "max", "default", "inc", "maxinc", "step"})
        item.SetAttribute(RString::FromStaticText(name), text);
    T value;
    value.Load(item);
    value.Save(item);
    if (!std::isfinite(static_cast<double>(value.GetNumber()))) std::abort();
    value.LoadDefinition(item);
    value.Step(1, 3);
    value.StepFine(-1);
    value.SetRelative(0.5);
    value.GetTextAtIndex(1);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const RString text = RString::FromUTF8({reinterpret_cast<const char*>(data), size});
    Read<RValueNumber<double>>(text);
    Read<RValueNumber<float>>(text);
    Read<RValueNumber<int64_t>>(text);
    Read<RValueNumber<int32_t>>(text);
    Read<RValueNumber<int16_t>>(text);
    Read<RValuePercents>(text);
    Read<RValueVolume>(text);
    Read<RValuePan>(text);
    Read<RValueTimeMS>(text);
    Read<RValueFrequency>(text);
    Read<RValueFrequencyLog>(text);
    Read<RValueFrequencyLinear>(text);
    Read<RValuePitch>(text);
    Read<RValueSignalGeneratorShape>(text);
    Read<RValueMIDINote>(text);
    Load<RValueNumber<double>>(text);
    Load<RValueNumber<float>>(text);
    Load<RValueNumber<int64_t>>(text);
    Load<RValueNumber<int32_t>>(text);
    Load<RValueNumber<int16_t>>(text);
    Load<RValueFrequency>(text);
    Load<RValueStepDouble>(text);

    RValueEnum<RSignalGeneratorShape>().SetText(text);
    RValueEnum<RSignalGeneratorShape>().SetValueText(text);
    RParseIntPair(text);
    RParseDoublePair(text);
    return 0;
}
