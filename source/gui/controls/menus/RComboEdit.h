#pragma once

#include "gui/controls/edits/REdit.h"
#include "gui/controls/menus/RMenu.h"

// A text field with a menu of common texts. The user can go on editing a chosen text.
class RComboEdit : public REdit {
public:
    RComboEdit(RControl& newParent, const RString& newName, const RString& newText = {});

    void SetItems(const RStringList& texts);
    void ShowMenu();

    const RControlUsage* GetUsage() const override;
    bool OnEvent(const RSystemEvent& event) override;

private:
    void OnMenuClosed();

    RMenu menu{this};
};
