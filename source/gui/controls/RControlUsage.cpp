// Help texts for the toolkit's own controls.
#include "gui/controls/RControlUsage.h"

#include "gui/controls/displays/RProgressBar.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/menus/RComboEdit.h"
#include "gui/controls/scrolling/RZoomer.h"
#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/controls/trees/RTreeControl.h"
#include "gui/controls/values/RKnob.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/controls/values/RValueButton.h"

namespace {

using Usage = RControlUsage;
using Action = RControlUsage::Action;

// --- Values ----------------------------------------------------------------------------------------------

bool CanBeTyped(const RControl& control) {
    return dynamic_cast<const RControlValue&>(control).canBeTyped;
}

constexpr Action change{"<control>Click/drag using left mouse button</control> to change the value."};
constexpr Action reset{"<control>Right mouse button</control> selects default value."};
constexpr Action changeFinely{
    "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using <control>middle "
    "mouse button</control> or using <control>left mouse button while holding Ctrl</control> modifies the "
    "value more accurately."};
constexpr Action goToLimit{
    "<control>Home key</control> configures minimal possible value, conversely <control>end key</control> "
    "setups a maximal one."};
constexpr Action giveUp{
    "<control>Esc or Backspace keys</control> restore the original value when hit during dragging."};

constexpr Action valueActions[] = {
    change,
    reset,
    changeFinely,
    goToLimit,
    giveUp,
    {"<control>Shift + left mouse button</control> lets you edit the value as text.", &CanBeTyped}};
constexpr Usage knob{"Knob", "Knob is an alternative to trackers, which simulates physical knobs.",
                     valueActions};

constexpr const char* aboutTrackers =
    "Tracker (also known as a slider) is an alternative to common knob control. However the tracker is "
    "typically quite small, easy to use and capable of quite high precision and in most cases provides "
    "immediate text or similar representation of value you are editing.";
constexpr Usage tracker{"Tracker", aboutTrackers, valueActions};

constexpr Action intervalActions[] = {
    {"<control>Click/drag using left mouse button</control> to change the bottom limit."},
    {"<control>Shift + left mouse button</control> lets you edit the bottom value as text.", &CanBeTyped},
    {"<control>Click/drag using right mouse button</control> to change the top limit."},
    {"<control>Shift + right mouse button</control> lets you edit the top value as text.", &CanBeTyped},
    {"<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using <control>middle "
     "mouse button</control> or using <control>left mouse button while holding Ctrl</control> modifies the "
     "bottom limit more accurately."},
    giveUp,
    {"<control>Home key</control> configures minimal possible value, conversely <control>End key</control> "
     "setups maximal one to the bottom limit. Hold <control>Alt key</control> to apply remarked tasks to the "
     "top limit."}};
constexpr Usage intervalTracker{"Interval tracker", aboutTrackers, intervalActions};

constexpr Action valueButtonActions[] = {
    change,
    reset,
    changeFinely,
    goToLimit,
    {"<control>Shift + left mouse button</control> or <control>double-click using left mouse "
     "button</control> lets you edit the value as text.",
     &CanBeTyped}};
constexpr Usage valueButton{
    "Value button",
    "Value button is an alternative to the tracker and its main advantage is that it is very small. In some "
    "cases the button simply serves as a clickable item and a menu is shown when clicked. However mouse "
    "wheel and other controls still do work.",
    valueButtonActions};

constexpr Action switcherActions[] = {
    {"<control>Left mouse button</control> shows a menu with list of all possible values. This function "
     "might be unavailable in certain cases when the number of possible values is too high."},
    {"<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> in the "
     "control and <control>mouse-wheel</control> increase or decrease the value."}};
constexpr Usage switcher{
    "Switcher",
    "Switcher is an alternative to tracker or knob controls, but it has only a limited set of values.",
    switcherActions};

// --- Texts -----------------------------------------------------------------------------------------------

// The last action is only for RComboEdit.
constexpr Action editActions[] = {
    {"<control>Shift+arrows/home/end</control> modifies selection."},
    {"<control>Ctrl+C</control> copies selected text to clipboard."},
    {"<control>Ctrl+V</control> pastes text from clipboard replacing selected text or inserting it into "
     "current cursor position."},
    {"<control>Ctrl+A</control> selects the whole text."},
    {"<control>Ctrl+Tab</control> inserts a tabulator character. This combination is provided because tab "
     "key alone moves keyboard focus to the next control."},
    {"<control>Up, Down or Space key</control> or a click on the button shows the menu."}};
constexpr Usage edit{"Edit",
                     "Edit control provides standard way to specify any kind of text string. It can have "
                     "limited length or limited set of allowed characters. ",
                     std::span(editActions).first(5)};
constexpr Usage comboEdit{"Combo-edit",
                          "Combo-edit control is editable like normal editor, however you can use button "
                          "located on the right side to show a menu containing predefined values ",
                          editActions};

// --- Lists -----------------------------------------------------------------------------------------------

bool HasMovableItems(const RControl& list) {
    return dynamic_cast<const RListBox&>(list).hasMovableItems;
}
bool IsMultiSelection(const RControl& list) {
    return dynamic_cast<const RListBox&>(list).isMultiSelection;
}

constexpr Action select{
    "<control>Left mouse button</control> selects an item. If you click on a check-box, the item will be "
    "checked/unchecked."};
constexpr Action listActions[] = {
    select,
    {"<control>Left mouse button drag</control> changes the order of items by moving selected item(s).",
     &HasMovableItems},
    {"<control>Mouse-wheel</control> scrolls the view."},
    {"<control>Arrow keys</control>, <control>page-up</control> and <control>page-down</control> move the "
     "selection."},
    {"<control>Space</control> checks or unchecks selected item(s)."},
    {"<control>Home</control> key selects the first item, <control>End</control> selects the last one."},
    {"<control>Click with Ctrl</control> switches items selection state.", &IsMultiSelection},
    {"<control>Click with Shift</control> selects all items from the clicked one to the selected one.",
     &IsMultiSelection}};
constexpr Usage list{"Listbox", "", listActions};
constexpr Usage multiSelectionList{"Multi-selection listbox", "", listActions};

constexpr Action treeActions[] = {
    select,
    {"<control>Mouse-wheel</control>, <control>up</control> and <control>down</control> arrow keys, "
     "<control>page-up</control> and <control>page-down</control> move the selection."},
    {"<control>Enter</control> opens/closes selected item."},
    {"<control>Space</control> checks or unchecks selected item."},
    {"<control>Home</control> key selects the topmost item, <control>End</control> selects the last one."}};
constexpr Usage tree{"Tree-control", "", treeActions};

// --- Other controls --------------------------------------------------------------------------------------

constexpr Usage progressBar{"Progress-bar",
                            "Progressbar shows state during a time consuming operation. The operation shall "
                            "finish when the percentage reaches 100%."};

constexpr Action zoomerActions[] = {
    {"<control>Plus (+) button</control> zooms-in."},
    {"<control>Minus (-) button</control> zooms-out."},
    {"<control>Slash (/) button</control> zooms to default ratio, which typically means full zoom-out."}};
constexpr Usage zoomer{"Zoomer", "Zoomer provides a simple way to zoom and move in an enlargeable view. ",
                       zoomerActions};

bool HasHiddenTabs(const RControl& tabs) {
    return tabs.GetStretch().horizontal;  // otherwise it is as wide as all tabs together
}

constexpr Action tabSetActions[] = {
    {"<control>Left mouse button</control> selects a tab."},
    {"<control>Right mouse button</control> shows a menu containing all of the tabs. This can be useful when "
     "there are too many of them and cannot fit in the control.",
     &HasHiddenTabs},
    {"<control>Left and right arrows</control> select neighboring tab."},
    {"Click on one of the buttons on the border to scroll in the control and show currently invisible "
     "tabs.",
     &HasHiddenTabs}};
constexpr Usage tabSet{"Tab-set",
                       "Tab-set is typically used wherever there is too much to edit, but not enough space "
                       "to fit. It can be also used to switch between possible alternatives.",
                       tabSetActions};

constexpr Action splitterActions[] = {
    {"<control>Drag a separator</control> to resize a row or column."},
    {"<control>Drag a crossing of two separators</control> to resize all affected rows and columns."}};
constexpr Usage splitter{"Splitter",
                         "Splitter is typically used to subdivide an area between multiple editors. ",
                         splitterActions};

}  // namespace

const Usage* RRotator::GetUsage() const {
    return &knob;
}
const Usage* RTracker::GetUsage() const {
    return GetMaximum() ? &intervalTracker : &tracker;
}
const Usage* RValueButton::GetUsage() const {
    return &valueButton;
}
const Usage* RSwitcher::GetUsage() const {
    return &switcher;
}
const Usage* REdit::GetUsage() const {
    return &edit;
}
const Usage* RComboEdit::GetUsage() const {
    return &comboEdit;
}
const Usage* RListBox::GetUsage() const {
    return isMultiSelection ? &multiSelectionList : &list;
}
const Usage* RTreeControl::GetUsage() const {
    return &tree;
}
const Usage* RProgressBar::GetUsage() const {
    return &progressBar;
}
const Usage* RZoomer::GetUsage() const {
    return &zoomer;
}
const Usage* RTabSet::GetUsage() const {
    return &tabSet;
}
const Usage* RSplitter::GetUsage() const {
    return &splitter;
}
