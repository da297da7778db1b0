#pragma once

#include "gui/controls/RWindow.h"

// A pop-up window that opens at the pointer, and closes as soon as the user turns to something else. It can
// contain any controls; RMenu has rows.
class RWindowMenu : public RWindow {
public:
    explicit RWindowMenu(RControl* newOwner, const RString& newName = {});

    RModalValue ShowModal() override;
    void ShowModeless() override;

    bool OnEvent(const RSystemEvent& event) override;

protected:
    // Lays out the window and moves it to this point, or to the nearest one where all of it is visible.
    virtual void PlaceAt(RPoint corner);
};
