#pragma once

#include <memory>
#include <span>

#include "gui/descriptions/RDescribedElement.h"

class RButton;
class RValue;
struct RContentData;

// What elements make, by their names. Each file of this folder has a table of its relatives.

struct RDescribedLayout {
    const char* name;
    void (*make)(RControl& owner, RDescribedElement& element);
};
std::span<const RDescribedLayout> RGetDescribedLayouts();
// Into the last layout of its parent, with what the control's element says for that.
void RAddToLayout(RControl& control, RDescribedElement& element);

struct RDescribedControl {
    const char* name;
    RControl& (*make)(RControl& parent, RDescribedElement& element);
    void (*read)(RControl& control, RDescribedElement& element);  // all but its name
    int32_t controlCount = 1;                                     // about as many as it takes to make it
};
std::span<const RDescribedControl> RGetDescribedControls();
std::span<const RDescribedControl> RGetDescribedLists();
std::span<const RDescribedControl> RGetDescribedEditors();

// What all controls have: first the attributes, then what is inside.
void RReadControl(RControl& control, RDescribedElement& element);
void RReadButton(RButton& button, RDescribedElement& element);
// The text, the picture and how they are set; none of them: it stays as it is.
void RReadContent(RContentData& content, RDescribedElement& element);
// From the element "value" or "maxvalue" in it; null when there is none.
std::shared_ptr<RValue> RMakeDescribedValue(RDescribedElement& element, const char* part);

// For the tables.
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
