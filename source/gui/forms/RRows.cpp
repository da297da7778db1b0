#include "gui/forms/RRows.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/forms/RMessages.h"
#include "module/RModule.h"

namespace {

template <class Event>
void DoOn(Event& event, RControl& control, std::function<void()> work) {
    event.Connect(&control, [work = std::move(work)](RControl& target) { RTry(target, work); });
}

// Like RUpdateOnRefresh, but leaves the control alone while a change by the user is still waiting for its
// handler.
void KeepInStep(RControl& control, std::function<void()> show) {
    RUpdateOnRefresh(control, [&control, show = std::move(show)] {
        if (!control.onChange.IsPending()) show();
    });
}

// The setter may delete the control, so nothing may use the control afterwards.
void Set(RControl& control, const RSetting& setting, double number) {
    if (setting.isField) control.GetWindow().MarkEdited();
    setting.set(number);
}

// Inverts the setting, not the state of the control: a refresh since the click may have put the old state
// back.
void Toggle(RControl& control, const RSetting& setting) {
    Set(control, setting, setting.get() == 0);
}

RContentDataRef MakeContent(const RString& text, RContentImage icon) {
    if (text.IsEmpty()) return RContentDataRef({.image = std::move(icon)});
    RContentDataRef content = RContentDataRef::FromText(RTranslate(text));
    content.Change().image = std::move(icon);
    return content;
}

// The conditions for a control to be enabled, or to be visible. There can be several: one from the parameter
// that the control edits, others from the row.
struct Conditions final : RObject {
    bool Hold() const {
        return std::all_of(all.begin(), all.end(), [](const auto& condition) { return condition(); });
    }
    std::vector<std::function<bool()>> all;
};

void AddCondition(RControl& control, int32_t tag, std::function<bool()> condition,
                  void (RControl::*show)(bool)) {
    if (const RTaggedValue* const existing = control.tags.Find(tag)) {
        auto& conditions = static_cast<Conditions&>(*existing->GetOwned());
        conditions.all.push_back(std::move(condition));
        return (control.*show)(conditions.Hold());
    }
    auto created = std::make_unique<Conditions>();
    created->all.push_back(std::move(condition));
    const Conditions& conditions = *created;
    control.tags.Set(tag, std::move(created));
    RUpdateOnRefresh(control, [&control, &conditions, show] { (control.*show)(conditions.Hold()); });
}

constexpr int32_t enabledTag = 0x456E466F;  // "EnFo"
constexpr int32_t shownTag = 0x53684672;    // "ShFr"

}  // namespace

const RRow& RRow::Help(const RString& text) const {
    control.SetHelp(RTranslate(text));
    return *this;
}

const RRow& RRow::EnableWhile(std::function<bool()> condition) const {
    AddCondition(control, enabledTag, std::move(condition), &RControl::SetEnabled);
    return *this;
}

const RRow& RRow::ShowWhile(std::function<bool()> condition) const {
    AddCondition(control, shownTag, std::move(condition), &RControl::SetVisible);
    return *this;
}

const RRow& RRow::EndGroup() const {
    control.layoutSpace = 8;
    return *this;
}

// --- Panels ------------------------------------------------------------------------------------------------

RPanel& RAddPanel(RControl& parent, const RString& name, const RString& caption, const RString& help,
                  RCaptionType type) {
    auto& panel = parent.Add<RPanel>(name, !caption.IsEmpty());
    if (!caption.IsEmpty()) panel.SetCaption(RTranslate(caption), type);
    panel.SetHelp(RTranslate(help));
    if (parent.GetLayouts().empty()) parent.AddLayout<RLayoutGrid>();
    parent.GetLayouts().back()->AddControl(panel);
    return panel;
}

void RAddPanelSwitch(RControl& panel, const RSetting& setting, const RString& help) {
    RAddCaptionSwitch(panel, "enabled", {}, RStdIcon::Enable, setting).Help(help);
    RUpdateOnRefresh(panel, [&panel, setting] { panel.SetContentsEnabled(setting.get() != 0); });
}

RRow RAddCaptionButton(RControl& captionedControl, const RString& name, const RString& text,
                       RContentImage icon, std::function<void()> press) {
    return RBindPress(captionedControl.AddCaptionButton(name, MakeContent(text, std::move(icon))),
                      std::move(press));
}

RRow RAddCaptionSwitch(RControl& captionedControl, const RString& name, const RString& text,
                       RContentImage icon, const RSetting& setting) {
    return RBindSwitch(captionedControl.AddCaptionButton(name, MakeContent(text, std::move(icon))), setting);
}

RPages RAddPages(RControl& parent, const RString& name, const RSetting& setting) {
    auto& tabs = parent.Add<RTabSet>(name, true);
    parent.AddLayout<RLayoutTop>().AddControl(tabs);
    if (setting.get) RBind(tabs, setting);
    return {parent, tabs, parent.AddLayout<RLayoutSwitch>()};
}

RPanel& RPages::Add(const RString& name, const RString& title, const RString& help) const {
    auto& page = parent.Add<RPanel>(name);
    page.SetHelp(RTranslate(help));
    layout.AddControl(page);
    tabs.AddTab(RContentDataRef::FromText(RTranslate(title)), &page);
    return page;
}

// --- Rows --------------------------------------------------------------------------------------------------

RRow RAddCheckBox(RControl& parent, const RString& name, const RString& text, const RSetting& setting) {
    auto& box = parent.Add<RCheckBox>(name, RContentDataRef::FromText(RTranslate(text)));
    RPlaceInLayout(box);
    return RBind(box, setting);
}

