#include "editor/multiparameters/RBankPanel.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "editor/settings/RSetOutputGain.h"
#include "editor/targets/RTargetSettings.h"
#include "foundation/RThrow.h"
#include "gui/controls/displays/RColorBox.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/scrolling/RScroller.h"
#include "gui/controls/values/RTracker.h"
#include "gui/controls/values/RValueButton.h"
#include "gui/dialogs/RProgressWindow.h"
#include "gui/forms/RShowMenu.h"
#include "values/RRounding.h"
#include "values/RValueNumber.h"

RBankPanel::RBankPanel(RControl& newParent, const RString& newName,
                       RAudioEffectPluginToAudioPluginAdapter& editedPlugin,
                       RMultiParameter& editedMultiParameter, RTargetList& targetList)
    : RPanel(newParent, newName, false),
      plugin(editedPlugin),
      multiParameter(editedMultiParameter),
      list(targetList) {
    AddLayout<RLayoutTop>();
    RAddCheckBox(*this, "Interpolate", "Interpolate values", list.Link(&RLFOParameter::isBankInterpolated))
        .Help(
            "<name>Interpolate values</name> controls if the parameter value will be interpolated between "
            "banks or if it will take the value from the nearest bank. For example, when bank A contains "
            "value 0% for the parameter and bank B contains 100% and you set the multiparameter to 30%, then "
            "when interpolation is enabled, 30% is selected for that parameter, when the interpolation is "
            "disabled, the nearest value, 0%, is selected.");
    AddLayout<RLayoutOccupyBorder>(0, 8, 0, 0);
    AddLayout<RLayoutVertical>();
    RPanel& panel = RAddPanel(
        *this, "Banks", "Bank control",
        "<name>Bank control panel</name> contains tools to access the banks between which the multiparameter "
        "is interpolating. The multiparameter stores parameter values for each bank. Here you can load and "
        "save these values. By clicking the <reference><img icon=save> button</reference> you "
        "overwrite a bank's settings. Typical approach to define the multiparameter's behaviour is to set "
        "the number of banks, then go to the plugin editor, set all associated parameters to the values "
        "you'd like to have in bank A and click the save button for bank A, then modify the parameters to "
        "whatever you want in bank B and click the save button for bank B, etc. If you want to change say "
        "bank C, you click the <reference><img icon=load> button</reference> for bank C, which restores "
        "all parameter values for that bank, then change whatever you need and resave the settings.");
    AddTools(panel);
    scroller = &panel.Add<RScroller>("Scroller", RStretch{true, true});
    scroller->contents.AddLayout<RLayoutHorizontal>();
    panel.SetClientControl(scroller);
    RUpdateOnRefresh(*this, [this] { ShowBanks(); });
}

void RBankPanel::AddTools(RPanel& panel) {
    RAddValue<RTracker>(
        panel, "Banks", "Number of banks",
        std::make_shared<RValueNumber<int32_t>>(4, 2, RMultiParameter::maximalBankCount),
        {[this] { return multiParameter.bankCount.Get(); },
         [this](double count) {
             plugin.GetModulation().Change([&] { multiParameter.bankCount = static_cast<int32_t>(count); });
         }})
        .Help(
            "<name>Number of banks</name> controls the number of settings the multiparameter stores for all "
            "parameters. By changing multiparameter value all associated parameters are then modified "
            "according to these settings. Note that when you change number of banks, multiparameter will "
            "behave differently, because the multiparameter's range from 0% to 100% will be distributed "
            "between a different number of presets, hence if you automated the multiparameter value in your "
            "host for example, this is usually not desired.");
    panel.AddLayout<RLayoutTop>();
    RAddButton(panel, "SortUp", "Sort banks", RStdIcon::Up, [this] { Sort(false); })
        .Help(
            "<name><img icon=up> Sort banks button</name> reorders the banks so that values of selected "
            "parameters are increasing.");
    RAddButton(panel, "SortDown", "Sort banks", RStdIcon::Down, [this] { Sort(true); })
        .Help(
            "<name><img icon=down> Sort banks button</name> reorders the banks so that values of selected "
            "parameters are decreasing.");
    RAddButton(panel, "Reverse", "Reverse", {}, this, &RBankPanel::Reverse)
        .Help(
            "<name>Reverse button</name> reverses the order of banks, so that the first bank contains values "
            "of the previously last one and vice versa.");
    RAddButton(panel, "Auto-gain", "Auto-gain", {}, this, &RBankPanel::BalanceLoudness)
        .Help(
            "<name>Auto-gain button</name> automatically sets up main plugin gain to ensure all banks "
            "provide similar output loudness. To use it, ensure the main gain parameter is attached to the "
            "multiparameter, enable playback of your sound material and press this button. It will take "
            "several seconds to complete depending on number of banks you use.");
    panel.AddLayout<RLayoutOccupyBorder>(0, 8, 0, 0);
}

