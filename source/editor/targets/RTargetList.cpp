#include "editor/targets/RTargetList.h"

#include <algorithm>
#include <utility>

#include "editor/targets/RMakeTargetContent.h"
#include "editor/targets/RRangeModeHelp.h"
#include "editor/targets/RSelectParameter.h"
#include "editor/targets/RTargetSettings.h"
#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/forms/RMessages.h"
#include "modulators/RModulation.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"

class RTargetList::Row final : public RStringListBoxItem {
public:
    Row(RTargetList& newList, RLFOParameter& newTarget, const RString& name)
        : RStringListBoxItem(name), list(newList), target(newTarget) {
        RStringListBoxItem::SetCheck(target.isEnabled ? RCheckBoxState::On : RCheckBoxState::Off);
    }

    void SetCheck(RCheckBoxState state) override {
        RStringListBoxItem::SetCheck(state);
        target.isEnabled = state == RCheckBoxState::On;
        list.MarkEdited();
    }
    RContentDataRef GetContent() const override { return RMakeTargetContent(text, target.isEnabled); }

private:
    RTargetList& list;
    RLFOParameter& target;
};

RTargetList::RTargetList(RControl& newParent, const RString& newName,
                         RParameterToEditContainer& editedTargets, const RParameterRows& parameterRows,
                         const RString& addHelp)
    : RListBox(newParent, newName), targets(editedTargets), rows(parameterRows) {
    hasItemChecks = true;
    savesState = false;
    AddButtons(addHelp);
    RUpdateOnRefresh(*this, [this] { ShowTargets(); });
    onSelectionChange.Connect(&GetWindow(), &RWindow::Refresh);
    onDoubleClick.Connect(this, [](RTargetList& self, const ROnClickParams& click) {
        if (self.FindItemAt(RPoint{click.x, click.y} - self.GetWindowPosition()) >= 0)
            RTry(self, [&self] { self.ChooseParameter(); });
    });
}

void RTargetList::AddButtons(const RString& addHelp) {
    struct {
        const char* name;
        RStdIcon icon;
        void (RTargetList::*press)();
        RString help;
    } const buttons[] = {{"add", RStdIcon::Add, &RTargetList::AddTarget, addHelp},
                         {"delete", RStdIcon::Delete, &RTargetList::RemoveTarget,
                          "<name><img icon=delete> button</name> deletes the selected parameter from the "
                          "list of controlled parameters."}};
    auto& row = AddLayout<RLayoutTop>();
    for (const auto& [name, icon, press, help] : buttons) {
        auto& button = Add<RButton>(RString::FromStaticText(name), RContentDataRef({.image = icon}));
        button.minimalClientSize.width = 36;
        button.layoutRatio.x = 0;
        button.isTabStop = false;
        row.AddControl(button);
        const RRow added = RBindPress(button, [this, press = press] { (this->*press)(); }).Help(help);
        added.EnableWhile([this, isAdding = icon == RStdIcon::Add] {
            return isAdding ? targets.Count() < targets.maximalCount : targets.HasTargets();
        });
    }
}

// --- The list ---------------------------------------------------------------------------------------------

// Returns the index of the selected target. The selection can be out of date, because targets may have been
// removed elsewhere.
int32_t RTargetList::GetTargetIndex() const {
    return std::clamp(GetSelected(), 0, targets.Count() - 1);
}

RLFOParameter& RTargetList::GetTarget() const {
    return targets[GetTargetIndex()];
}

void RTargetList::ShowTargets() {
    std::vector<Item> newItems;
    {
        const RSynchronizerLock guard(targets.GetModulation().editorLock);
        for (RLFOParameter& target : targets.GetTargets()) {
            RString name = target.target.GetIdentifier();
            if (name.IsEmpty() && !targets.HasTargets()) break;  // an empty placeholder
            if (name.IsEmpty()) name = rows.plugin.GetParameterID(target.target.GetIndex());
            newItems.push_back(std::make_shared<Row>(*this, target, name));
        }
    }
    const auto isSame = [](const Item& a, const Item& b) {
        return a->GetText() == b->GetText() && a->GetCheck() == b->GetCheck();
    };
    if (!std::ranges::equal(newItems, GetItems(), isSame)) SetItems(std::move(newItems));
}

void RTargetList::AddTarget() {
    if (GetItems().empty()) return ChooseParameter();
    const std::optional<int32_t> parameter = RSelectParameter(*this, rows.plugin, 0);
    if (!parameter) return;
    const int32_t index = std::min(GetTargetIndex() + 1, targets.maximalCount - 1);
    targets.GetModulation().Change([&] {
        targets.Insert(index);
        targets.SetTarget(index, *parameter);
    });
    ShowTargets();
    SetSelected(index);
}

void RTargetList::RemoveTarget() {
    if (targets.Count() == 1)
        return RShowInformation(*this, "There must be at least one parameter for each modulator.");
    targets.GetModulation().Change([this] { targets.Remove(GetTargetIndex()); });
}

void RTargetList::ChooseParameter() {
    const int32_t currentParameter = GetItems().empty() ? 0 : GetTarget().target.GetIndex();
    const std::optional<int32_t> parameter = RSelectParameter(*this, rows.plugin, currentParameter);
    if (!parameter) return;
    targets.GetModulation().Change([&] {
        if (GetItems().empty()) GetTarget().isEnabled = true;
        targets.SetTarget(GetTargetIndex(), *parameter);
    });
}

