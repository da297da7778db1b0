#pragma once

#include "foundation/texts/RCharFilter.h"
#include "gui/controls/buttons/RCheckBox.h"

class REdit;

// An on-screen keyboard that types into an REdit. Keys for characters that its filter rejects are disabled or
// missing.
class RKeyboardControl : public RControl {
public:
    // Only multi-line fields need Tab and Enter.
    RKeyboardControl(RControl& newParent, const RString& newName, const RCharFilter& filter,
                     bool hasTabAndEnter);
    // Creates a keyboard with the keys that the text field needs. The caller places it.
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
    // hasAutoCaps: capitals begin sentences. Otherwise all letters are capitals (hasCapsLock), or none.
    bool hasAutoCaps = true;
    bool hasCapsLock = false;
    RCheckBoxGroup caseModes;
};
