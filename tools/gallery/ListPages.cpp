#include "Pages.h"

#include "foundation/texts/RFormatter.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/controls/trees/RStringListBoxWithTreeWindow.h"

namespace {

void FillLists(RControl& page) {
    auto& grid = page.AddLayout<RLayoutGrid>(2);
    const auto add = [&](int32_t count) -> RListBox& {
        auto& list = page.Add<RListBox>();
        std::vector<RListBox::Item> items;
        for (int32_t index = 0; index < count; ++index)
            items.push_back(std::make_shared<RStringListBoxItem>(RFormat("Row {0}", index)));
        list.SetItems(std::move(items));
        list.minimalClientSize = {180, 110};
        grid.AddControl(list);
        return list;
    };
    add(100000).hasMovableItems = true;
    auto& checks = add(20);
    checks.hasItemChecks = checks.isMultiSelection = true;
    checks.SetItemCheck(1, RCheckBoxState::On);
    checks.SetItemCheck(2, RCheckBoxState::Grayed);
    checks.GetItems()[3]->isEnabled = false;
    checks.SetItemSelected(2, true);
    add(50).columnCount = 3;
    auto& tall = add(2);
    tall.SetItemHeight(0);
    tall.AddItem(std::make_shared<RListBoxItem>(
        RSTML::MakeContent("<b>Tape</b><p>Rows can be as high as what they show, which may be marked up")));
    tall.AddItem(
        std::make_shared<RListBoxItem>(RContentDataRef({.text = RString("Load"), .image = RStdIcon::Load})));
    add(3).SetEnabled(false);
}

void FillTrees(RControl& page) {
    auto& grid = page.AddLayout<RLayoutGrid>(3);
    const auto add = [&]() -> RTreeControl& {
        RContentDataRef title = RContentDataRef::FromText("Default");
        title.Change().font = RStdFont::Italic;
        auto root = std::make_shared<RTreeControlItem>(title);
        RTreeControlItem& echoes = root->Add(RString("Echoes"));
        RTreeControlItem& dub = echoes.Add(RString("Dub"));
        dub.Add(RString("Long"));
        dub.Add(RString("Short"));
        echoes.Add(RString("Slap")).Add(RString("Dry")).SetOpen(false);
        root->Add(RString("Guitar")).Add(RString("Clean"));
        root->GetChildren()[1]->SetOpen(false);
        root->Add(RString("Voice"));
        auto& tree = page.Add<RTreeControl>();
        tree.SetRoot(std::move(root));
        tree.minimalClientSize = {180, 190};
        tree.SetSelected(1);
        grid.AddControl(tree);
        return tree;
    };
    add();
    RTreeControl& checks = add();
    checks.hasItemChecks = true;
    checks.SetItemCheck(1, RCheckBoxState::Grayed);
    checks.SetItemCheck(2, RCheckBoxState::On);
    checks.GetItems()[3]->isEnabled = false;
    add().SetEnabled(false);
}

std::unique_ptr<RWindow> MakeSelector(RWindow& owner) {
    auto window = std::make_unique<RStringListBoxWithTreeWindow>(
        owner, RString("selector"), RString("Select parameter"), RString("Global"));
    int64_t index = 0;
    window->names.AddEntry({"Gain"}, index++);
    for (const char* const band : {"Band 1", "Band 2", "Band 3"})
        for (const char* const part : {"Tap 1", "Tap 2"})
            for (const char* const name : {"Feedback", "Gain", "Panorama", "Delay", "Freeze"})
                window->names.AddEntry({RString::FromStaticText(band), RString::FromStaticText(part),
                                        RString::FromStaticText(name)},
                                       index++);
    window->names.SelectValue(24);
    return window;
}

constexpr Page pages[] = {{"lists", FillLists}, {"trees", FillTrees}, {"selector", nullptr, MakeSelector}};

}  // namespace

std::span<const Page> GetListPages() {
    return pages;
}
