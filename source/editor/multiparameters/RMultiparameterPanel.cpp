#include "editor/multiparameters/RMultiparameterPanel.h"

#include <algorithm>
#include <cmath>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "editor/multiparameters/RMultiparameterControls.h"
#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/controls/values/RKnob.h"
#include "gui/forms/RRows.h"

RMultiparameterPanel::RMultiparameterPanel(RControl& newParent, const RString& newName,
                                           RAudioEffectPluginToAudioPluginAdapter& editedPlugin)
    : RPanel(newParent, newName, false), plugin(editedPlugin) {
    RUpdateOnRefresh(*this, [this] { Show(); });
}

std::vector<RMultiparameterPanel::Entry> RMultiparameterPanel::FindEntries() const {
    std::vector<Entry> entries;
    const RModulation& modulation = plugin.GetModulation();
    const RSynchronizerLock guard(modulation.editorLock);
    for (int32_t index = 0; index < RModulation::multiParameterCount; ++index) {
        const RMultiParameter& multiParameter = modulation.multiParameters[static_cast<size_t>(index)];
        if (multiParameter.name.IsEmpty() || multiParameter.name[0] == u'*') continue;
        entries.push_back({index, multiParameter.name, multiParameter.group, multiParameter.info,
                           multiParameter.IsSwitch()});
    }
    std::ranges::stable_sort(
        entries, [](const Entry& a, const Entry& b) { return a.group.CompareNoCase(b.group) < 0; });
    return entries;
}

void RMultiparameterPanel::Show() {
    std::vector<Entry> current = FindEntries();
    if (shown == current) return;
    shown = std::move(current);
    {
        const RWindowUpdateSuspender suspender(GetWindow());
        DeleteChildren();
        DeleteLayouts();
        AddLayout<RLayoutVertical>();
        Fill(*shown);
    }
    if (!GetWindow().CanUpdate()) return;
    FitToContents();
    GetWindow().UpdateMinimalSize();
    GetWindow().Update();
}

void RMultiparameterPanel::Fill(const std::vector<Entry>& entries) {
    if (entries.empty()) return AddNote();
    const auto maximalRowLength = static_cast<std::ptrdiff_t>(std::ceil(std::sqrt(entries.size())));
    for (auto first = entries.begin(); first != entries.end();) {
        const auto isOtherGroup = [&](const Entry& entry) { return !entry.group.EqualsNoCase(first->group); };
        const auto end = std::find_if(first, entries.end(), isOtherGroup);
        RControl& area = first->group.IsEmpty() ? *this : AddGroup(first->group);
        while (first != end) {
            const auto rowEnd = first + std::min(maximalRowLength, end - first);
            AddRow(area, {first, rowEnd});
            first = rowEnd;
        }
    }
}

void RMultiparameterPanel::AddNote() {
    auto& note = Add<RStatic>(
        "NoEditor", RSTML::MakeContent(RTranslate(
                        "<l1>No editor available</l1><p>There are no named multiparameters, therefore there "
                        "are no controls here.<p>Switch to the edit mode to define some.")));
    note.layoutRatio = {0, 0};
    note.layoutPlacement = RAlignment::Center;
    GetLayouts().back()->AddControl(note);
}

RControl& RMultiparameterPanel::AddGroup(const RString& group) {
    RLayout& column = *GetLayouts().back();
    if (!column.GetControls().empty()) column.GetControls().back()->layoutSpace = 8;
    auto& panel = Add<RPanel>("group");
    panel.SetCaption(group, RCaptionType::Small);
    panel.AddLayout<RLayoutVertical>();
    column.AddControl(panel);
    return panel;
}

void RMultiparameterPanel::AddRow(RControl& area, std::span<const Entry> entries) {
    auto& row = area.Add<RPanel>("row", false);
    area.GetLayouts().back()->AddControl(row);
    auto& cells = row.AddLayout<RLayoutHorizontal>();
    for (const Entry& entry : entries) {
        auto& cell = row.Add<RPanel>("cell", false);
        cells.AddControl(cell);
        entry.isSwitch ? AddButton(cell, entry) : AddKnob(cell, entry);
    }
}

namespace {

RContentDataRef MakeTitle(const RString& name) {
    return RContentDataRef::FromText(
        name, RTextFlags::Center | RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots);
}

// Places a control in the middle of its cell, at its own size.
void PlaceInMiddle(RControl& control, int32_t minimalHeight) {
    control.minimalClientSize = {160, minimalHeight};
    control.layoutRatio = {0, 0};
    control.layoutPlacement = RAlignment::Center;
    control.GetParent()->SetClientControl(&control);
}

}  // namespace

void RMultiparameterPanel::AddButton(RControl& cell, const Entry& entry) {
    auto& button = cell.Add<RButton>("switch", MakeTitle(entry.name));
    PlaceInMiddle(button, 80);
    button.SetHelp(RSTML::Escape(entry.info));
    RBindMultiparameter(button, plugin.GetModulation().multiParameters[static_cast<size_t>(entry.index)]);
}

void RMultiparameterPanel::AddKnob(RControl& cell, const Entry& entry) {
    auto& area = cell.Add<RPanel>("titled", false);
    PlaceInMiddle(area, 0);
    auto& column = area.AddLayout<RLayoutVertical>();
    auto& title = area.Add<RStatic>("Label", MakeTitle(entry.name), true);
    title.SetFont(RStdFont::Bold);
    title.layoutRatio.y = 0;
    column.AddControl(title);
    auto& knob = area.Add<RRotator>("value");
    knob.layoutPlacement = RAlignment::CenterTop;
    knob.SetLinkedControl(&title);
    knob.SetHelp(RSTML::Escape(entry.info));
    column.AddControl(knob);
    RBindMultiparameter(knob, plugin.GetModulation().multiParameters[static_cast<size_t>(entry.index)]);
}
