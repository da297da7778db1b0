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

// What windows are made of, a call for each row, so that the code reads like a table of what is there:
//
//     RPanel& panel = RAddPanel(*this, "general", "General settings");
//     RAddOption(panel, "TabletMode", "Tablet mode", "Enables better support for tablets.",
//                {&LoadTabletMode, &SaveTabletMode});
//     RAddButton(panel, "reset", "Reset", RStdIcon::Delete, this, &Window::Reset).EnableWhile(hasChanged);
//
// Every row begins with its parent and its name: that is its identifier, by which help pages and stored
// states know it. Visible texts are translated; names that users have given are no keys of that, so they
// stay.
//
// A row goes into the parent's last layout. Without one, the parent gets a grid of two columns, where labels
// and controls stand side by side and everything else takes both. Panels take one cell, and without a layout
// a row of their own.
//
// What a row does may throw, and may delete its window: the user reads why it failed, and all rows of the
// window show what holds then. When something else has changed that, RWindow::Refresh does the same:
//
//     plugin.settingsChanged.Connect(this, &RWindow::Refresh);

// For what a row has besides. The rest is up to its control.
struct RRow {
    const RRow& Help(const RString& text) const;
    const RRow& EnableWhile(std::function<bool()> condition) const;
    const RRow& ShowWhile(std::function<bool()> condition) const;
    const RRow& EndGroup() const;  // in a row of buttons: there is a gap behind it

    RControl& control;
};

// --- Panels ------------------------------------------------------------------------------------------------

// Without a caption it only holds others together. The one that a window is about has a normal caption.
RPanel& RAddPanel(RControl& parent, const RString& name, const RString& caption = {},
                  const RString& help = {}, RCaptionType type = RCaptionType::Small);

// Its switch, in its caption, or that of a window. While the setting is off, everything in it is disabled.
void RAddPanelSwitch(RControl& panel, const RSetting& setting, const RString& help = {});

// The same as RAddButton and RAddSwitch, in the caption of a panel or window, from left to right.
RRow RAddCaptionButton(RControl& captioned, const RString& name, const RString& text, RContentImage icon,
                       std::function<void()> press);
RRow RAddCaptionSwitch(RControl& captioned, const RString& name, const RString& text, RContentImage icon,
                       const RSetting& setting);

// Pages with tabs above them, in the order of the values that the setting has. Without one, the window
// remembers the page.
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
// The same with a line that explains it.
RRow RAddOption(RControl& parent, const RString& name, const RString& title, const RString& info,
                const RSetting& setting);
// One of several options, which stands for a value: those of a panel exclude each other.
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

// Without a label, this and the following take the whole row.
RRow RAddEdit(RControl& parent, const RString& name, const RString& label, const RTextSetting& setting);
RRow RAddInfo(RControl& parent, const RString& text);  // that wraps

// The control has a value of its own, which says what the setting can be and how it reads. Without a setting
// the value is linked to what it changes.
//
//     RAddValue<RTracker>(panel, "bands", "Bands", std::make_shared<RValueNumber<int32_t>>(1, 1, 6),
//                         {&GetBandCount, &SetBandCount});
//     RAddValue<RSwitcher>(panel, "Mode", "Mode", std::make_shared<RValueEnum<RMode>>(mode.Link()));
template <class Control>
RRow RAddValue(RControl& parent, const RString& name, const RString& label,
               const std::shared_ptr<RValue>& value, const RSetting& setting = {});

// --- For controls that one makes and places oneself, as in tables ------------------------------------------

void RPlace(RControl& control, const RString& label = {});  // as rows do
RRow RBind(RCheckBox& box, const RSetting& setting);
RRow RBind(RIndexChoice& choice, const RSetting& setting);  // tabs, and selectors with items of their own
RRow RBind(REdit& edit, const RTextSetting& setting);
RRow RBind(RControl& control, RValue& value, const RSetting& setting);
RRow RBindPress(RButton& button, std::function<void()> press);
RRow RBindSwitch(RButton& button, const RSetting& setting);
RRow RBindChoice(RButton& button, const RSetting& setting, double value);  // down while the setting has it

// Runs now, and whenever the window is refreshed: it does little while nothing is new.
void RKeepShown(RControl& control, std::function<void()> show);

// --- Windows -----------------------------------------------------------------------------------------------

// From now on it opens as its user has left it: where, how large, and with the same page.
void RRemember(RWindow& window);

template <class Control>
RRow RAddValue(RControl& parent, const RString& name, const RString& label,
               const std::shared_ptr<RValue>& value, const RSetting& setting) {
    auto& control = parent.Add<Control>(name, value);
    RPlace(control, label);
    return RBind(control, *value, setting);
}
