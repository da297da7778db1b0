#pragma once

#include "gui/controls/dialogs/RDialogWindow.h"
#include "gui/controls/trees/RStringListBoxWithTree.h"

// Lets the user choose one of many names.
//
//     RStringListBoxWithTreeWindow window(*this, "ParameterSelector", RTranslate("Select parameter"),
//                                         RTranslate("Global"));
//     for (...) window.names.AddEntry(path, index);
//     window.names.SelectValue(current);
//     if (const std::optional<int64_t> chosen = window.Ask()) ...
class RStringListBoxWithTreeWindow : public RDialogWindow {
public:
    RStringListBoxWithTreeWindow(RControl& newOwner, const RString& newName, const RString& title,
                                 const RString& rootCaption);

    std::optional<int64_t> Ask();  // waits for the answer: see RWindow

    RStringListBoxWithTree& names;

private:
    void OnDoubleClick(const ROnClickParams& click);
};