// --- A column for each bank -------------------------------------------------------------------------------

void RBankPanel::AddColumn() {
    const RString number = RString::FromInteger(static_cast<int64_t>(columns.size()) + 1);
    auto& panel = scroller->contents.Add<RPanel>(number, false);
    scroller->contents.GetLayouts().back()->AddControl(panel);
    panel.AddLayout<RLayoutGrid>();
    auto title =
        RContentDataRef::FromText(number, RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine);
    title.Change().font = RStdFont::Bold;
    title.Change().ownTextColor = RColor{255, 255, 255, 255};
    auto& header = panel.Add<RColorBox>("header", std::move(title));
    header.ownColor = RColor{10, 110, 16, 255};
    header.alpha = 0;
    RPlaceInLayout(header);

    auto& values = panel.Add<RPanel>("values", false);
    columns.push_back({&panel, &header, &values, {}});
    const Column& column = columns.back();
    AddBankButton(column, "Load", RContentDataRef({.image = RStdIcon::Load}),
                  "<name><img icon=load> button</name> loads the bank settings by settings all associated "
                  "parameters to the values in particular bank.",
                  &RBankPanel::Load);
    AddBankButton(column, "Save", RContentDataRef({.image = RStdIcon::Save}),
                  "<name><img icon=save> button</name> saves the bank settings by storing current values of "
                  "all associated parameters into the particular bank.",
                  &RBankPanel::Save);
    AddBankButton(column, "Random", RContentDataRef::FromText("R"),
                  "<name>R button</name> loads random settings to the bank.", &RBankPanel::Randomize);
    AddBankButton(
        column, "Process", RContentDataRef({.image = RStdIcon::Process}),
        "<name><img icon=Process> button</name> provides some additional options related to the bank.",
        &RBankPanel::ShowMenu);
    panel.AddLayout<RLayoutOccupyBorder>(0, 4, 0, 0);
    panel.AddLayout<RLayoutGrid>().AddControl(values);
    values.AddLayout<RLayoutGrid>();
}

void RBankPanel::AddBankButton(const Column& column, const RString& name, RContentDataRef content,
                               const RString& help, void (RBankPanel::*press)(int32_t bank)) {
    auto& button = column.panel->Add<RButton>(name, std::move(content));
    RPlaceInLayout(button);
    const auto bank = static_cast<int32_t>(columns.size()) - 1;
    RBindPress(button, [this, bank, press] { (this->*press)(bank); }).Help(help);
}

void RBankPanel::AddCell(Column& column) {
    const auto bank = static_cast<size_t>(&column - columns.data());
    RLFOParameter& target = multiParameter[static_cast<int32_t>(column.cells.size())];
    const auto value = std::make_shared<RValueNumber<float>>(&target.banks[bank], 0.0f, 1.0f);
    RUseUnitsOf(*value, plugin, [&target]() -> const RParameterReference& { return target.target; });
    auto& cell = column.values->Add<RValueButton>(
        "target" + RString::FromInteger(static_cast<int64_t>(column.cells.size()) + 1), value);
    cell.savesState = false;
    cell.onChange.Connect(&list, [](const RTargetList& targets) { targets.MarkEdited(); });
    RPlaceInLayout(cell);
    column.cells.push_back({&cell});
}

// --- Showing the banks ------------------------------------------------------------------------------------

void RBankPanel::ShowBanks() {
    if (multiParameter.mode != RMultiParameterMode::Banks) return;
    const Size current{static_cast<size_t>(multiParameter.bankCount.Get()),
                       static_cast<size_t>(multiParameter.Count())};
    if (std::exchange(shown, current) != current) AddMissingCells();
    for (size_t bank = 0; bank < shown.banks; ++bank)
        ShowCells(columns[bank]);
    ShowShares();
}

void RBankPanel::AddMissingCells() {
    {
        const RWindowUpdateSuspender suspender(GetWindow());
        while (columns.size() < shown.banks)
            AddColumn();
        for (size_t bank = 0; bank < columns.size(); ++bank) {
            Column& column = columns[bank];
            column.panel->SetVisible(bank < shown.banks);
            while (column.cells.size() < shown.targets)
                AddCell(column);
            for (size_t target = 0; target < column.cells.size(); ++target)
                column.cells[target].control->SetVisible(target < shown.targets);
        }
    }
    if (!GetWindow().CanUpdate()) return;
    scroller->contents.FitToContents();
    scroller->Actualise();
}

