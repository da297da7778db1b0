#include "PresetTest.h"
#include "foundation/texts/RFormatter.h"
#include "gui/controls/edits/REdit.h"
#include "gui/dialogs/ChoosingFiles.h"
#include "gui/presets/RPresetWindow.h"
#include "module/RConfiguration.h"
#include "platform/RFileLock.h"
#include "streams/net/RWebSettings.h"
#include "streams/net/TestServer.h"

namespace {

class RPresetWindowTests : public ChoosingFiles<PresetTest> {
protected:
    RPresetWindowTests() {
        for (const RString& name : RStringList{"bass", "lead", "pad"})
            instance.Keep(name);
        store.Change([](RXMLItem& presets) {
            RXMLItem& echoes = *presets.AppendSubItem("Directory");
            echoes.SetAttribute("Name", "Echoes");
            RXMLItem& dub = *echoes.AppendSubItem("preset");
            dub.SetAttribute("name", "dub");
            dub.SetAttribute("Tune", "dub");
        });
    }
    void OpenPresets() {
        if (window.GetCaptionButtons().empty()) Open();
        Press("presetbutton");
    }
    // Types a text into the next prompt, and confirms it. Without a text, the suggestion stays.
    void Answer(const RString& text = {}) {
        user.Later([this, text] {
            if (!text.IsEmpty()) user.Type(text);
            user.Key(RKey::Enter);
        });
    }
    const RPresetStore& store = instance.presets.GetStore();
};

TEST_F(RPresetWindowTests, PresetsAreLoadedAddedReplacedAndDeleted) {
    OpenPresets();
    EXPECT_EQ(Read("tree"), "[Default] Echoes");
    EXPECT_EQ(Read("listbox"), "[bass] lead pad");
    Choose("listbox", 1);
    PressButton("listbox", "load");
    EXPECT_EQ(instance.tune, "lead");
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 1);
    Choose("listbox", 2);
    Choose("listbox", 2);
    EXPECT_EQ(instance.tune, "pad") << "by a double click";
    EXPECT_TRUE(GetShown().IsOpen());

    Choose("tree", 1);
    EXPECT_EQ(Read("listbox"), "[dub]");
    instance.tune = "new";
    user.Later([&] {
        EXPECT_EQ(static_cast<REdit*>(Find(*RWindow::GetAll().back(), "Editor"))->GetText(), "Preset 2");
        Answer("slap");
        user.Key(RKey::Delete);
        user.Key(RKey::Enter);  // without a name, the prompt stays open
    });
    PressButton("listbox", "add");
    EXPECT_EQ(Names(*store.Read()), "bass lead pad dub slap");
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 4);
    EXPECT_FALSE(GetShown().IsOpen());

    OpenPresets();
    EXPECT_EQ(Read("tree"), "Default [Echoes]");
    EXPECT_EQ(Read("listbox"), "dub [slap]") << "the present one";
    Answer();
    instance.tune = "better";
    PressButton("listbox", "replace");
    EXPECT_EQ(RDecodePreset(*FindPreset(*store.Read(), "slap")).GetAttribute("Tune"), "better");

    OpenPresets();
    Answer();
    PressButton("listbox", "delete");
    EXPECT_EQ(Read("listbox"), "[dub]");
    Answer();
    PressButton("listbox", "delete");
    EXPECT_EQ(Read("tree"), "Default [Echoes]");
    EXPECT_EQ(Read("listbox"), "");
    EXPECT_FALSE(Find(GetList("listbox"), "load")->IsEnabled());
}

