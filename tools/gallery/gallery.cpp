// All kinds of controls, to look at a change of them.
//     gallery folder [size]    paints each page into the folder: as it opens, and after somebody has used all
//                              of it. A size of 2 is for screens with twice as many pixels.
//     gallery                  opens them, on Windows
#include <cstdio>

#include "Pages.h"
#include "foundation/RException.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"

namespace {

class PageWindow : public RWindow {
public:
    PageWindow(RControl* owner, const Page& page)
        : RWindow(owner, RString::FromStaticText(page.name), RString::FromStaticText(page.name)) {
        page.fill(*this);
        minimalClientSize = {400, 0};
    }
};

// Presses each control, goes up a little and lets it go. Where choices open, it goes away again.
void UseAll(ROffscreenWindowSystem& user, const RControl& parent, const RString& menuPath) {
    for (const RControl* const control : parent.GetChildren()) {
        if (!control->isTabStop) continue;
        const auto* const value = dynamic_cast<const RControlValue*>(control);
        if (value && value->HasChoices())
            user.Later([&] {
                user.SaveScreenSnapshot(menuPath);
                user.Key(RKey::Escape);
            });
        const RSize size = control->GetSize();
        const RPoint place = control->GetScreenPosition() + RPoint{size.height / 2, size.height / 2};
        user.Move(place);
        user.Press();
        user.Move(place - RPoint{0, 5});
        user.Release();
        user.Advance(1000);
    }
}

void Paint(const RString& folder) {
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    auto& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    for (const Page& page : GetPages()) {
        const RString path = folder + RString("/") + RString::FromStaticText(page.name);
        PageWindow window(nullptr, page);
        window.ShowWindow();
        user.SaveSnapshot(window, path + RString(".png"));
        UseAll(user, window, path + RString("-menu.png"));
        user.SaveSnapshot(window, path + RString("-used.png"));
    }
}

void Open() {
    const RWindows windows;
    RWindow menu(nullptr, "gallery", "Gallery");
    menu.minimalClientSize.width = 160;  // for the whole caption
    auto& column = menu.AddLayout<RLayoutGrid>(1);
    std::vector<std::unique_ptr<PageWindow>> opened;
    for (const Page& page : GetPages()) {
        auto& window = *opened.emplace_back(std::make_unique<PageWindow>(&menu, page));
        auto& button = menu.Add<RButton>({}, RContentDataRef::FromText(window.GetCaption()));
        button.onClick.Connect(&window, [](PageWindow& chosen) { chosen.ShowWindow(); });
        column.AddControl(button);
    }
    menu.ShowModal();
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
        if (argumentCount > 1)
            Paint(RString::FromUTF8(arguments[1]));
        else
            Open();
        RStyle::SetDefault(nullptr);
    } catch (const RException& exception) {
        std::fprintf(stderr, "gallery: %s\n", exception.GetMessageText().ConvertToUTF8().c_str());
        return 1;
    }
}
