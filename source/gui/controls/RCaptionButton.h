#pragma once

#include "foundation/RTaggedValue.h"
#include "foundation/events/REvent.h"
#include "gui/controls/RContentData.h"
#include "values/RValueLink.h"

// A button in the caption of a control, which the style makes from this description. Changes of it are seen
// after the control's Update.
class RCaptionButton : public REventTarget {
public:
    RCaptionButton(const RString& buttonName, RContentDataRef buttonContent)
        : name(buttonName), content(std::move(buttonContent)) {}

    const RString name;
    RContentDataRef content;
    RString help;
    RSize minimalClientSize;
    bool isVisible = true;
    bool isEnabled = true;
    bool endsGroup = false;     // there is a gap between it and those on its right
    bool isStateSaved = false;  // with the state of its window

    // A button that stays down until it is clicked again. `switched` is whose state it shows and changes.
    bool isSwitchable = false;
    RContentDataRef switchedContent;  // empty: the same as otherwise
    RValueLink<bool> switched{false};

    REvent<ROnItemParams<RCaptionButton*>> onClick;
    RTaggedDataTable tags;
};