TEST_F(RPresetWindowTests, FoldersAreArrangedExportedAndImported) {
    OpenPresets();
    EXPECT_FALSE(Find(GetList("tree"), "rename")->IsEnabled());
    Choose("tree", 1);
    Answer("Dub");
    PressButton("tree", "add");
    EXPECT_EQ(Read("tree"), "Default Echoes [Dub]");
    Answer("Slap");
    PressButton("tree", "rename");
    EXPECT_EQ(Read("tree"), "Default Echoes [Slap]");

    Choose("tree", 1);
    const RString file = disk / "echoes.rpresets";
    ChooseFile(file);
    PressButton("tree", "export");
    EXPECT_NE(Contents(file).find("<Directory Name=\"Echoes\">"), std::string::npos);
    Choose("tree", 2);
    Decide(RModalValue::Yes);
    PressButton("tree", "delete");
    EXPECT_EQ(question,
              "Are you sure you want to delete selected folder including all presets and subfolders?");
    EXPECT_EQ(Read("tree"), "Default [Echoes]");
    Answer();
    PressButton("listbox", "delete");

    // The file replaces everything in the folder, but only after a question.
    Choose("tree", 0);
    const auto import = [&](RModalValue answer) {
        ChooseFile(file);
        Decide(answer);
        PressButton("tree", "import");
    };
    import(RModalValue::No);
    EXPECT_EQ(question,
              "This function will replace remove all presets in selected directory and replace them with "
              "presets loaded from the file. Are you sure you want to continue?");
    EXPECT_EQ(Read("listbox"), "[bass] lead pad");
    import(RModalValue::Yes);
    EXPECT_EQ(Read("tree"), "[Default] Slap");
    EXPECT_EQ(Read("listbox"), "[dub]");

    for (const char* const damaged : {"<Directory><preset name=x/><prese", ""}) {
        MakeFile(file, damaged);
        ChooseFile(file);
        EXPECT_NE(ReadMessageOf([&] { PressButton("tree", "import"); }), "") << damaged;
        EXPECT_EQ(Names(*store.Read()), "dub");
    }
    MakeFile(file, "<anypresets><preset name=alone Tune=x/></anypresets>");
    import(RModalValue::Yes);
    EXPECT_EQ(Read("listbox"), "[alone]");
}

// The list beside the tree follows, and the top folder can't be deleted.
TEST_F(RPresetWindowTests, ClosingAFolderChoosesIt) {
    OpenPresets();
    RListBox& tree = GetList("tree");
    tree.SetItemHeight(20);
    Choose("tree", 1);
    user.Click(tree.GetScreenPosition() + tree.GetItemRect(0).Corner() + RPoint{7, 5});  // on its open button
    user.Settle();
    EXPECT_EQ(Read("tree"), "[Default]");
    EXPECT_EQ(Read("listbox"), "[bass] lead pad");
    PressButton("tree", "delete");
    PressButton("tree", "rename");
    EXPECT_EQ(Names(*store.Read()), "bass lead pad dub");
}

// Every change applies to the preset or folder that the user has seen, or to none.
TEST_F(RPresetWindowTests, OthersMayChangeTheFileMeanwhile) {
    Tunable other;
    OpenPresets();
    Choose("listbox", 1);
    other.Keep("theirs");
    Answer();
    PressButton("listbox", "delete");
    EXPECT_EQ(Read("listbox"), "bass [pad] theirs");

    store.Change([](RXMLItem& presets) { FindPreset(presets, "pad")->Delete(); });
    Answer();
    EXPECT_EQ(ReadMessageOf([&] { PressButton("listbox", "replace"); }),
              "This preset does not exist any more.");
    EXPECT_EQ(Read("listbox"), "bass theirs");

    Choose("tree", 1);
    store.Change([](RXMLItem& presets) { presets.FindSubItem("Directory")->SetAttribute("Name", "Dubs"); });
    Answer();
    EXPECT_EQ(ReadMessageOf([&] { PressButton("tree", "delete"); }), "This folder does not exist any more.");
    EXPECT_EQ(Names(*store.Read()), "bass theirs dub");
}

