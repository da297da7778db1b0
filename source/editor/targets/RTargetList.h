#pragma once

#include "gui/controls/lists/RListBox.h"
#include "gui/forms/RParameterRows.h"
#include "modulators/RParameterToEditContainer.h"

// The parameters that a modulator or a multiparameter moves, and besides the list all that can be set for the
// selected one:
//
//     auto& list = panel.Add<RTargetList>("List", multiParameter, rows, addHelp);
//     list.AddParameterRow(settings).Help(...);
//     list.AddSettings(page);
//
// They follow the model, whoever changes that.
class RTargetList final : public RListBox {
public:
    // The rows are a member of the window, and so outlive its controls.
    RTargetList(RControl& newParent, const RString& newName, RParameterToEditContainer& edited,
                const RParameterRows& parameterRows, const RString& addHelp);

    RParameterToEditContainer& targets;
    RLFOParameter& GetTarget() const;  // the selected one; there is always one

    // A button with its name, to choose another parameter.
    RRow AddParameterRow(RControl& parent);
    // How far it is moved, and the shape of the way, which takes all room that is left in the parent.
    void AddSettings(RControl& parent);

    // A setting of the selected one.
    template <class T>
    RSetting Link(RLiveValue<T> RLFOParameter::*field) const {
        return {[this, field] { return static_cast<double>((GetTarget().*field).Get()); },
                [this, field](double number) {
                    GetTarget().*field = static_cast<T>(number);
                    rows.plugin.NoteEdit();
                }};
    }

private:
    class Row;

    int32_t GetPlace() const;
    void AddButtons(const RString& addHelp);
    void ShowTargets();
    void AddTarget();
    void RemoveTarget();
    void ChooseParameter();

    bool HasOwnRange() const { return GetSelected() <= 0 || !GetTarget().usesFirstRange; }
    bool HasInterval() const { return GetTarget().rangeMode == RRangeMode::Interval; }
    void AddRange(RControl& parent);
    RRow AddRangeEnd(RControl& parent, const RString& name, const RString& label,
                     RPluginParameter RLFOParameter::*end);
    RSetting Link(RPluginParameter RLFOParameter::*setting);
    void AddShape(RControl& parent);
    void UseShape();

    const RParameterRows& rows;
};
