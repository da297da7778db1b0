#pragma once

#include "gui/controls/values/RControlValue.h"
#include "values/REditorMode.h"

// The kind of control that the user has chosen for values, with its label, in the parent's last layout.
// Without one, the parent gets a grid of two columns.
RControlValue& RCreateValueControl(RControl& parent, REditorMode mode, RContentDataRef label,
                                   const RString& name, std::shared_ptr<RValue> value);

// Where knobs have no place there are sliders instead.
RControlValue& RCreateValueControlWithoutKnob(RControl& parent, REditorMode mode, RContentDataRef label,
                                              const RString& name, std::shared_ptr<RValue> value);
