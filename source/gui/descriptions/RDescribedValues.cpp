#include <limits>

#include "gui/controls/RContentData.h"
#include "gui/controls/stml/RSTMLItem.h"
#include "gui/descriptions/RDescribedKinds.h"
#include "values/RLocale.h"
#include "values/RThreadPriority.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"

namespace {

// The kinds of values, by their type names in descriptions.
struct ValueKind {
    const char* type;
    std::shared_ptr<RValue> (*make)();
};
template <class T>
std::shared_ptr<RValue> Make() {
    return std::make_shared<T>();
}
constexpr ValueKind kinds[] = {{"int", Make<RValueNumber<int32_t>>},
                               {"int32", Make<RValueNumber<int32_t>>},
                               {"int64", Make<RValueNumber<int64_t>>},
                               {"int16", Make<RValueNumber<int16_t>>},
                               {"float", Make<RValueNumber<float>>},
                               {"double", Make<RValueNumber<double>>},
                               {"stepdouble", Make<RValueStepDouble>},
                               {"percents", Make<RValuePercents>},
                               {"signalgeneratorshape", Make<RValueSignalGeneratorShape>},
                               {"frequency", Make<RValueFrequency>},
                               {"frequencylog", Make<RValueFrequencyLog>},
                               {"frequencylinear", Make<RValueFrequencyLinear>},
                               {"volume", Make<RValueVolume>},
                               {"panorama", Make<RValuePan>},
                               {"pitch", Make<RValuePitch>},
                               {"timems", Make<RValueTimeMS>},
                               {"stdicon", Make<RValueEnum<RStdIcon>>},
                               {"stdbitmap", Make<RValueEnum<RStdBitmap>>},
                               {"stdcursor", Make<RValueEnum<RStdCursor>>},
                               {"stdfont", Make<RValueEnum<RStdFont>>},
                               {"stdcolor", Make<RValueEnum<RStdColor>>},
                               {"horizontalobjectlayout", Make<RValueEnum<RHorizontalObjectLayout>>},
                               {"verticalobjectlayout", Make<RValueEnum<RVerticalObjectLayout>>},
                               {"language", Make<RValueEnum<RLocale::Language>>},
                               {"country", Make<RValueEnum<RLocale::Country>>},
                               {"threadpriority", Make<RValueEnum<RThread::Priority>>},
                               {"controltype", Make<RValueEnum<RControlType>>},
                               {"captiontype", Make<RValueEnum<RCaptionType>>},
                               {"modalvalue", Make<RValueEnum<RModalValue>>},
                               {"checkboxstate", Make<RValueEnum<RCheckBoxState>>}};

// Values read these attributes themselves, and limit them to what is possible. This only adds the remarks.
void RemarkOnNumbers(const RValue& value, RDescribedElement& element) {
    element.Find("format");
    for (const char* const key : {"inc", "maxinc"})
        element.Get(key, 0.0);
    if (dynamic_cast<const RValueStepDouble*>(&value)) element.Get("step", 0.0);

    const double requested = element.Get("value", element.Get("default", value.GetPlain()));
    constexpr double infinity = std::numeric_limits<double>::infinity();
    if (element.Get("min", -infinity) > element.Get("max", infinity))
        return element.Remark("The maximum is below the minimum.");
    const auto expected = static_cast<float>(requested);  // the precision that all kinds have
    const auto actual = static_cast<float>(value.GetPlain());
    const double position = value.GetRelative();
    if ((position <= 0 && actual > expected) || (position >= 1 && actual < expected))
        element.Remark(RFormat("It begins outside of its limits, which are {0} and {1}.", value.GetTextAt(0),
                               value.GetTextAt(1)));
}

void RemarkOnEntry(const RValueChoice& choice, RDescribedElement& element) {
    const RString entry = element.GetText("default");
    const RString start = element.Get("value", entry);
    if (!start.IsEmpty() && !start.EqualsNoCase(choice.GetText()))
        element.Remark(RFormat("It has no entry \"{0}\".", start));
}

std::shared_ptr<RValue> MakeValue(RDescribedElement& element) {
    const RString type = element.GetRequiredText("type");
    element.Find("id");
    for (const ValueKind& kind : kinds) {
        if (!type.EqualsNoCase(RString::FromStaticText(kind.type))) continue;
        std::shared_ptr<RValue> value = kind.make();
        value->LoadDefinition(element.GetItem());
        value->Validate();
        if (const auto* const choice = dynamic_cast<const RValueChoice*>(value.get()))
            RemarkOnEntry(*choice, element);
        else
            RemarkOnNumbers(*value, element);
        return value;
    }
    // Only the type is wrong, so there are no remarks on the other attributes.
    for (const char* const key : {"min", "max", "default", "value", "inc", "maxinc", "format", "step"})
        element.Find(key);
    RStringList types;
    for (const ValueKind& kind : kinds)
        types.push_back(RString::FromStaticText(kind.type));
    element.Remark(RFormat("There is no type \"{0}\". There are: {1}.", type, types.Join(", ")));
    return {};
}

}  // namespace

std::shared_ptr<RValue> RMakeDescribedValue(RDescribedElement& element, const char* part) {
    std::shared_ptr<RValue> value;
    element.ReadParts(part, [&](RDescribedElement& inner) {
        if (!value) value = MakeValue(inner);
    });
    return value;
}