// The presets may belong to a part of an editor, which is deleted before the rest.
TEST_F(RPresetWindowTests, ClosesWhenItsPresetsAreDeleted) {
    auto part = std::make_unique<Tunable>();
    RShowPresets(window, part->presets);
    user.Settle();
    const RControlPointer<> shown(&GetShown());
    part.reset();
    EXPECT_FALSE(shown);
}

// Another program holds the file. The host must not hang.
TEST_F(RPresetWindowTests, APresetIsSavedAsSoonAsTheFileIsFree) {
    OpenPresets();
    RDiskTask::UseForTests(0);
    RFileLock others(RFile::ChangeExtension(store.GetPresetFilePath(), "lock").ToWide());
    ASSERT_EQ(others.Lock(0), 0);
    Answer("slap");
    PressButton("listbox", "add");
    const RWindow& shown = GetShown();
    EXPECT_TRUE(shown.IsOpen());
    EXPECT_FALSE(Find(GetList("listbox"), "add")->IsEnabled());
    instance.tune = "later";
    others.Unlock();
    for (int32_t waited = 0; shown.IsOpen() && waited < 20'000; ++waited) {
        user.Settle();
        RSleep(1);
    }
    EXPECT_FALSE(shown.IsOpen());
    EXPECT_EQ(RDecodePreset(*FindPreset(*store.Read(), "slap")).GetAttribute("Tune"), "pad");
}

// The window remembers its state, but selects the current preset, if there is one at its index.
TEST_F(RPresetWindowTests, ItOpensAsItsUserHasLeftIt) {
    store.Change([](RXMLItem& presets) {
        for (const RString& name : RStringList{"loud", "late"})
            presets.GetSubItems()[3]->AppendSubItem("preset")->SetAttribute("name", name);
    });
    const auto goTo = [&](int32_t index) {
        RXMLItem settings;
        settings.SetAttributeInt("CurrentPresetIndex", index);
        instance.presets.StoreCurrentPresetIndex(RStoreContext::Load(settings));
        GetShown().CloseWindow();
        OpenPresets();
    };
    OpenPresets();
    Choose("tree", 1);
    Choose("listbox", 2);
    goTo(-1);
    EXPECT_EQ(Read("tree"), "Default [Echoes]");
    EXPECT_EQ(Read("listbox"), "dub loud [late]");
    goTo(1);
    EXPECT_EQ(Read("tree"), "[Default] Echoes");
    EXPECT_EQ(Read("listbox"), "bass [lead] pad");
}

TEST_F(RPresetWindowTests, ColumnsGrowWithTheStyle) {
    OpenPresets();
    const RListBox& list = GetList("listbox");
    const int32_t before = *list.columnWidth;
    style.GetFont({}).SetSize(26);
    GetShown().ApplyStyle();
    EXPECT_GT(*list.columnWidth, before + 10);
    EXPECT_EQ(Read("listbox"), "[bass] lead pad");
}

TEST_F(RPresetWindowTests, TheHostMayDeleteEverythingWhileAQuestionIsOpen) {
    for (const auto& [list, name] : {std::pair("listbox", "add"),
                                     {"listbox", "replace"},
                                     {"listbox", "delete"},
                                     {"tree", "add"},
                                     {"tree", "export"}}) {
        auto tunable = std::make_unique<Tunable>();
        auto editor = std::make_unique<RWindow>(nullptr, RString("editor"), RString("Editor"));
        editor->ShowWindow();
        RShowPresets(*editor, tunable->presets);
        user.Settle();
        const RControl& shown = *Find(*editor->GetOwnedWindows().back(), RString::FromStaticText(list));
        user.Later([&] {
            editor.reset();
            tunable.reset();
        });
        Click(*Find(shown, RString::FromStaticText(name)));
        EXPECT_FALSE(editor) << name;
    }
    EXPECT_EQ(Names(*store.Read()), "bass lead pad dub");
}

