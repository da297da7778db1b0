#pragma once

#include "gui/controls/trees/RTreeControl.h"
#include "gui/dialogs/RDiskTask.h"
#include "gui/forms/FormTest.h"
#include "gui/presets/RPresetButtons.h"
#include "presets/TestPresets.h"

// A window with a preset options. The user works with its presets.
class PresetTest : public FormTest {
protected:
    PresetTest() { RDiskTask::UseForTests(60'000); }
    ~PresetTest() override { RDiskTask::UseForTests({}); }

    void Open(const RPresetButtonOptions& options = {}) {
        RAddPresetButtons(window, instance.presets, options);
        window.minimalClientSize = {600, 50};
        window.ShowWindow();
    }
    void Press(const RString& captionButton) { Press(window, captionButton); }
    void Press(const RControl& captioned, const RString& captionButton) {
        GetCaptionButton(captioned, captionButton).Click({});
        user.Settle();
    }
    // Returns the window of the presets.
    RWindow& GetShown() {
        EXPECT_FALSE(window.GetOwnedWindows().empty());
        return *window.GetOwnedWindows().back();
    }
    RListBox& GetList(const RString& name) { return static_cast<RListBox&>(*Find(GetShown(), name)); }
    // Returns the texts of a list or tree. The selected one is in brackets.
    std::string Read(const RString& name) {
        std::string rows;
        const RListBox& list = GetList(name);
        for (int32_t row = 0; row < list.GetCount(); ++row) {
            const std::string text = list.GetItems()[static_cast<size_t>(row)]->GetText().ConvertToUTF8();
            rows += (row ? " " : "") + (row == list.GetSelected() ? "[" + text + "]" : text);
        }
        return rows;
    }
    void Choose(const RString& list, int32_t row) {
        RListBox& rows = GetList(list);
        user.Click(rows.GetScreenPosition() + rows.GetItemRect(row).Center());
    }
    void PressButton(const RString& list, const RString& name) { Click(*Find(GetList(list), name)); }
    // Reads the next question, and answers it.
    void Decide(RModalValue answer) {
        user.Later([this, answer] {
            RWindow& asking = *RWindow::GetAll().back();
            question =
                static_cast<RControlContent*>(Find(asking, "Info"))->GetContent()->text->ConvertToUTF8();
            asking.CloseWithResult(answer);
        });
    }

    Tunable instance;
    std::string question;
};
