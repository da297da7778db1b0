#pragma once

#include <utility>
#include <vector>

#include "editor/targets/RTargetList.h"
#include "gui/controls/RPanel.h"
#include "modulators/RMultiParameter.h"

class RColorBox;
class RScroller;
class RAudioEffectPluginToAudioPluginAdapter;
class RValueButton;

// Edits the banks of a multiparameter. Each bank has a column with its values for all targets, and there are
// commands for one bank and for all of them. The number of a bank glows according to the bank's share in the
// current value.
class RBankPanel final : public RPanel {
public:
    RBankPanel(RControl& newParent, const RString& newName,
               RAudioEffectPluginToAudioPluginAdapter& editedPlugin, RMultiParameter& editedMultiParameter,
               RTargetList& targetList);

private:
    struct Cell {
        RValueButton* control;
        std::pair<double, int32_t> shown{-1, -1};  // the value, and the parameter whose units it has
    };
    struct Column {
        RPanel* panel;
        RColorBox* header;
        RPanel* values;
        std::vector<Cell> cells;  // one for each target
    };

    struct Size {
        size_t banks = 0;
        size_t targets = 0;
        bool operator==(const Size&) const = default;
    };

    void AddTools(RPanel& panel);
    void AddColumn();
    void AddBankButton(const Column& column, const RString& name, RContentDataRef content,
                       const RString& help, void (RBankPanel::*press)(int32_t bank));
    void AddCell(Column& column);

    void ShowBanks();
    void AddMissingCells();
    void ShowCells(Column& column);
    void ShowShares();

    void Load(int32_t bank);
    void Save(int32_t bank);
    void Randomize(int32_t bank);
    void ShowMenu(int32_t bank);
    void Move(int32_t from, int32_t to);
    void Sort(bool isDescending);
    void Reverse();
    void BalanceLoudness();
    void Arrange(const std::vector<int32_t>& order);
    std::vector<int32_t> GetOrder() const;  // the current order

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    RMultiParameter& multiParameter;
    RTargetList& list;
    RScroller* scroller = nullptr;
    std::vector<Column> columns;  // never removed, so there can be more columns than banks
    Size shown;
};
