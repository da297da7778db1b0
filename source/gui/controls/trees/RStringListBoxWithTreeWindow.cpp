#include "gui/controls/trees/RStringListBoxWithTreeWindow.h"

RStringListBoxWithTreeWindow::RStringListBoxWithTreeWindow(RControl& newOwner, const RString& newName,
                                                           const RString& title, const RString& rootCaption)
    : RDialogWindow(newOwner, newName, title), names(Add<RStringListBoxWithTree>("names", rootCaption)) {
    // The caller selects the initial entry.
    names.GetTree().savesState = names.GetList().savesState = false;
    AddButton("Ok", RStdButton::Ok).SetAsDefault();
    AddButton("Cancel", RStdButton::Cancel);
    names.GetTree().minimalClientSize = names.GetList().minimalClientSize = {250, 400};
    SetClientControl(&names);
    names.GetList().onDoubleClick.Connect(this, &RStringListBoxWithTreeWindow::OnDoubleClick);
    names.GetList().SetFocus();
}

std::optional<int64_t> RStringListBoxWithTreeWindow::Ask() {
    const RControlPointer<RStringListBoxWithTreeWindow> alive(this);
    if (ShowModal() != RModalValue::Ok || !alive) return {};
    return names.GetSelectedValue();
}

void RStringListBoxWithTreeWindow::OnDoubleClick(const ROnClickParams& click) {
    const RListBox& list = names.GetList();
    if (list.FindItemAt(RPoint{click.x, click.y} - list.GetWindowPosition()) >= 0) CloseWithOk();
}
