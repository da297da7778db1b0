#include "editor/midi/RMIDITargetList.h"

#include <algorithm>
#include <utility>

#include "editor/targets/RMakeTargetContent.h"
#include "editor/targets/RSelectParameter.h"
#include "editor/targets/RTargetSettings.h"
#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/modulation/RMakeChannelValue.h"
#include "gui/forms/RTellHost.h"
#include "values/RValueNumber.h"

// A row with a check box, which enables the target.
class RMIDITargetList::RowItem final : public RStringListBoxItem {
public:
    RowItem(RMIDITargetList& newList, RMIDITarget& newTarget)
        : RStringListBoxItem(newList.GetName(newTarget)), list(newList), target(newTarget) {}

    RCheckBoxState GetCheck() const override {
        return target.isEnabled.IsOn() ? RCheckBoxState::On : RCheckBoxState::Off;
    }
    void SetCheck(RCheckBoxState state) override {
        target.isEnabled.value.Set(state == RCheckBoxState::On);
        RTellHost(list, list.modulation.plugin, target.isEnabled);
    }
    // Returns true if the row has to be painted again.
    bool Update(const RString& name) {
        const RCheckBoxState current = GetCheck();
        const bool isSame = text == name && shownCheck == current;
        text = name;
        shownCheck = current;
        return !isSame;
    }

    RContentDataRef GetContent() const override { return RMakeTargetContent(text, target.isEnabled.IsOn()); }

private:
    RMIDITargetList& list;
    RMIDITarget& target;
    RCheckBoxState shownCheck = GetCheck();
};

// --- The list ---------------------------------------------------------------------------------------------

void RMIDITargetList::ShowRows() {
    hasItemChecks = true;
    savesState = false;
    minimalClientSize.width = 280;
    SetHelp(RTranslate(
        "<name>List</name> has a row for each parameter that MIDI can move. Choose its parameter, click "
        "<reference>Learn</reference> and play what shall move it. A row that is not ticked does nothing."));
    std::vector<Item> newItems;
    for (const Row& row : rows)
        newItems.push_back(std::make_shared<RowItem>(*this, *row.target));
    SetItems(std::move(newItems));
    onSelectionChange.Connect(&GetWindow(), &RWindow::Refresh);
    RUpdateOnRefresh(*this, [this] {
        const RSynchronizerLock guard(modulation.editorLock);
        bool isNew = false;
        for (size_t index = 0; index < rows.size(); ++index)
            isNew |= static_cast<RowItem&>(*GetItems()[index]).Update(GetName(*rows[index].target));
        if (isNew) Invalidate();
    });
}

RString RMIDITargetList::GetName(const RMIDITarget& target) const {
    const RSynchronizerLock guard(modulation.editorLock);
    return target.target.IsChosen() ? target.target.GetIdentifier() : RTranslate("Select parameter");
}

void RMIDITargetList::ChooseParameter() {
    RMIDITarget& target = GetTarget();
    const std::optional<int32_t> parameter =
        RSelectParameter(*this, modulation.plugin, target.target.GetIndex());
    if (parameter) modulation.Change([&] { target.target.Set(modulation.plugin, *parameter); });
}

// --- The selected row -------------------------------------------------------------------------------------

void RMIDITargetList::AddParameterButton(RControl& parent) {
    RAddParameterButton(
        parent, {}, [this] { return GetName(GetTarget()); }, [this] { ChooseParameter(); })
        .Help(
            "<name>Parameter button</name> lets you choose the parameter being controlled. The set contains "
            "all automatable parameters.");
}

void RMIDITargetList::AddMIDIPanel(RControl& parent, const RString& name,
                                   const std::shared_ptr<RValue>& number, const RString& help) {
    RPanel& panel = RAddPanel(parent, "MIDI", "MIDI");
    panel.usesParentHelp = true;
    RAddCaptionSwitch(
        panel, "Learn", "Learn", {},
        {[this] { return GetRow().isLearning; }, [this](double isOn) { GetRow().isLearning = isOn != 0; }})
        .Help(
            "<name>Learn</name> enables or disables MIDI learn. While it is on, the row takes whatever you "
            "play last.");
    panel.AddLayout<RLayoutGrid>(4);
    const RRow channel = RAddValue<RSwitcher>(
        panel, "Channel", "Channel", RMakeChannelValue(),
        {[this] { return GetTarget().channel; },
         [this](double chosen) {
             modulation.Change([&] { GetTarget().channel = static_cast<int32_t>(chosen); });
         }});
    channel.Help("<name>Channel</name> defines controller MIDI channel.").control.layoutRatio.x = 34;
    RAddValue<RSwitcher>(panel, name, name, number,
                         {[this] { return *GetRow().number; },
                          [this](double chosen) {
                              modulation.Change([&] { *GetRow().number = static_cast<int32_t>(chosen); });
                          }})
        .Help(help);
}

RSetting RMIDITargetList::Link(std::function<RPluginParameter&()> getSelected) {
    return RLinkParameter(*this, modulation.plugin, std::move(getSelected));
}

RRow RMIDITargetList::AddValue(RControl& parent, const RString& name, const RString& label,
                               RPluginParameter RMIDITarget::*value) {
    const auto displayedValue =
        std::make_shared<RValueNumber<double>>((GetTarget().*value).value.defaultValue, 0, 1);
    RUseUnitsOf(*displayedValue, modulation.plugin,
                [this]() -> const RParameterReference& { return GetTarget().target; });
    return RAddValue<RTracker>(parent, name, label, displayedValue,
                               Link([this, value]() -> RPluginParameter& { return GetTarget().*value; }));
}

// --- Learning ---------------------------------------------------------------------------------------------

void RMIDITargetList::StopLearning() {
    for (Row& row : rows)
        row.isLearning = false;
}

bool RMIDITargetList::IsLearning() const {
    return std::ranges::any_of(rows, &Row::isLearning);
}

void RMIDITargetList::Learn(const RMIDIControllers::ReceivedEvent& received) {
    if (!IsLearning()) return;
    modulation.Change([&] {
        for (const Row& row : rows) {
            if (!row.isLearning) continue;
            row.target->channel = received.channel;
            *row.number = received.number;
        }
    });
}
