#pragma once

#include "gui/controls/values/RControlValue.h"
#include "values/REditorMode.h"

// Creates the kind of control that the user has chosen for values, with a label, in the parent's last layout.
// If there is no layout, creates a grid of two columns.
RControlValue& RCreateValueControl(RControl& parent, REditorMode mode, RContentDataRef label,
                                   const RString& name, std::shared_ptr<RValue> value);

// The same, but with sliders in place of knobs, for parents that have no room for knobs.
RControlValue& RCreateValueControlWithoutKnob(RControl& parent, REditorMode mode, RContentDataRef label,
                                              const RString& name, std::shared_ptr<RValue> value);
