#pragma once

#include "gui/controls/RContentData.h"

// A row of a list box. Derived classes can show and change data that is stored elsewhere: the row of a MIDI
// controller, for instance, is checked while the controller is in use.
class RListBoxItem {
public:
    RListBoxItem() = default;
    explicit RListBoxItem(RContentDataRef newContent) : content(std::move(newContent)) {}
    virtual ~RListBoxItem() = default;
    RListBoxItem(const RListBoxItem&) = delete;
    RListBoxItem& operator=(const RListBoxItem&) = delete;

    virtual RContentDataRef GetContent() const { return content; }
    virtual RString GetText() const { return GetContent()->text.value_or(RString()); }
    virtual RCheckBoxState GetCheck() const { return check; }
    virtual void SetCheck(RCheckBoxState state) { check = state; }

    bool isEnabled = true;    // disabled ones can't be checked by the user
    bool isSelected = false;  // in lists with multi-selection
    bool hasCheckBox = true;  // in lists with check boxes

private:
    RContentDataRef content;
    RCheckBoxState check = RCheckBoxState::Off;
};

// A row of plain text. Its content is created each time it is painted, so that long lists need little memory.
class RStringListBoxItem : public RListBoxItem {
public:
    explicit RStringListBoxItem(RString newText) : text(std::move(newText)) {}

    RContentDataRef GetContent() const override { return RContentDataRef::FromText(text); }
    RString GetText() const override { return text; }

    RString text;
};
