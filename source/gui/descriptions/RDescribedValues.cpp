#include "gui/controls/RContentData.h"
#include "gui/controls/stml/RSTMLItem.h"
#include "gui/descriptions/RDescribedKinds.h"
#include "values/RLocale.h"
#include "values/RThreadPriority.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"

namespace {

// By the types that descriptions give them.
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

std::shared_ptr<RValue> MakeValue(RDescribedElement& element) {
    element.GetItem().GetRequiredAttribute("type");  // or it throws
    const RString type = element.GetText("type");
    // The value reads them itself.
    for (const char* const key : {"id", "min", "max", "default", "value", "inc", "maxinc", "format", "step"})
        element.Find(key);
    for (const ValueKind& kind : kinds) {
        if (!type.EqualsNoCase(RString::FromStaticText(kind.type))) continue;
        std::shared_ptr<RValue> value = kind.make();
        value->LoadDefinition(element.GetItem());
        value->Validate();
        return value;
    }
    element.Remark(RFormat("There is no value of the type \"{0}\".", type));
    return {};
}

}  // namespace

std::shared_ptr<RValue> RMakeDescribedValue(RDescribedElement& element, const char* part) {
    std::shared_ptr<RValue> value;
    element.ReadParts(part, [&](RDescribedElement& described) {
        if (!value) value = MakeValue(described);
    });
    return value;
}
