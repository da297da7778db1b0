// Tests several instances that change the same presets while their windows are open.
#include <set>

#include "PresetTest.h"
#include "foundation/RRandom.h"
#include "foundation/texts/RFormatter.h"
#include "gui/controls/RControlContent.h"
#include "streams/xml/RXMLItemIterator.h"

namespace {

std::vector<RXMLItem*> CollectFolders(RXMLItem& root) {
    std::vector<RXMLItem*> folders{&root};
    RXMLItemTreeIterator items(root);
    while (RXMLItem* const item = items.Next())
        if (item->GetName().EqualsNoCase("Directory")) folders.push_back(item);
    return folders;
}

template <class Item>
Item& Draw(const std::vector<Item*>& items) {
    return *items[static_cast<size_t>(RRandom::GetIndex(static_cast<int32_t>(items.size())))];
}

class PresetsOfManyTests : public PresetTest {
protected:
    PresetsOfManyTests() {
        for (int32_t number = 0; number < 4; ++number)
            ChangeAsAnother();
        Open();
        Press("presetbutton");
    }

    // Changes the presets like another instance. Each new preset and folder has a unique number.
    void ChangeAsAnother() {
        store.Change([this](RXMLItem& presets) {
            RXMLItem& folder = Draw(CollectFolders(presets));
            const RString name = RFormat("{0}.", ++lastNumber);
            switch (RRandom::GetIndex(folder.GetParent() ? 4 : 2)) {
                case 0:
                    kept.insert(name.ConvertToUTF8());
                    return folder.AppendSubItem("preset")->SetAttribute("name", name);
                case 1:
                    return folder.AppendSubItem("Directory")->SetAttribute("Name", name);
                case 2:
                    return folder.SetAttribute("Name", folder.GetAttribute("Name") + "x");
                default:
                    presets.CopyFrom(folder);  // moves the contents one level up
                    return folder.DeleteSubItems();
            }
        });
    }

    // Agrees to every question. When the user confirms a deletion, the presets that are there at that moment
    // may go.
    void Answer() {
        if (std::exchange(isAnswering, true)) return;
        user.Later([this] {
            isAnswering = false;
            RWindow& asking = *RWindow::GetAll().back();
            const RControl* const text = Find(asking, "Info");
            if (!text) return;
            const RString asked = *static_cast<const RControlContent*>(text)->GetContent()->text;
            if (asked.FindNoCase("delete selected folder") >= 0) Give("tree");
            if (asked.FindNoCase("delete selected preset") >= 0) Give("listbox");
            Answer();
            if (RRandom::GetIndex(3) == 0) ChangeAsAnother();
            user.Key(RKey::Enter);
        });
    }
    void Give(const RString& list) {
        const RString name = GetList(list).GetItems()[size_t(GetList(list).GetSelected())]->GetText();
        RXMLItem presets = *store.Read();
        ++deletions;
        kept.erase(name.ConvertToUTF8());
        for (const RXMLItem* const folder : CollectFolders(presets))
            if (folder->GetParent() && folder->GetAttribute("Name") == name)
                for (const RXMLItem* const preset : RCollectPresets(*folder))
                    kept.erase(preset->GetAttribute("name").ConvertToUTF8());
    }

    const RPresetStore& store = instance.presets.GetStore();
    int32_t lastNumber = 0;
    std::set<std::string> kept;
    int32_t deletions = 0;
    bool isAnswering = false;
};

TEST_F(PresetsOfManyTests, OnlyPresetsThatTheUserDeletesAreLost) {
    const char* const buttons[][2] = {{"listbox", "add"},  {"listbox", "delete"}, {"listbox", "replace"},
                                      {"listbox", "load"}, {"tree", "add"},       {"tree", "rename"},
                                      {"tree", "delete"}};
    size_t found = 0;
    for (int32_t step = 0; step < 100; ++step) {
        if (window.GetOwnedWindows().empty() || !GetShown().IsOpen()) Press("presetbutton");
        if (RRandom::FlipCoin()) ChangeAsAnother();
        for (const char* const name : {"tree", "listbox"}) {
            RListBox& list = GetList(RString::FromStaticText(name));
            if (list.GetCount() > 0) list.SetSelected(RRandom::GetIndex(list.GetCount()));
            list.onSelectionChange.Post({&list});
            user.Settle();
        }
        Answer();
        const auto& [list, button] = buttons[RRandom::GetIndex(7)];
        RControl& pressed = *Find(GetList(RString::FromStaticText(list)), RString::FromStaticText(button));
        if (pressed.IsEnabled()) pressed.Click({});
        user.Settle();
        const auto file = store.Read();
        for (const std::string& name : kept)
            ASSERT_TRUE(FindPreset(*file, RString::FromUTF8(name)))
                << name << " after step " << step << ": " << list << " " << button;
        found += kept.size();
    }
    EXPECT_GT(found, 100);
    EXPECT_GT(deletions, 0);
}

}  // namespace