// A change fails because the file has been damaged meanwhile. The window then asks whether to begin anew.
TEST_F(RPresetWindowTests, TheHostMayDeleteItWhileItAsksAboutADamagedFile) {
    auto editor = std::make_unique<RWindow>(nullptr, RString("editor"), RString("Editor"));
    editor->ShowWindow();
    RShowPresets(*editor, instance.presets);
    user.Settle();
    const RControl& list = *Find(*editor->GetOwnedWindows().back(), "listbox");
    user.Later([&] {
        MakeFile(store.GetPresetFilePath(), "<damaged");
        user.Later([&] { editor.reset(); });
        user.Key(RKey::Enter);
    });
    Click(*Find(list, "delete"));
    EXPECT_FALSE(editor);
}

TEST_F(RPresetWindowTests, PresetsOfOthersAreAddedAfterItHasOpened) {
    RConfiguration::SetOnlinePresetExchange(true);
    RMemoryStream published;
    Parse("<r><preset name='theirs' ExchangeIndex='1'/></r>").SaveToCompressedStream(published);
    const std::string ok = "HTTP/1.0 200 OK\r\n\r\n";
    const TestServer server({{ok + published.ReadAllAsHex(true).ConvertToUTF8() + "\n"}, {ok + "ok\r\n"}});
    RWebSettings::host = RFormat("127.0.0.1:{0}", server.GetPort());
    RPresetManager colors("Colors", {.load = [](RXMLItem&) {}, .save = [](RXMLItem&) {}});
    RShowPresets(window, colors);
    user.Settle();
    OpenPresets();
    RWebSettings::host.Clear();
    EXPECT_EQ(Read("listbox"), "[bass] lead pad theirs");
    EXPECT_FALSE(colors.GetStore().Read()->FindAttribute("LastOnlineExchange"))
        << "only the plug-in's own are exchanged";
}

TEST_F(RPresetWindowTests, ADamagedFileIsSetAsideOnlyAfterAQuestion) {
    const std::string damaged = "<Testpresets><preset name=\"a\"";
    MakeFile(store.GetPresetFilePath(), damaged);
    Decide(RModalValue::No);
    OpenPresets();
    EXPECT_TRUE(question.ends_with("Then it is kept as \"Testpresets.damaged.xml\".")) << question;
    EXPECT_EQ(Contents(store.GetPresetFilePath()), damaged);
    EXPECT_EQ(Read("listbox"), "");

    Decide(RModalValue::Yes);
    OpenPresets();
    EXPECT_EQ(Contents(RFile::ChangeExtension(store.GetPresetFilePath(), "damaged.xml")), damaged);
    instance.Keep("new");
    OpenPresets();
    EXPECT_EQ(Read("listbox"), "[new]");
}

TEST_F(RPresetWindowTests, TheUserReadsOnceWhyTheFileCannotBeChanged) {
    OpenPresets();
    RFile::DeleteFile(store.GetPresetFilePath());
    RFile::CreateDirectory(store.GetPresetFilePath());  // exists, but gives nothing to read
    Answer();
    EXPECT_NE(ReadMessageOf([&] { PressButton("listbox", "delete"); }), "");
    EXPECT_EQ(Read("listbox"), "[bass] lead pad");
}

// Another instance may have added presets to the folder, which the user has not seen.
TEST_F(RPresetWindowTests, AFolderThatHasChangedIsNotDeleted) {
    OpenPresets();
    Choose("tree", 1);
    store.Change([](RXMLItem& presets) {
        presets.FindSubItem("Directory")->AppendSubItem("preset")->SetAttribute("name", "theirs");
    });
    const std::string before = Names(*store.Read());
    Answer();
    EXPECT_NE(ReadMessageOf([&] { PressButton("tree", "delete"); }), "");
    EXPECT_EQ(Names(*store.Read()), before);
    user.Settle();
    EXPECT_NE(Read("listbox").find("theirs"), std::string::npos) << "so that the user sees them now";
}

}  // namespace
