#include "gui/forms/RCreatePluginParameterControl.h"

#include <type_traits>

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/forms/REditedParameter.h"

namespace {

using Type = RParameterValue::Type;

class TextEdit final : public REdit {
public:
    TextEdit(RControl& newParent, const RString& newName, RParameterValue& newValue)
        : REdit(newParent, newName, newValue.GetText()), value(newValue) {}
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

// A check box or a button.
template <class Control>
class Switch final : public Control {
public:
    Switch(RControl& newParent, const RString& newName, const RContentDataRef& text,
           RParameterValue& newValue)
        : Control(newParent, newName, text), value(newValue), isOn(value.GetCurrent() != 0) {
        if constexpr (std::is_same_v<Control, RButton>) Control::isSwitchable = true;
        Control::Bind(&isOn);
    }
    void PostChangeEvent() override {
        value.Set(!value.IsOn());  // toggles the set value, not the modulated one on display
        Control::PostChangeEvent();
    }
    void Actualise() override {
        isOn = value.GetCurrent() != 0;
        Control::Actualise();
    }

private:
    RParameterValue& value;
    bool isOn;
};

class Maker {
public:
    Maker(RControl& newParent, RPluginParameter& newParameter, REditorMode editorMode,
          const RParameterControlOptions& newOptions)
        : parent(newParent),
          parameter(newParameter),
          mode(editorMode),
          options(newOptions),
          name(options.name.IsEmpty() ? parameter.id : options.name),
          label(RContentDataRef::FromText(options.label.IsEmpty() ? parameter.name : options.label)) {
        if (parameter.panel.hasBoldLabel) label.Change().font = RStdFont::Bold;
    }

    RControl& Make() const {
        const RParameterPanel& panel = parameter.panel;
        switch (parameter.value.type) {
            case Type::Float:
                return MakeNumber();
            case Type::Integer:
                return panel.isSwitcher ? MakeSwitcher() : MakeNumber();
            case Type::Enumeration:
                return panel.isSelector ? MakeSelector() : MakeSwitcher();
            case Type::Text:
                return WithLabel(parent.Add<TextEdit>(name, parameter.value));
            default:
                return panel.isPushButton ? MakeSwitch<RButton>() : MakeSwitch<RCheckBox>();
        }
    }

private:
    std::shared_ptr<RValue> MakeValue() const {
        return std::make_shared<REditedParameter>(parameter.value, options.adapter);
    }
    RControl& WithLabel(RControl& control) const {
        RAddLabeledChild(parent, label, control);
        return control;
    }
    RControl& MakeNumber() const { return RCreateValueControl(parent, mode, label, name, MakeValue()); }
    RControl& MakeSwitcher() const { return WithLabel(parent.Add<RSwitcher>(name, MakeValue())); }
    RControl& MakeSelector() const {
        auto& selector = parent.Add<RSelector>(name, MakeValue());
        selector.hasGradient = true;
        selector.minimalClientSize.height = 24;
        return WithLabel(selector);
    }
    template <class Control>
    RControl& MakeSwitch() const {
        return RAddUnlabeledChild(parent, parent.Add<Switch<Control>>(name, label, parameter.value));
    }

    RControl& parent;
    RPluginParameter& parameter;
    const REditorMode mode;
    const RParameterControlOptions& options;
    const RString name;
    RContentDataRef label;
};

RString MakeHelp(const RPluginParameter& parameter) {
    const RParameterValue& value = parameter.value;
    const bool isNumber = value.type == Type::Float || value.type == Type::Integer;
    if (!isNumber || parameter.help.IsEmpty()) return parameter.help;
    return parameter.help + RFormat(RTranslate("<p><range>Range: {0} to {1}, default {2}</range>"),
                                    value.ToText(value.minimum), value.ToText(value.maximum),
                                    value.ToText(value.defaultValue));
}

}  // namespace

RControl& RCreatePluginParameterControl(RControl& parent, RPluginParameter& parameter, REditorMode mode,
                                        const RParameterControlOptions& options) {
    RControl& control = Maker(parent, parameter, mode, options).Make();
    control.SetHelp(options.help.IsEmpty() ? MakeHelp(parameter) : options.help);
    control.savesState = false;  // the effect saves it; opening a window must not change the sound
    return control;
}
