// Shows all kinds of controls, to check changes by eye.
//     gallery folder [size]    saves pictures of each page in the folder: as it opens, after all its controls
//                              were used, and with the last question that it asked. A size of 2 is for
//                              screens with twice as many pixels.
//     gallery                  opens the pages (on Windows)
// Also shows a window that a designer has written, and lists the faults in its description:
//     gallery window.xml [size]    opens it (on Windows), or else saves its picture as window.png
#include <cstdio>

#include "Pages.h"
#include "foundation/RException.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/descriptions/RWindowDescription.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "platform/RDisk.h"
#include "streams/RFile.h"
#include "streams/xml/RXMLItem.h"

namespace {

// Presses the mouse on each control, moves it up a little and releases it.
void UseAll(ROffscreenWindowSystem& user, const RControl& parent) {
    for (const RControl* const control : parent.GetChildren()) {
        if (!control->isTabStop) continue;
        const RSize size = control->GetSize();
        const RPoint position = control->GetScreenPosition() + RPoint{size.height / 2, size.height / 2};
        user.Move(position);
        user.Press();
        user.Move(position - RPoint{0, 5});
        user.Release();
        user.Advance(1000);
    }
}

void Paint(const RString& folder) {
    RDisk::UseForTests(folder.ToWide());  // so that the user's own window states and settings are not used
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    auto& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    RWindow owner(nullptr, "gallery", "Gallery");
    RString path;  // of the picture, without the extension
    DismissQuestions(user, [&] { user.SaveScreenSnapshot(path + RString("-asked.png")); });
    for (const Page& page : GetPages()) {
        path = folder + RString("/") + RString::FromStaticText(page.name);
        const std::unique_ptr<RWindow> window = page.Make(owner);
        window->ShowWindow();
        user.SaveSnapshot(*window, path + RString(".png"));
        UseAll(user, *window);
        user.SaveSnapshot(*window, path + RString("-used.png"));
    }
}

void Open() {
    const RWindows windows;
    RWindow menu(nullptr, "gallery", "Gallery");
    menu.minimalClientSize.width = 160;  // for the whole caption
    auto& column = menu.AddLayout<RLayoutGrid>(1);
    std::vector<std::unique_ptr<RWindow>> opened;
    for (const Page& page : GetPages()) {
        auto& window = *opened.emplace_back(page.Make(menu));
        auto& button = menu.Add<RButton>({}, RContentDataRef::FromText(RString::FromStaticText(page.name)));
        button.onClick.Connect(&window, [](RWindow& chosen) { chosen.ShowWindow(); });
        column.AddControl(button);
    }
    menu.ShowModal();
}

void PrintRemarks(const RDescriptionRemarks& remarks) {
    for (const RDescriptionRemark& remark : remarks)
        std::fprintf(stderr, "%s: %s\n", remark.path.ConvertToUTF8().c_str(),
                     remark.text.ConvertToUTF8().c_str());
}

void ShowDescribed(const RString& path) {
    const RWindows windows;
    std::unique_ptr<RWindow> window;
    RDescriptionRemarks remarks;
    try {
        RXMLItem description;
        RReadDescription(path, description, remarks);
        window = RMakeDescribedWindow(nullptr, description, remarks);
    } catch (const RException&) {
        PrintRemarks(remarks);
        throw;
    }
    PrintRemarks(remarks);
    auto* const user = dynamic_cast<ROffscreenWindowSystem*>(&RWindows::GetSystem());
    if (!user) {
        window->ShowModal();
        return;
    }
    window->ShowWindow();
    user->SaveSnapshot(*window, RFile::ChangeExtension(path, "png"));
}

}  // namespace

int main(int argumentCount, char** arguments) {
    try {
        RTexturedStyle style;
        style.LoadBuiltInResources();
        if (argumentCount > 2)
            for (const char* const factor : {"ResizeX", "ResizeY"})
                style.GetDefinition().SetAttribute(RString::FromStaticText(factor),
                                                   RString::FromUTF8(arguments[2]));
        style.LoadDefinition();
        RStyle::SetDefault(&style);
        const RString shown = argumentCount > 1 ? RString::FromUTF8(arguments[1]) : RString();
        if (shown.IsEmpty())
            Open();
        else if (RFile::GetExtension(shown).EqualsNoCase("xml"))
            ShowDescribed(shown);
        else
            Paint(shown);
        RStyle::SetDefault(nullptr);
    } catch (const RException& exception) {
        std::fprintf(stderr, "gallery: %s\n", exception.GetMessageText().ConvertToUTF8().c_str());
        return 1;
    }
}
