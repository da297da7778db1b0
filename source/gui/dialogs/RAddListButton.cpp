#include "gui/dialogs/RAddListButton.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/lists/RListBox.h"

RRow RAddListButton(RListBox& list, RLayout& row, const RString& name, const RString& text,
                    RContentImage icon, std::function<void()> press) {
    RContentDataRef content = RContentDataRef::FromText(RTranslate(text));
    content.Change().image = std::move(icon);
    auto& button = list.Add<RButton>(name, std::move(content));
    button.isTabStop = false;
    row.AddControl(button);
    return RBindPress(button, std::move(press));
}