namespace {

RCheckBox& AddBoxWithInfo(RControl& parent, const RString& name, const RString& title, const RString& info) {
    auto& box = parent.Add<RCheckBoxWithInfo>(name, RTranslate(title), RTranslate(info));
    box.SetHelp("<name>" + RTranslate(title) + "</name>: " + RTranslate(info));
    RPlaceInLayout(box);
    return box;
}

}  // namespace

RRow RAddOption(RControl& parent, const RString& name, const RString& title, const RString& info,
                const RSetting& setting) {
    return RBind(AddBoxWithInfo(parent, name, title, info), setting);
}

RRow RAddChoice(RPanel& panel, const RString& name, const RString& title, const RString& info,
                const RSetting& setting, double value) {
    RCheckBox& box = AddBoxWithInfo(panel, name, title, info);
    box.savesState = false;
    panel.choices.Add(box);
    DoOn(box.onChange, box, [&box, setting, value] { Set(box, setting, value); });
    RUpdateOnRefresh(box, [&panel, &box, setting, value] {
        if (setting.get() == value)
            box.SetState(RCheckBoxState::On);
        else if (box.IsChecked())
            panel.choices.SelectNone();
    });
    return {box};
}

RRow RAddButton(RControl& parent, const RString& name, const RString& text, RContentImage icon,
                std::function<void()> press) {
    auto& button = parent.Add<RButton>(name, MakeContent(text, std::move(icon)));
    RPlaceInLayout(button);
    return RBindPress(button, std::move(press));
}

RRow RAddSwitch(RControl& parent, const RString& name, const RString& text, RContentImage icon,
                const RSetting& setting) {
    auto& button = parent.Add<RButton>(name, MakeContent(text, std::move(icon)));
    RPlaceInLayout(button);
    return RBindSwitch(button, setting);
}

RRow RAddEdit(RControl& parent, const RString& name, const RString& label, const RTextSetting& setting) {
    auto& edit = parent.Add<REdit>(name);
    RPlaceInLayout(edit, label);
    return RBind(edit, setting);
}

RRow RAddInfo(RControl& parent, const RString& text) {
    auto& info = parent.Add<RStaticMultiLine>({}, RTranslate(text));
    RPlaceInLayout(info);
    return {info};
}

// --- For controls that are created separately --------------------------------------------------------------

void RPlaceInLayout(RControl& control, const RString& label) {
    if (label.IsEmpty())
        RAddUnlabeledChild(*control.GetParent(), control);
    else
        RAddLabeledChild(*control.GetParent(), RContentDataRef::FromText(RTranslate(label)), control);
}

RRow RBind(RCheckBox& box, const RSetting& setting) {
    box.savesState = false;
    DoOn(box.onChange, box, [&box, setting] { Toggle(box, setting); });
    RUpdateOnRefresh(box, [&box, setting] {
        box.SetState(setting.GetShown() != 0 ? RCheckBoxState::On : RCheckBoxState::Off);
    });
    return {box};
}

RRow RBind(RIndexChoice& choice, const RSetting& setting) {
    choice.savesState = false;
    DoOn(choice.onChange, choice, [&choice, setting] { Set(choice, setting, choice.GetSelection()); });
    KeepInStep(choice, [&choice, setting] { choice.SetSelection(static_cast<int32_t>(setting.get())); });
    return {choice};
}

RRow RBind(REdit& edit, const RTextSetting& setting) {
    edit.savesState = false;
    DoOn(edit.onChange, edit, [&edit, setting] { setting.set(edit.GetText()); });
    KeepInStep(edit, [&edit, setting] {
        const RString text = setting.get();
        if (edit.GetText() != text) edit.SetText(text);
    });
    return {edit};
}

RRow RBind(RControl& control, RValue& value, const RSetting& setting) {
    control.savesState = false;
    DoOn(control.onChange, control, [&control, &value, setting] {
        if (setting.set)
            Set(control, setting, value.GetPlain());
        else if (value.IsLinked())
            control.GetWindow().MarkEdited();
    });
    // Compare the text as well: the same number can read differently, because its unit may depend on another
    // setting.
    KeepInStep(control, [&control, &value, setting, shown = std::pair(double(NAN), RString())]() mutable {
        // The number that the user has set; the setter may have rejected it.
        const double before = value.GetPlain();
        if (setting.get) value.SetPlain(setting.get());
        if (setting.getModulated) value.ShowModulated(setting.getModulated());
        const std::pair current(value.GetShownRelative(), value.GetShownText());
        if (std::exchange(shown, current) != current || before != value.GetPlain()) control.Actualise();
    });
    return {control};
}

RRow RBindPress(RButton& button, std::function<void()> press) {
    DoOn(button.onClick, button, std::move(press));
    return {button};
}

RRow RBindSwitch(RButton& button, const RSetting& setting) {
    button.savesState = false;
    button.isSwitchable = true;
    DoOn(button.onChange, button, [&button, setting] { Toggle(button, setting); });
    RUpdateOnRefresh(button, [&button, setting] { button.SetSwitched(setting.GetShown() != 0); });
    return {button};
}

// A click on the button that is already down sets the same value again.
RRow RBindChoice(RButton& button, const RSetting& setting, double value) {
    return RBindSwitch(button, {[setting, value] { return setting.get() == value; },
                                [&button, setting, value](double) { Set(button, setting, value); }});
}

void RUpdateOnRefresh(RControl& control, std::function<void()> show) {
    show();
    control.GetWindow().onRefresh.Connect(&control, [show = std::move(show)](RControl&) { show(); });
}

// --- Windows -----------------------------------------------------------------------------------------------

void RRemember(RWindow& window) {
    window.SaveStateIn(&RModule::GetModuleDataPath);
}
