// Loads any bytes as the remembered state of a window. The window must open, and remember the same state the
// next time.
#include <cstdlib>

#include "gui/controls/PlainStyle.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/scrolling/RZoomer.h"
#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/controls/trees/RTreeControl.h"
#include "gui/controls/values/RTracker.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "streams/TestDisk.h"
#include "values/RValueNumber.h"

namespace {

RTreeControl::Item MakeFolders() {
    auto root = std::make_shared<RTreeControlItem>(RString("all"));
    for (const char* const name : {"a", "b", "d"})
        root->Add(RString::FromStaticText(name)).Add(RString("a")).Add(RString("c"));
    return root;
}

// A window with one control of each kind that remembers something.
struct RememberedWindow : RWindow {
    explicit RememberedWindow(const TestDisk& disk) : RWindow(nullptr, "window", "Window") {
        SaveStateIn([&disk] { return disk.folder; });
        auto& panes = Add<RSplitter>("panes");
        panes.SetGridSize(2, 2);
        SetClientControl(&panes);
        auto& tree = panes.Add<RTreeControl>("tree");
        tree.hasItemChecks = true;
        tree.SetRoot(MakeFolders());
        auto& list = panes.Add<RListBox>("list");
        list.hasItemChecks = list.isMultiSelection = true;
        for (const char* const name : {"a", "b", "c", "d"})
            list.AddItem(std::make_shared<RStringListBoxItem>(RString::FromStaticText(name)));
        auto& rows = panes.Add<RPanel>("rows");
        rows.isCollapsible = true;
        rows.AddCaptionButton("pin", {}).isSwitchable = true;
        auto& column = rows.AddLayout<RLayoutVertical>();
        column.AddControl(rows.Add<RButton>("button"));
        static_cast<RButton&>(*rows.GetChildren().front()).isSwitchable = true;
        column.AddControl(rows.Add<RCheckBox>("check"));
        column.AddControl(rows.Add<REdit>("text"));
        const auto makeValue = [](double number) {
            return std::make_shared<RValueNumber<double>>(number, 0, 1);
        };
        column.AddControl(rows.Add<RTracker>("value", makeValue(0), makeValue(1)));
        column.AddControl(rows.Add<RZoomer>("view", RAxis::Horizontal));
        auto& tabs = panes.Add<RTabSet>("tabs", true);
        for (int32_t tab = 0; tab < 3; ++tab)
            tabs.AddTab(RContentDataRef::FromText("Tab"));
        panes.SetPaneControl({0, 0}, &tree);
        panes.SetPaneControl({1, 0}, &list);
        panes.SetPaneControl({0, 1}, &rows);
        panes.SetPaneControl({1, 1}, &tabs);
    }
};

// Opens the window and closes it again, like a user who only looks at it. Returns the remembered state.
std::string Open(const TestDisk& disk) {
    RememberedWindow window(disk);
    window.ShowWindow();
    auto& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    user.TakeSnapshot(window);
    user.Settle();
    window.CloseWindow();
    return Contents(disk / "window.winstate");
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const TestDisk disk;
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    const PlainStyle style;
    MakeFile(disk / "window.winstate", {reinterpret_cast<const char*>(data), size});
    Open(disk);  // some characters can be read, but not written
    const std::string remembered = Open(disk);
    if (Open(disk) != remembered) std::abort();
    return 0;
}
