#pragma once

#include "gui/controls/edits/REdit.h"
#include "gui/controls/menus/RMenu.h"

// A field for text, with a menu of texts that are often wanted. Its user may go on editing what he has
// chosen.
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
