#include "gui/editors/RCreatePluginParameterControl.h"

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/editors/RValueParameter.h"

namespace {

using Type = RParameterValue::Type;

RContentDataRef MakeName(const RPluginParameter& parameter) {
    RContentDataRef name = RContentDataRef::FromText(parameter.name);
    if (parameter.panel.hasBoldLabel) name.Change().font = RStdFont::Bold;
    return name;
}

RControl& AddSwitcher(RControl& parent, RPluginParameter& parameter) {
    auto& switcher = parent.Add<RSwitcher>(parameter.id, std::make_shared<RValueParameter>(parameter.value));
    RAddLabeledChild(parent, MakeName(parameter), switcher);
    return switcher;
}

RControl& AddSelector(RControl& parent, RPluginParameter& parameter) {
    auto& selector = parent.Add<RSelector>(parameter.id, std::make_shared<RValueParameter>(parameter.value));
    selector.hasGradient = true;
    selector.minimalClientSize.height = 24;
    RAddLabeledChild(parent, MakeName(parameter), selector);
    return selector;
}

class TextEdit final : public REdit {
public:
    TextEdit(RControl& newParent, const RString& newName, RParameterValue& itsValue)
        : REdit(newParent, newName, itsValue.GetText()), value(itsValue) {}
    void PostChangeEvent() override {
        value.SetText(GetText());
        REdit::PostChangeEvent();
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

RControl& AddNumber(RControl& parent, RPluginParameter& parameter, REditorMode mode) {
    return RCreateValueControl(parent, mode, MakeName(parameter), parameter.id,
                               std::make_shared<RValueParameter>(parameter.value));
}

void Bind(RCheckBox& box, bool& flag) {
    box.BindFlag(&flag);
}

void Bind(RButton& button, bool& flag) {
    button.isSwitchable = true;
    button.BindSwitch(&flag);
}

// A check box or a button.
template <class Control>
class Switch final : public Control {
public:
    Switch(RControl& newParent, const RString& newName, RPluginParameter& parameter)
        : Control(newParent, newName, MakeName(parameter)), value(parameter.value), isOn(value.IsOn()) {
        Bind(*this, isOn);
    }
    void PostChangeEvent() override {
        value.Set(isOn);
        Control::PostChangeEvent();
    }
    void Actualise() override {
        isOn = value.IsOn();
        Control::Actualise();
    }

private:
    RParameterValue& value;
    bool isOn;
};

RControl& AddSwitch(RControl& parent, RPluginParameter& parameter) {
    if (parameter.panel.isPushButton)
        return RAddUnlabeledChild(parent, parent.Add<Switch<RButton>>(parameter.id, parameter));
    return RAddUnlabeledChild(parent, parent.Add<Switch<RCheckBox>>(parameter.id, parameter));
}

RControl& AddControl(RControl& parent, RPluginParameter& parameter, REditorMode mode) {
    switch (parameter.value.type) {
        case Type::Float:
            return AddNumber(parent, parameter, mode);
        case Type::Integer:
            return parameter.panel.isSwitcher ? AddSwitcher(parent, parameter)
                                              : AddNumber(parent, parameter, mode);
        case Type::Enumeration:
            return parameter.panel.isSelector ? AddSelector(parent, parameter)
                                              : AddSwitcher(parent, parameter);
        case Type::Text:
            return AddText(parent, parameter);
        default:
            return AddSwitch(parent, parameter);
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

RControl& RCreatePluginParameterControl(RControl& parent, RPluginParameter& parameter, REditorMode mode) {
    RControl& control = AddControl(parent, parameter, mode);
    control.SetHelp(MakeHelp(parameter));
    control.savesState = false;  // the effect does: to open a window must not change the sound
    return control;
}
