#pragma once

#include "adapter/PlayedPlugin.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/controls/stml/RSTMLParagraph.h"
#include "gui/controls/stml/RSTMLTable.h"
#include "gui/forms/FormTest.h"
#include "gui/styles/RTexturedStyle.h"

// Shows a part of the editor in the product's real style, plays its user, and records what the host is told.
class EditorTest : public FormTest {
protected:
    struct Host final : RAudioPluginAdapter {
        void SendAutomation(int32_t index, double) override { changed.push_back(index); }
        void SendBypassAutomation(bool isOn) override { isBypassed = isOn; }
        void BeginEdit() override {
            ++begunEdits;
            isHeld = true;
        }
        void EndEdit() override { isHeld = false; }
        void ReportEdit() override {
            ++saveRequests;
            if (onReport) onReport();
        }
        void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>&) override {}
        void ReportLatency() override { ++latencyReports; }
        bool ChangeEditorSize(int32_t, int32_t) override { return true; }

        std::vector<int32_t> changed;
        int32_t begunEdits = 0;
        bool isHeld = false;
        int32_t saveRequests = 0;
        std::function<void()> onReport;
        bool isBypassed = false;
        int32_t latencyReports = 0;
    };

    EditorTest() {
        RStyle::SetDefault(realStyle.get());
        plugin.SetHostAdapter(&host, "Test");
        part.Make(nullptr, RString("part"), RString("Part"));
    }
    ~EditorTest() override {
        part.Close();
        RStyle::SetDefault(&style);
    }

    RControl& Get(const RString& name) const { return Get(*part, name); }
    static RControl& Get(const RControl& parent, const RString& name) {
        if (RControl* const found = Find(parent, name)) return *found;
        throw std::runtime_error("There is no " + name.ConvertToUTF8());
    }
    static RString GetText(const RControl& control) {
        return *dynamic_cast<const RControlContent&>(control).GetContent()->text;
    }
    // Returns the open window of that name, or null if there is none.
    static RWindow* FindWindow(const RString& name) {
        for (RWindow* const each : RWindow::GetAll())
            if (each->GetName() == name && each->IsOpen()) return each;
        return nullptr;
    }

    void ClickOnce(const RControl& control, uint8_t button = RSystemEvent::LeftButton) {
        user.Advance(1000);  // waits, so that this is no double click
        user.Click(On(control), button);
    }
    void ClickCaption(RControl& captioned, const RString& name) {
        ClickOnce(GetCaptionButton(captioned, name));
    }
    void ChooseFromMenu(const RString& title) {
        auto& menu = dynamic_cast<RMenu&>(*RWindow::GetAll().back());
        const auto& rows = menu.GetItems();
        const auto row = std::find_if(rows.begin(), rows.end(), [&](const auto& each) {
            return Shows(dynamic_cast<const RSTML&>(*each->content->object).GetRoot(), title);
        });
        if (row == rows.end()) throw std::runtime_error("The menu has no " + title.ConvertToUTF8());
        menu.SetCurrent(static_cast<int32_t>(row - rows.begin()));
        user.Key(RKey::Enter);
    }
    static bool Shows(const RSTMLContainer& container, const RString& title) {
        for (const auto& item : container.GetItems()) {
            if (const auto* const paragraph = dynamic_cast<const RSTMLParagraph*>(item.get()))
                for (const RSTMLRun& run : paragraph->runs)
                    if (run.text.EqualsNoCase(title)) return true;
            if (const auto* const row = dynamic_cast<const RSTMLTableRow*>(item.get()))
                for (const auto& cell : row->cells)
                    if (Shows(*cell, title)) return true;
        }
        return false;
    }

    const std::unique_ptr<RTexturedStyle> realStyle = RTexturedStyle::OpenForUser();
    Host host;
    PlayedPlugin played;
    RTalvoreAudioEffectPlugin& plugin = *played;
    RModulation& modulation = plugin.GetModulation();
    RWindowPointer<> part;  // the part of the editor that is tested
};
