#include "gui/editors/RCreatePluginParameterControl.h"

#include <limits>

#include "foundation/RFormatter.h"
#include "foundation/RTranslate.h"
#include "gui/controls/RButton.h"
#include "gui/controls/RCheckBox.h"
#include "gui/controls/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RSwitcher.h"
#include "values/RValueChoice.h"
#include "values/RValueNumber.h"
#include "values/RValueScalePower.h"

namespace {

using Type = RParameterValue::Type;

template <class T>
std::unique_ptr<RValueNumber<T>> MakeNumber(RParameterValue& value, RValueLink<T> link, T lowest, T highest) {
    auto number = std::make_unique<RValueNumber<T>>(link, lowest, highest);
    number->defaultNumber = static_cast<T>(value.defaultValue);
    number->toText = [&value](double plain) { return value.ToText(plain); };
    number->fromText = [&value](const RString& text, double& plain) { return value.FromText(text, plain); };
    return number;
}

std::shared_ptr<RValue> MakeInteger(RParameterValue& value) {
    return MakeNumber(value, value.LinkIndex(), static_cast<int32_t>(value.minimum),
                      static_cast<int32_t>(value.maximum));
}

std::shared_ptr<RValue> MakeFloat(RParameterValue& value) {
    // A number from old settings may be beyond the limits: it stays there until the user changes it.
    constexpr double anything = std::numeric_limits<double>::max();
    auto number = MakeNumber(value, value.LinkFloat(), -anything, anything);
    number->minimum = value.minimum;
    number->maximum = value.maximum;
    number->increment = (value.maximum - value.minimum) * 0.0005;
    number->maximalIncrement = 10 * number->increment;
    switch (value.scale) {
        case RParameterValue::Squared:
            return std::make_shared<RValueScaleSqr>(std::move(number));
        case RParameterValue::FourthPower:
            return std::make_shared<RValueScalePower<4>>(std::move(number));
        default:
            return number;
    }
}

std::shared_ptr<RValue> MakeChoice(RParameterValue& value) {
    RStringList names;
    for (const char* const entry : value.entries)
        names.Append(RString::FromStaticText(entry));
    auto choice = std::make_shared<RValueList>(value.LinkIndex(), std::move(names));
    choice->defaultIndex = static_cast<int32_t>(value.defaultValue);
    return choice;
}

RContentDataRef MakeName(const RPluginParameter& parameter) {
    RContentDataRef name = RContentDataRef::FromText(parameter.name);
    if (parameter.panel.hasBoldLabel) name.Change().font = RStdFont::Bold;
    return name;
}

RControl& AddSwitcher(RControl& parent, const RPluginParameter& parameter, std::shared_ptr<RValue> value) {
    auto& switcher = parent.Add<RSwitcher>(parameter.id, std::move(value));
    RAddLabeledChild(parent, MakeName(parameter), switcher);
    return switcher;
}

RControl& AddSelector(RControl& parent, RPluginParameter& parameter) {
    auto& selector = parent.Add<RSelector>(parameter.id, MakeChoice(parameter.value));
    selector.hasGradient = true;
    selector.minimalClientSize.height = 24;
    RAddLabeledChild(parent, MakeName(parameter), selector);
    return selector;
}

// Writes its text into the parameter before others hear of a change.
class TextEdit final : public REdit {
public:
    TextEdit(RControl& newParent, const RString& newName, RParameterValue& itsValue)
        : REdit(newParent, newName, itsValue.GetText()), value(itsValue) {
        onChange.Connect(this, [](TextEdit& edit) { edit.value.SetText(edit.GetText()); });
    }
    void Actualise() override {
        if (GetText() != value.GetText()) SetText(value.GetText());
        REdit::Actualise();
    }

private:
    RParameterValue& value;
};

RControl& AddText(RControl& parent, RPluginParameter& parameter) {
    auto& edit = parent.Add<TextEdit>(parameter.id, parameter.value);
    RAddLabeledChild(parent, MakeName(parameter), edit);
    return edit;
}

RControl& AddNumber(RControl& parent, const RPluginParameter& parameter, std::shared_ptr<RValue> value,
                    REditorMode mode) {
    return RCreateValueControl(parent, mode, MakeName(parameter), parameter.id, std::move(value));
}

RControl& AddSwitch(RControl& parent, const RPluginParameter& parameter, bool& isOn) {
    if (!parameter.panel.isPushButton) {
        auto& box = parent.Add<RCheckBox>(parameter.id, MakeName(parameter));
        box.BindFlag(&isOn);
        return RAddUnlabeledChild(parent, box);
    }
    auto& button = parent.Add<RButton>(parameter.id, MakeName(parameter));
    button.isSwitchable = true;
    button.BindSwitch(&isOn);
    return RAddUnlabeledChild(parent, button);
}

RControl& AddControl(RControl& parent, RPluginParameter& parameter, bool& isOn, REditorMode mode) {
    RParameterValue& value = parameter.value;
    switch (value.type) {
        case Type::Float:
            return AddNumber(parent, parameter, MakeFloat(value), mode);
        case Type::Integer:
            return parameter.panel.isSwitcher ? AddSwitcher(parent, parameter, MakeInteger(value))
                                              : AddNumber(parent, parameter, MakeInteger(value), mode);
        case Type::Enumeration:
            return parameter.panel.isSelector ? AddSelector(parent, parameter)
                                              : AddSwitcher(parent, parameter, MakeChoice(value));
        case Type::Text:
            return AddText(parent, parameter);
        default:
            return AddSwitch(parent, parameter, isOn);
    }
}

RString MakeHelp(const RPluginParameter& parameter) {
    const RParameterValue& value = parameter.value;
    const bool isNumber = value.type == Type::Float || value.type == Type::Integer;
    if (!isNumber || parameter.help.IsEmpty()) return parameter.help;
    return parameter.help + RFormat(RTranslate("<p><range>Range: {0} to {1}, default {2}</range>"),
                                    value.ToText(value.minimum), value.ToText(value.maximum),
                                    value.ToText(value.defaultValue));
}

}  // namespace

RControl& RCreatePluginParameterControl(RControl& parent, RPluginParameter& parameter, bool& isOn,
                                        REditorMode mode) {
    RControl& control = AddControl(parent, parameter, isOn, mode);
    control.SetHelp(MakeHelp(parameter));
    return control;
}
