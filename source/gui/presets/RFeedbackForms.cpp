#include "gui/presets/RFeedbackForms.h"

#include "foundation/RThrow.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/dialogs/RProgressWindow.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "presets/RPresetSubmission.h"
#include "streams/net/RWebForm.h"
#include "streams/net/RWebSettings.h"

namespace {

// A window with an explanation, and rows for the user's texts.
class Form final : public RWindow {
public:
    Form(RControl& newOwner, const RString& newName, const RString& title, const RString& info)
        : RWindow(&newOwner, newName, RTranslate(title)) {
        minimalClientSize.width = 420;
        auto& explanation = Add<RStatic>(
            "info", RContentDataRef({.text = RTranslate(info), .image = RStdBitmap::Notice}), true);
        explanation.isPlastic = true;
        explanation.layoutMargin = {0, 6};
        AddLayout<RLayoutTop>().AddControl(explanation);

        RAddOkAndCancel(*this, {.accept = [this] { Send(); }});
        AddLayout<RLayoutOccupyBorder>(0, 4, 0, 4);
        AddLayout<RLayoutGrid>(2);
    }

    REdit& AddText(const RString& rowName, const RString& label, const RString& placeholder = {}) {
        auto& edit = Add<REdit>(rowName);
        edit.savesState = false;
        edit.placeholder = RTranslate(placeholder);
        RPlaceInLayout(edit, label);
        return edit;
    }

    // Reads the rows, and returns the function that sends their contents to the server. That one runs on
    // another thread.
    std::function<std::function<void()>()> prepare;

    // Returns true if the server has received the contents.
    bool Ask() { return ShowModal() == RModalValue::Ok; }

private:
    void Send() {
        const std::function<void()> send = prepare();
        {
            RProgressWindow progress(*this, {.info = GetCaption(), .canCancel = true});
            progress.Run<bool>([send](const RProgressWindow::Reports&) {
                send();
                return true;
            });
        }
        CloseWithOk();
    }
};

// Shows a form, and thanks the user afterwards. The owner may have been deleted while the form was open.
void Ask(RControl& owner, Form& form, const RString& thanks) {
    const RControlPointer alive(&owner);
    if (form.Ask() && alive) RShowInformation(owner, thanks);
}

}  // namespace

void RShowFeedbackForm(RControl& owner, const RString& productName) {
    Form form(owner, "note", "Enter your note",
              "You can use this form to contact Talvore directly. You can present your notes, opinions, "
              "ideas, bugs or just anything you want our people to know. This way we would like to improve "
              "our software as much as possible!");
    const REdit& email = form.AddText("email", "E-mail");
    auto& note = form.Add<RMultiLineEdit>("text");
    note.savesState = false;
    note.minimalClientSize = {300, 300};
    form.SetClientControl(&note);
    note.SetFocus();

    form.prepare = [&, productName] {
        if (note.GetText().IsEmpty()) RThrow("You did not specify any note.");
        return [form = RWebForm{.subject = (productName + " (prog)").UpperCase(),
                                .token = RMakeFormRequestToken(),
                                .text = note.GetText(),
                                .email = email.GetText()},
                address = RWebSettings::host + "/submitnoteprog.php"] { RSubmitWebForm(address, form); };
    };
    Ask(owner, form, "Your note has successfully been posted.");
}

void RShowPresetSubmissionForm(RControl& owner, const RString& productName, const RXMLItem& settings) {
    Form form(owner, "SendPreset", "Submit preset",
              "If you click Ok, current settings will be sent to Talvore. We can then make it public in the "
              "next version or even create a template from it. You can specify info about you, which may be "
              "seen by all users of the preset. Creators of good presets may be also awarded by software for "
              "free.");
    const RString optional = "Not required";
    REdit& name = form.AddText("name", "Name", optional);
    name.SetFocus();
    const REdit& email = form.AddText("email", "E-mail");
    const REdit& website = form.AddText("www", "Website", optional);
    const REdit& notes = form.AddText("note", "Notes", optional);

    form.prepare = [&, productName] {
        return [productName, settings,
                author = RPresetAuthor{name.GetText(), email.GetText(), website.GetText(), notes.GetText()}] {
            RSubmitPreset(productName, settings, author);
        };
    };
    Ask(owner, form, "Your preset has successfully been submitted.");
}
