#include "editor/multiparameters/RMultiparameterControls.h"

#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/stml/RSTML.h"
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

RString RGetMultiparameterInfo(const RMultiParameter& shown) {
    const RSynchronizerLock guard(shown.GetModulation().editorLock);
    return RSTML::Escape(shown.info);
}

RRow RBindMultiparameter(RControlValue& control, RMultiParameter& moved) {
    const auto value = std::make_shared<Value>(moved);
    control.SetValue(value);
    return RBind(control, *value,
                 {[&moved] { return moved.value.value.Get(); },
                  [&control, &moved](double number) {
                      moved.value.value.Set(number);
                      Tell(control, moved);
                  },
                  [&moved] { return moved.value.GetValue(); }});
}

// A trigger releases itself. The host is notified of that, or it couldn't record the next press.
RRow RBindMultiparameter(RButton& button, RMultiParameter& moved) {
    const auto isDown = [&moved](double value) {
        return moved.mode == RMultiParameterMode::Switch && value >= 0.5;
    };
    const auto isTriggered = std::make_shared<bool>(false);
    RUpdateOnRefresh(button, [&button, &moved, isTriggered] {
        if (!*isTriggered || moved.value.value.Get() >= 0.5) return;
        *isTriggered = false;
        Tell(button, moved);
    });
    return RBindSwitch(button, {[&moved, isDown] { return isDown(moved.value.value.Get()); },
                                [&button, &moved, isTriggered](double) {
                                    moved.Toggle();
                                    Tell(button, moved);
                                    *isTriggered = moved.mode == RMultiParameterMode::Trigger;
                                },
                                [&moved, isDown] { return isDown(moved.value.GetValue()); }});
}
