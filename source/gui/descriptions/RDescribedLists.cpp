#include "gui/controls/menus/RMenuBar.h"
#include "gui/controls/trees/RTreeControl.h"
#include "gui/descriptions/RDescribedKinds.h"
#include "gui/dialogs/RFileSelector.h"

// Controls with items: lists, trees and menus.

namespace {

constexpr RDescribedKey<RListBox> listKeys[] = {
    {"multiselect", RSet<&RListBox::isMultiSelection>},
    {"selectonmove", RSet<&RListBox::selectsOnMove>},
    {"itemchecks", RSet<&RListBox::hasItemChecks>},
    {"itemmovable", RSet<&RListBox::hasMovableItems>},
    {"itemheight", RSet<&RListBox::SetItemHeight>, 1000},
    {"columncount", RSet<&RListBox::columnCount>, 1000},
    {"minvisiblerows", RSet<&RListBox::minimalVisibleRows>, 1000}};

// Reads everything except the items.
void ReadList(RListBox& list, RDescribedElement& element) {
    RReadControl(list, element);
    element.Read(list, listKeys);
    const int32_t columnWidth = element.Get("columnwidth", 10);
    if (element.Get("computecolumncount", false))
        list.columnWidth = list.GetStyle().ScaleX(std::max(columnWidth, 1));
}

constexpr RDescribedKey<RTreeControl> treeKeys[] = {
    {"showroot", RSet<&RTreeControl::showsRoot>},
    {"itemchecks", RSet<&RListBox::hasItemChecks>},
    {"itemheight", RSet<&RListBox::SetItemHeight>, 1000},
    {"minvisiblerows", RSet<&RListBox::minimalVisibleRows>, 1000}};

void ReadTree(RTreeControl& tree, RDescribedElement& element) {
    RReadControl(tree, element);
    element.Read(tree, treeKeys);
}

// --- Items -----------------------------------------------------------------------------------------------

constexpr RDescribedKey<RListBoxItem> itemKeys[] = {
    {"check",
     [](RListBoxItem& item, const RDescribedValue& value) {
         item.SetCheck(static_cast<RCheckBoxState>(std::clamp(value.To<int32_t>(), 0, 2)));
     }},
    {"hascheckbox", RSet<&RListBoxItem::hasCheckBox>},
    {"enabled", RSet<&RListBoxItem::isEnabled>}};

template <class T>
std::shared_ptr<T> MakeItem(RDescribedElement& element) {
    RContentDataRef content = RContentDataRef::FromText({});
    content.Change().alignment = RAlignment::LeftCenter;
    RReadContent(content.Change(), element);
    auto item = std::make_shared<T>(std::move(content));
    element.Read(*item, itemKeys);
    return item;
}

void ReadListBox(RListBox& list, RDescribedElement& element) {
    ReadList(list, element);
    std::vector<RListBox::Item> items;
    element.ReadParts("item", [&](RDescribedElement& inner) {
        items.push_back(MakeItem<RListBoxItem>(inner));
        items.back()->isSelected = inner.Get("selected", false);
    });
    list.SetItems(std::move(items));
    if (const auto selected = element.Find("selected", INT32_MAX)) list.SetSelected(selected->To<int32_t>());
}

// If several items are to be selected, the last one is.
RTreeControl::Item MakeTreeItem(RDescribedElement& element, const RTreeControlItem*& selected) {
    auto item = MakeItem<RTreeControlItem>(element);
    item->SetOpen(element.Get("open", true));
    if (element.Get("selected", false)) selected = item.get();
    element.ReadParts("item", [&](RDescribedElement& inner) { item->Append(MakeTreeItem(inner, selected)); });
    return item;
}

void ReadTreeControl(RTreeControl& tree, RDescribedElement& element) {
    ReadTree(tree, element);
    RTreeControl::Item root;
    const RTreeControlItem* selected = nullptr;
    element.ReadParts("item", [&](RDescribedElement& item) {
        if (root) return item.Remark("A tree has one item, which holds all others.");
        root = MakeTreeItem(item, selected);
    });
    tree.SetRoot(root ? root : std::make_shared<RTreeControlItem>(RString()));
    if (selected) tree.SetSelectedItem(*selected);
}

// --- Menus -----------------------------------------------------------------------------------------------

constexpr RDescribedKey<RMenu> menuKeys[] = {{"itemchecks", RSet<&RMenu::hasItemChecks>},
                                             {"itemheight", RSet<&RMenu::minimalRowHeight>, 1000},
                                             {"columncount", RSet<&RMenu::minimalColumns>, 1000},
                                             {"minvisiblerows", RSet<&RMenu::minimalRows>, 1000}};

void ReadMenu(RMenu& menu, RDescribedElement& element) {
    element.ReadParts("item", [&](RDescribedElement& item) {
        const RString title = item.GetText("text");
        RContentImage icon;
        if (const auto name = item.Find("icon")) icon = name->To<RStdIcon>();
        const auto id = item.Find("id", INT64_MAX);
        if (item.HasPart("item"))
            ReadMenu(menu.AddSubmenu(title, icon), item);
        else
            menu.AddItem(title, icon);
        menu.GetItems().back()->value = id ? id->To<int64_t>() : 0;
    });
    element.Read(menu, menuKeys);
    // These attributes of lists have no effect, because a menu measures its columns and follows the pointer.
    for (const char* const key :
         {"multiselect", "selectonmove", "itemmovable", "columnwidth", "computecolumncount"})
        element.Find(key);
    if (const auto selected = element.Find("selected", INT32_MAX)) menu.SetCurrent(selected->To<int32_t>());
}

void ReadMenuBar(RMenuBar& bar, RDescribedElement& element) {
    RReadControl(bar, element);
    element.ReadParts("item", [&](RDescribedElement& item) {
        RContentDataRef title = RContentDataRef::FromText({});
        RReadContent(title.Change(), item);
        if (item.HasPart("item"))
            ReadMenu(bar.AddMenu(title), item);
        else
            bar.AddItem(title);
    });
}

// --- Files -----------------------------------------------------------------------------------------------

template <class T>
RControl& MakeFromWholeDisk(RControl& parent, RDescribedElement& element) {
    return parent.Add<T>(element.GetText("id"), RString());
}

void ReadFileList(RFileListBox& files, RDescribedElement& element) {
    ReadList(files, element);
    files.showsIcons = true;
}

}  // namespace

std::span<const RDescribedControl> RGetDescribedLists() {
    static constexpr RDescribedControl lists[] = {
        {"listbox", RMake<RListBox>, RRead<ReadListBox>},
        {"treecontrol", RMake<RTreeControl>, RRead<ReadTreeControl>},
        {"menubar", RMake<RMenuBar>, RRead<ReadMenuBar>},
        {"directorytree", MakeFromWholeDisk<RDirectoryTreeControl>, RRead<ReadTree>, 10},
        {"filelistbox", RMake<RFileListBox>, RRead<ReadFileList>},
        {"fileselector", MakeFromWholeDisk<RFileSelector>, RReadControl, 20}};
    return lists;
}
