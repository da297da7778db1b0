#pragma once

#include <memory>

#include "gui/controls/RPanel.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/forms/RSetting.h"
#include "values/RValue.h"

class REdit;
class RLayoutSwitch;

// Functions that build a window, with one call for each row, so that the code reads like a table of its
// contents:
//
//     RPanel& panel = RAddPanel(*this, "general", "General settings");
//     RAddOption(panel, "TabletMode", "Tablet mode", "Enables better support for tablets.",
//                {&LoadTabletMode, &SaveTabletMode});
//     RAddButton(panel, "reset", "Reset", RStdIcon::Delete, this, &Window::Reset).EnableWhile(hasChanged);
//
// The first arguments are the parent and the name of the row. Help pages and saved window states identify the
// row by that name. Visible texts are translated; names given by users pass through unchanged.
//
// A row is added to the parent's last layout. If the parent has no layout, it gets a grid of two columns,
// with labels on the left and controls on the right; anything without a label spans both. Panels take one
// cell of the last layout; without a layout, they are stacked in a single column.
//
// The action of a row may throw an RException, whose message is shown to the user, and it may delete the
// window. After each action, all rows of the window are refreshed. If something else has changed what they
// show, call RWindow::Refresh:
//
//     plugin.settingsChanged.Connect(this, &RWindow::Refresh);

// Optional features of a row. For everything else, use its control.
struct RRow {
    const RRow& Help(const RString& text) const;
    const RRow& EnableWhile(std::function<bool()> condition) const;
    const RRow& ShowWhile(std::function<bool()> condition) const;
    const RRow& EndGroup() const;  // leaves a gap after this control, to separate groups of buttons

    RControl& control;
};

// --- Panels ------------------------------------------------------------------------------------------------

// Without a caption, the panel has no frame and only groups its contents. The main panel of a window has a
// caption of the type Normal.
RPanel& RAddPanel(RControl& parent, const RString& name, const RString& caption = {},
                  const RString& help = {}, RCaptionType type = RCaptionType::Small);

// Adds an on/off switch to the caption of a panel or window. While the setting is off, all contents are
// disabled.
void RAddPanelSwitch(RControl& panel, const RSetting& setting, const RString& help = {});

// Like RAddButton and RAddSwitch, but in the caption of a panel or window, from left to right.
RRow RAddCaptionButton(RControl& captionedControl, const RString& name, const RString& text,
                       RContentImage icon, std::function<void()> press);
RRow RAddCaptionSwitch(RControl& captionedControl, const RString& name, const RString& text,
                       RContentImage icon, const RSetting& setting);

// Pages with tabs above them. The value of the setting is the index of the visible page. Without a setting,
// the page is saved with the state of the window.
//
//     const RPages pages = RAddPages(*this, "Mode", {[this] { ... }, [this](double mode) { ... }});
//     FillNormal(pages.Add("Normal", "Normal"));
struct RPages {
    RPanel& Add(const RString& name, const RString& title, const RString& help = {}) const;

    RControl& parent;
    RTabSet& tabs;
    RLayoutSwitch& layout;
};
RPages RAddPages(RControl& parent, const RString& name, const RSetting& setting = {});

// --- Rows --------------------------------------------------------------------------------------------------

RRow RAddCheckBox(RControl& parent, const RString& name, const RString& text, const RSetting& setting);
// A check box with a title and an explanation.
RRow RAddOption(RControl& parent, const RString& name, const RString& title, const RString& info,
                const RSetting& setting);
// One of several options in a panel that exclude each other. Choosing it sets the setting to `value`.
RRow RAddChoice(RPanel& panel, const RString& name, const RString& title, const RString& info,
                const RSetting& setting, double value);

RRow RAddButton(RControl& parent, const RString& name, const RString& text, RContentImage icon,
                std::function<void()> press);
template <class Target>
RRow RAddButton(RControl& parent, const RString& name, const RString& text, RContentImage icon,
                Target* target, void (Target::*press)()) {
    return RAddButton(parent, name, text, std::move(icon), [target, press] { (target->*press)(); });
}
// A button that stays down while the setting is on.
RRow RAddSwitch(RControl& parent, const RString& name, const RString& text, RContentImage icon,
                const RSetting& setting);

// If the label is empty, the control spans the whole row; the same holds for RAddValue.
RRow RAddEdit(RControl& parent, const RString& name, const RString& label, const RTextSetting& setting);
RRow RAddInfo(RControl& parent, const RString& text);  // text that wraps

// Adds a control of any class that edits an RValue, which defines the limits and the texts. The setting reads
// and writes the number. Without a setting, the RValue has to be linked to the field that it changes.
//
//     RAddValue<RTracker>(panel, "bands", "Bands", std::make_shared<RValueNumber<int32_t>>(1, 1, 6),
//                         {&GetBandCount, &SetBandCount});
//     RAddValue<RSwitcher>(panel, "Mode", "Mode", std::make_shared<RValueEnum<RMode>>(mode.Link()));
template <class Control>
RRow RAddValue(RControl& parent, const RString& name, const RString& label,
               const std::shared_ptr<RValue>& value, const RSetting& setting = {});

// --- For controls that are created separately, as in tables ------------------------------------------------

void RPlaceInLayout(RControl& control, const RString& label = {});  // as the functions above do
RRow RBind(RCheckBox& box, const RSetting& setting);
RRow RBind(RIndexChoice& choice, const RSetting& setting);  // tabs, and selectors with their own items
RRow RBind(REdit& edit, const RTextSetting& setting);
RRow RBind(RControl& control, RValue& value, const RSetting& setting);
RRow RBindPress(RButton& button, std::function<void()> press);
RRow RBindSwitch(RButton& button, const RSetting& setting);
RRow RBindChoice(RButton& button, const RSetting& setting, double value);  // down while set to this value

// Calls `show` now and at each refresh of the window, so it should do little if nothing has changed.
void RUpdateOnRefresh(RControl& control, std::function<void()> show);

// --- Windows -----------------------------------------------------------------------------------------------

// Saves the position, the size and the state of the controls (such as the open page) when the window closes,
// and restores them when it opens again.
void RRemember(RWindow& window);

template <class Control>
RRow RAddValue(RControl& parent, const RString& name, const RString& label,
               const std::shared_ptr<RValue>& value, const RSetting& setting) {
    auto& control = parent.Add<Control>(name, value);
    RPlaceInLayout(control, label);
    return RBind(control, *value, setting);
}
