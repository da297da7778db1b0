#pragma once

#include <memory>
#include <span>

#include "gui/descriptions/RDescribedElement.h"

class RButton;
class RValue;
struct RContentData;

// Tables of the layouts and controls that elements create, by the names of the elements. RGetDescribedLists
// has controls with items, and RGetDescribedEditors those of gui/graphs and gui/editors.

struct RDescribedLayout {
    const char* name;
    void (*make)(RControl& owner, RDescribedElement& element);
};
std::span<const RDescribedLayout> RGetDescribedLayouts();
// Adds a control to the last layout of its parent, with the layout attributes of the control's element.
void RAddToLayout(RControl& control, RDescribedElement& element);

struct RDescribedControl {
    const char* name;
    RControl& (*make)(RControl& parent, RDescribedElement& element);
    void (*read)(RControl& control, RDescribedElement& element);  // everything but the name
    int32_t controlCount = 1;                                     // about how many controls it consists of
};
std::span<const RDescribedControl> RGetDescribedControls();
std::span<const RDescribedControl> RGetDescribedLists();
std::span<const RDescribedControl> RGetDescribedEditors();

// Reads what all controls have in common: first the attributes, then the elements inside.
void RReadControl(RControl& control, RDescribedElement& element);
void RReadButton(RButton& button, RDescribedElement& element);
// Reads the text, the picture and their formatting. What isn't specified doesn't change.
void RReadContent(RContentData& content, RDescribedElement& element);
// Creates a value from the inner element "value" or "maxvalue". Returns null if there is none, or if its type
// is unknown.
std::shared_ptr<RValue> RMakeDescribedValue(RDescribedElement& element, const char* part);

// Functions for the entries of the tables.
template <class T, auto... arguments>
RControl& RMake(RControl& parent, RDescribedElement& element) {
    return parent.Add<T>(element.GetText("id"), arguments...);
}
template <class T>
T& RControlOfReader(void (*read)(T& control, RDescribedElement& element));
template <auto read>
void RRead(RControl& control, RDescribedElement& element) {
    read(static_cast<decltype(RControlOfReader(read))>(control), element);
}
