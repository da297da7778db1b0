#pragma once

#include "gui/controls/lists/RListBox.h"
#include "gui/forms/RParameterRows.h"
#include "modulators/RParameterToEditContainer.h"

// A list of the parameters that a modulator or multiparameter moves, and the settings of the selected one:
//
//     auto& list = panel.Add<RTargetList>("List", multiParameter, rows, addHelp);
//     list.AddParameterRow(settings).Help(...);
//     list.AddSettings(page);
//
// The list and the settings follow all changes of the model.
class RTargetList final : public RListBox {
public:
    // `parameterRows` must outlive the list, as a member of the window does.
    RTargetList(RControl& newParent, const RString& newName, RParameterToEditContainer& editedTargets,
                const RParameterRows& parameterRows, const RString& addHelp);

    RParameterToEditContainer& targets;
    RLFOParameter& GetTarget() const;  // the selected one; there is always one

    // Adds a button with the name of the selected parameter, to choose another one.
    RRow AddParameterRow(RControl& parent);
    // Adds the range of the movement and its shape. The shape takes all remaining room in the parent.
    void AddSettings(RControl& parent);

    // Links a setting of the selected target.
    template <class T>
    RSetting Link(RAtomicValue<T> RLFOParameter::*field) const {
        return {[this, field] { return static_cast<double>((GetTarget().*field).Get()); },
                [this, field](double number) {
                    GetTarget().*field = static_cast<T>(number);
                    MarkEdited();
                }};
    }
    // Call after changing a setting that is no host parameter. Texts in the editor may depend on it.
    void MarkEdited() const;

private:
    class Row;

    int32_t GetTargetIndex() const;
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
    void ApplyShape();

    const RParameterRows& rows;
};
