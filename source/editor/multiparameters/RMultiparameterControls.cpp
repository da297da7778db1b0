#include "editor/multiparameters/RMultiparameterControls.h"

#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/forms/RRows.h"
#include "gui/forms/RTellHost.h"
#include "modulators/RModulation.h"
#include "values/RValueNumber.h"

namespace {

class Value final : public RValueNumber<double> {
public:
    explicit Value(const RMultiParameter& newMultiParameter)
        : RValueNumber(0.5, 0, 1), multiParameter(newMultiParameter) {}

    bool SetDefault() override { return SetPlain(multiParameter.defaultValue); }

private:
    RString ToText(double number) const override { return multiParameter.GetValueText(number); }
    bool FromText(const RString& text, double& number) const override {
        return multiParameter.ReadValueText(text, number);
    }

    const RMultiParameter& multiParameter;
};

void Tell(const RControl& control, const RMultiParameter& multiParameter) {
    RTellHost(control, multiParameter.GetModulation().plugin, multiParameter.value);
}

}  // namespace

RString RGetMultiparameterTitle(const RMultiParameter& multiParameter, int32_t index) {
    const RSynchronizerLock guard(multiParameter.GetModulation().editorLock);
    if (!multiParameter.name.IsEmpty()) return multiParameter.name;
    return RTranslate("Multiparameter ") + RString::FromInteger(index + 1);
}

void RBindMultiparameter(RControlValue& control, RMultiParameter& multiParameter) {
    const auto value = std::make_shared<Value>(multiParameter);
    control.SetValue(value);
    RBind(control, *value,
          {[&multiParameter] { return multiParameter.value.value.Get(); },
           [&control, &multiParameter](double number) {
               multiParameter.value.value.Set(number);
               Tell(control, multiParameter);
           },
           [&multiParameter] { return multiParameter.value.GetValue(); }});
}

void RBindMultiparameter(RButton& button, RMultiParameter& multiParameter) {
    const auto isDown = [&multiParameter](double value) {
        return multiParameter.mode == RMultiParameterMode::Switch && value >= 0.5;
    };
    RBindSwitch(button, {[&multiParameter, isDown] { return isDown(multiParameter.value.value.Get()); },
                         [&button, &multiParameter](double) {
                             multiParameter.Toggle();
                             Tell(button, multiParameter);
                         },
                         [&multiParameter, isDown] { return isDown(multiParameter.value.GetValue()); }});
}
