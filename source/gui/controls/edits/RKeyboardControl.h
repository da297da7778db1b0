#pragma once

#include "foundation/texts/RCharFilter.h"
#include "gui/controls/buttons/RCheckBox.h"

class REdit;

// Keys on the screen, for those who have no others at hand: they type into an edit. Characters that its
// filter rejects have disabled keys, or none.
class RKeyboardControl : public RControl {
public:
    // Only several lines need Tab and Enter.
    RKeyboardControl(RControl& newParent, const RString& newName, const RCharFilter& filter,
                     bool hasTabAndEnter);
    // With the keys that the edit needs. The caller gives it its place.
    static RKeyboardControl& CreateForEdit(REdit& edit, RControl& parent);

    void SetTarget(REdit& edit) { target = &edit; }

private:
    void AddCaseModes();
    void AddLetters(const RCharFilter& filter);
    void AddSpecialKeys(bool hasTabAndEnter);
    void AddKeyRow(RControl& panel, const RString& characters, const RCharFilter& filter,
                   int32_t leftBorder = 0, int32_t rightBorder = 0);
    void AddKey(RControl& row, const RString& name, char16_t character, const RCharFilter& filter);

    void OnCharKey(char16_t character);
    void OnSpecialKey(int32_t keyCode);
    bool TypesCapitals() const;

    RControlPointer<REdit> target;
    // As a sentence has them; otherwise all letters are capitals, or none.
    bool hasAutoCaps = true;
    bool hasCapsLock = false;
    RCheckBoxGroup caseModes;
};
