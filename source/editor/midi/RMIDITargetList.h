#pragma once

#include <vector>

#include "gui/controls/lists/RListBox.h"
#include "gui/forms/RRows.h"
#include "modulators/RModulation.h"

// The parameters that controllers or notes move, a row for each; and what can be set for the selected one:
//
//     auto& list = panel.Add<RMIDITargetList>("Controllers", modulation, modulation.midi.controllers,
//                                             &RMIDIController::controller);
//     list.AddParameterButton(panel);
//     list.AddMIDIPanel(panel, "Controller", controllers, "...");
//
// A row learns what it hears from whatever is played, until its user switches that off.
class RMIDITargetList final : public RListBox {
public:
    // Rows of a kind, and where they keep the number of the controller or note that they hear.
    template <class Rows, class Target>
    RMIDITargetList(RControl& newParent, const RString& newName, RModulation& itsModulation, Rows& targets,
                    RLiveValue<int32_t> Target::*number)
        : RListBox(newParent, newName), modulation(itsModulation) {
        for (Target& target : targets)
            rows.push_back({&target, &(target.*number)});
        ShowRows();
    }

    RMIDITarget& GetTarget() const { return *GetRow().target; }  // the selected one

    // --- Its settings ------------------------------------------------------------------------------------

    void AddParameterButton(RControl& parent);  // with its name, to choose another one
    // The channel, and what it hears there, which has a value of its own to say so. It can be learned.
    void AddMIDIPanel(RControl& parent, const RString& name, const std::shared_ptr<RValue>& number,
                      const RString& help);
    // One of the values that the parameter gets, in its own units.
    RRow AddValue(RControl& parent, const RString& name, const RString& label,
                  RPluginParameter RMIDITarget::*value);
    // The host knows it, too.
    RSetting Link(std::function<RPluginParameter&()> getSelected);

    // --- Learning ----------------------------------------------------------------------------------------

    void SetLearning(int32_t place, bool isOn) { rows[static_cast<size_t>(place)].isLearning = isOn; }
    void StopLearning();
    bool IsLearning() const;
    void Learn(const RMIDIControllers::Heard& heard);

private:
    struct Row {
        RMIDITarget* target;
        RLiveValue<int32_t>* number;
        bool isLearning = false;
    };
    class Line;

    void ShowRows();
    RString GetName(const RMIDITarget& target) const;
    const Row& GetRow() const { return rows[static_cast<size_t>(GetSelected())]; }
    Row& GetRow() { return rows[static_cast<size_t>(GetSelected())]; }
    void ChooseParameter();

    RModulation& modulation;
    std::vector<Row> rows;
};
