#include "gui/controls/values/RCreateValueControl.h"

#include "gui/controls/displays/RStatic.h"
#include "gui/controls/values/RKnob.h"
#include "gui/controls/values/RTracker.h"
#include "gui/controls/values/RValueButton.h"

RControlValue& RCreateValueControl(RControl& parent, REditorMode mode, RContentDataRef label,
                                   const RString& name, std::shared_ptr<RValue> value) {
    if (mode != REditorMode::Knobs)
        return RCreateValueControlWithoutKnob(parent, mode, std::move(label), name, std::move(value));

    auto& knob = parent.Add<RKnob>(name, std::move(value));
    knob.SetTitle(std::move(label));
    RAddUnlabeledChild(parent, knob);
    return knob;
}

RControlValue& RCreateValueControlWithoutKnob(RControl& parent, REditorMode mode, RContentDataRef label,
                                              const RString& name, std::shared_ptr<RValue> value) {
    RControlValue* control = nullptr;
    if (mode == REditorMode::Buttons)
        control = &parent.Add<RValueButton>(name, std::move(value));
    else
        control = &parent.Add<RTracker>(name, std::move(value));
    RAddLabeledChild(parent, std::move(label), *control);
    return *control;
}
