#include "editor/multiparameters/RMultiparameterControls.h"

#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/forms/RTellHost.h"
#include "modulators/RModulation.h"
#include "values/RValueNumber.h"

namespace {

class Value final : public RValueNumber<double> {
public:
    explicit Value(const RMultiParameter& shown) : RValueNumber(0.5, 0, 1), multiParameter(shown) {}

    bool SetDefault() override { return SetPlain(multiParameter.defaultValue); }

private:
    RString ToText(double number) const override { return multiParameter.GetValueText(number); }
    bool FromText(const RString& text, double& number) const override {
        return multiParameter.ReadValueText(text, number);
    }

    const RMultiParameter& multiParameter;
};

void Tell(const RControl& control, const RMultiParameter& moved) {
    RTellHost(control, moved.GetModulation().plugin, moved.value);
}

}  // namespace

RString RGetMultiparameterTitle(const RMultiParameter& shown, int32_t index) {
    const RSynchronizerLock guard(shown.GetModulation().editorLock);
    if (!shown.name.IsEmpty()) return shown.name;
    return RTranslate("Multiparameter ") + RString::FromInteger(index + 1);
}

RRow RBindMultiparameter(RControlValue& control, RMultiParameter& moved) {
    const auto value = std::make_shared<Value>(moved);
    control.SetValue(value);
    return RBind(control, *value,
                 {[&moved] { return moved.value.GetValue(); },
                  [&control, &moved](double number) {
                      moved.value.value.Set(number);
                      Tell(control, moved);
                  }});
}

// A trigger comes up by itself.
RRow RBindMultiparameter(RButton& button, RMultiParameter& moved) {
    return RBindSwitch(
        button,
        {[&moved] { return moved.mode == RMultiParameterMode::Switch && moved.value.GetValue() >= 0.5; },
         [&button, &moved](double) {
             moved.Toggle();
             Tell(button, moved);
         }});
}