void RBankPanel::ShowCells(Column& column) {
    for (size_t target = 0; target < shown.targets; ++target) {
        Cell& cell = column.cells[target];
        const std::pair current(cell.control->GetValue()->GetPlain(),
                                multiParameter[static_cast<int32_t>(target)].target.GetIndex());
        if (std::exchange(cell.shown, current) != current) cell.control->Actualise();
    }
}

void RBankPanel::ShowShares() {
    const double position = multiParameter.value.GetValue() * (multiParameter.bankCount - 1);
    for (size_t bank = 0; bank < columns.size(); ++bank) {
        const double share = std::max(0.0, 1 - std::abs(position - static_cast<double>(bank)));
        const auto alpha = static_cast<uint8_t>(RRoundHalfUp(share * 255));
        if (std::exchange(columns[bank].header->alpha, alpha) != alpha) columns[bank].header->Invalidate();
    }
}

// --- One bank ---------------------------------------------------------------------------------------------

void RBankPanel::Load(int32_t bank) {
    plugin.GetModulation().Change([&] { multiParameter.LoadBank(bank); });
}

void RBankPanel::Save(int32_t bank) {
    plugin.GetModulation().Change([&] { multiParameter.SaveBank(bank); });
}

// Randomizes the settings in another instance of the plug-in, because parameters that aren't targets change
// as well, which must not be heard.
void RBankPanel::Randomize(int32_t bank) {
    RXMLItem settings;
    plugin.SaveSettings(settings);
    const auto other = plugin.MakeNewInstance();
    other->LoadSettings(settings);
    other->GenerateRandomSettingsSmart();
    const RParameterNames& names = other->GetParameters().GetNames();
    plugin.GetModulation().Change([&] {
        for (RLFOParameter& target : multiParameter.GetTargets()) {
            const int32_t index = names.FindExact(target.target.GetIdentifier());
            if (index >= 0)
                target.banks[static_cast<size_t>(bank)] = static_cast<float>(other->GetParameter(index));
        }
    });
    Load(bank);
}

void RBankPanel::ShowMenu(int32_t bank) {
    std::vector<RMenuRow> rows;
    for (int32_t position = 0; position < multiParameter.bankCount; ++position)
        rows.push_back({.title = RTranslate("Move to bank ") + RString::FromInteger(position + 1),
                        .icon = RStdIcon::Process,
                        .choose = [this, bank, position] { Move(bank, position); },
                        .isEnabled = position != bank});
    RShowMenu(*this, rows);
}

void RBankPanel::Move(int32_t from, int32_t to) {
    std::vector<int32_t> order = GetOrder();
    if (std::max(from, to) >= static_cast<int32_t>(order.size())) return;  // there are fewer banks by now
    order.erase(order.begin() + from);
    order.insert(order.begin() + to, from);
    Arrange(order);
    Load(to);
}

// --- All banks --------------------------------------------------------------------------------------------

std::vector<int32_t> RBankPanel::GetOrder() const {
    std::vector<int32_t> order(static_cast<size_t>(multiParameter.bankCount.Get()));
    std::iota(order.begin(), order.end(), 0);
    return order;
}

void RBankPanel::Arrange(const std::vector<int32_t>& order) {
    plugin.GetModulation().Change([&] {
        multiParameter.ArrangeBanks(order);
        multiParameter.UpdateTargets();
    });
}

void RBankPanel::Sort(bool isDescending) {
    std::vector<int32_t> order = GetOrder();
    const RLFOParameter::Banks& values = list.GetTarget().banks;
    std::ranges::stable_sort(order, {}, [&](int32_t bank) {
        const float value = values[static_cast<size_t>(bank)];
        return isDescending ? -value : value;
    });
    Arrange(order);
}

void RBankPanel::Reverse() {
    std::vector<int32_t> order = GetOrder();
    std::ranges::reverse(order);
    Arrange(order);
}

void RBankPanel::BalanceLoudness() {
    constexpr int32_t milliseconds = 4000, steps = 40;
    const RPluginParameter* const gain = plugin.GetOutputGain();
    bool hasGain = false;
    for (const RLFOParameter& target : multiParameter.GetTargets())
        hasGain |= gain && target.target.GetIndex() == plugin.GetParameters().Find(*gain)->GetFirstIndex();
    if (!hasGain) RThrow("The output gain is not among the parameters of this multiparameter.");

    RProgressWindow progress(*this, {.info = "Computing optimal output gain using AGC",
                                     .end = static_cast<double>(steps) * multiParameter.bankCount});
    RSwitchOnAutoGainDuring(progress, plugin);
    for (int32_t bank = 0; bank < multiParameter.bankCount; ++bank) {
        Load(bank);
        RMeasureAndSetGain(progress, plugin, milliseconds);
        Save(bank);
    }
}