void RTargetList::MarkEdited() const {
    rows.plugin.MarkEdited();
    targets.GetModulation().changed.Post({});
}

RRow RTargetList::AddParameterRow(RControl& parent) {
    constexpr int32_t labelWidth = 83;  // same as the label of the range mode
    const auto getName = [this] {
        return GetItems().empty() ? RTranslate("Select parameter")
                                  : GetItems()[static_cast<size_t>(GetSelected())]->GetText();
    };
    const RRow row = RAddParameterButton(parent, "Parameter", getName, [this] { ChooseParameter(); });
    row.control.GetLinkedControl()->minimalClientSize.width = labelWidth;
    return row;
}

// --- The selected target ----------------------------------------------------------------------------------

void RTargetList::AddSettings(RControl& parent) {
    AddRange(parent);
    AddShape(parent);
}

RSetting RTargetList::Link(RPluginParameter RLFOParameter::*setting) {
    return RLinkParameter(*this, rows.plugin,
                          [this, setting]() -> RPluginParameter& { return GetTarget().*setting; });
}

// Adds one end of the range, in the units of the target's parameter.
RRow RTargetList::AddRangeEnd(RControl& parent, const RString& name, const RString& label,
                              RPluginParameter RLFOParameter::*end) {
    const auto value = std::make_shared<RValueNumber<double>>(0.5, 0, 1);
    RUseUnitsOf(*value, rows.plugin, [this]() -> const RParameterReference& { return GetTarget().target; });
    const RRow row = rows.Add(parent, name, label, value, Link(end));
    // Leave room for the longer texts of other targets. Knobs and sliders have enough room for them.
    if (rows.mode == REditorMode::Buttons) row.control.minimalClientSize.width = 70;
    return row;
}

void RTargetList::AddRange(RControl& parent) {
    RAddValue<RSwitcher>(parent, "RangeMode", "Range mode", std::make_shared<RValueEnum<RRangeMode>>(),
                         Link(&RLFOParameter::rangeMode))
        .Help(RString(RRangeModeHelp))
        .EnableWhile([this] { return HasOwnRange(); });
    rows.BeginGrid(parent, 3);
    AddRangeEnd(parent, "Value", "Value", &RLFOParameter::value)
        .Help("<name>Value</name> defines center value of the modulation.")
        .EnableWhile([this] { return HasOwnRange(); });
    AddRangeEnd(parent, "MaxValue", "Maximal value", &RLFOParameter::maxValue)
        .Help(
            "<name>Maximal value</name> defines limit when <reference>interval mode</reference> is being "
            "used.")
        .EnableWhile([this] { return HasOwnRange() && HasInterval(); });
    rows.Add(parent, "Depth", "Depth", std::make_shared<RValuePercents>(1.0), Link(&RLFOParameter::range))
        .Help(
            "<name>Depth</name> defines modulation range, size of the interval from which the values are "
            "used. Higher depth causes higher modulation and more audible effect.")
        .EnableWhile([this] { return HasOwnRange() && !HasInterval(); });

    parent.AddLayout<RLayoutTop>();
    RAddCheckBox(parent, "Invert", "Invert", Link(&RLFOParameter::isInverted))
        .Help("<name>Invert</name> checkbox inverts the modulator shape, so minimum becomes maximum etc.")
        .control.sizing.setsRatio = true;
    const RRow first = RAddCheckBox(parent, "UseFirstRange", "Use first parameter's range",
                                    Link(&RLFOParameter::usesFirstRange));
    first.control.sizing.setsRatio = true;
    first
        .Help(
            "<name>Use first parameter's range</name> makes the parameter use the same range as the first "
            "parameter in the list. This is often useful if want to control the range somehow and apply the "
            "range to multiple parameters.")
        .EnableWhile([this] { return GetSelected() > 0; });
}

void RTargetList::AddShape(RControl& parent) {
    auto& editor = parent.Add<REnvelopeEditorControl>("Shape");
    editor.SetCaption(RTranslate("Shape"), RCaptionType::Small);
    editor.SetHelp(RTranslate(
        "<name>Shape graph</name> lets you tweak the shape of the curve used to control selected parameter. "
        "X axis shows the original values, Y axis defines the results. Note that this takes some CPU, "
        "therefore you have to enable it using the <img icon=enable> button in the caption."));
    parent.AddLayout<RLayoutVertical>().AddControl(editor);
    RAddPanelSwitch(editor, Link(&RLFOParameter::isShaped));
    editor.onChange.Connect(this, &RTargetList::ApplyShape);
    RUpdateOnRefresh(editor, [this, &editor, shown = static_cast<REnvelope*>(nullptr)]() mutable {
        REnvelope* const shape = &GetTarget().shape;
        if (std::exchange(shown, shape) != shape)
            editor.SetEnvelope(shape, &targets.GetModulation().dataLock);
    });
}

// The audio thread waits for the data lock, so the shape is computed before it is taken.
void RTargetList::ApplyShape() {
    RModulation& modulation = targets.GetModulation();
    {
        const RSynchronizerLock editor(modulation.editorLock);
        REnvelopeComputer computer;
        computer.BuildFromPoints(GetTarget().shape);
        const RSynchronizerLock data(modulation.dataLock);
        std::swap(GetTarget().shapeComputer, computer);
    }
    MarkEdited();
}
