#pragma once

#include "gui/controls/RWindow.h"

// A window that opens under the pointer and goes away as soon as its user turns to something else. Buttons
// and other controls can stand in it; RMenu has rows.
class RWindowMenu : public RWindow {
public:
    explicit RWindowMenu(RControl* newOwner, const RString& newName = {});

    RModalValue ShowModal() override;
    void ShowModeless() override;

    bool OnEvent(const RSystemEvent& event) override;

protected:
    // Takes its size and moves there, or as near as all of it can be seen.
    virtual void PlaceAt(RPoint corner);
};
