#include <random>

#include "GalleryTest.h"
#include "gui/controls/RPanel.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "streams/xml/RXMLItem.h"

namespace {

// A user and a program do random things at random times, also within handlers and while dialogs are open.
class HostileUserTests : public GalleryTest {
protected:
    int Pick(int count) { return static_cast<int>(random() % static_cast<uint32_t>(count)); }
    bool Rarely(int odds) { return Pick(odds) == 0; }

    RWindow* PickWindow() {
        std::erase_if(all, [](const auto& window) { return !window; });
        return all.empty() ? nullptr : all[static_cast<size_t>(Pick(static_cast<int>(all.size())))].Get();
    }
    RControl* PickControl() {
        RControl* control = PickWindow();
        while (control && !control->GetChildren().empty() && !Rarely(4))
            control = control->GetChildren()[static_cast<size_t>(
                Pick(static_cast<int>(control->GetChildren().size())))];
        return control;
    }

    void Fill(RControl& parent, int levels) {
        RLayout* layout = nullptr;
        switch (Pick(4)) {
            case 0:
                layout = &parent.AddLayout<RLayoutGrid>(1 + Pick(3));
                break;
            case 1:
                layout = &parent.AddLayout<RLayoutSide>(static_cast<RLayoutSide::Side>(Pick(4)));
                break;
            case 2:
                layout = &parent.AddLayout<RLayoutSwitch>();
                break;
            default:
                layout = &parent.AddLayout<RLayoutVertical>();
        }
        for (int count = Pick(4); count >= 0; --count) {
            auto& child = parent.Add<TestControl>();
            if (!Rarely(5)) layout->AddControl(child);
            child.contentSize = {Pick(40), Pick(20)};
            child.isClickThrough = Rarely(4);
            child.highlightsHover = Rarely(2);
            child.onEvent = [this, self = RControlPointer<TestControl>(&child)](const RSystemEvent& event) {
                if (Rarely(60)) Act();
                return self && !Rarely(3) && self->RControl::OnEvent(event);
            };
            if (levels > 0) Fill(child, levels - 1);
            if (Rarely(12)) layout->AddControl(AddPage(parent));
        }
    }
    const Page& PickPage() { return pages[static_cast<size_t>(Pick(static_cast<int>(pages.size())))]; }
    RControl& AddPage(RControl& parent) {
        auto& panel = parent.Add<RPanel>();
        if (const auto fill = PickPage().fill) fill(panel);
        return panel;
    }
    void Open() {
        if (all.size() > 6) return;
        RWindow* const below = PickWindow();
        RWindow* const window = below && Rarely(3)
                                    ? PickPage().Make(*below).release()
                                    : new RWindow(Rarely(3) ? nullptr : below, "window", "Window");
        all.emplace_back(window);
        if (window->GetChildren().empty()) Fill(*window, 2);
        window->closesWhenDeactivated = Rarely(4);
        window->movesByCaptionOnly = Rarely(2);
        window->onClose.Connect(window, [this](RWindow& closed) {
            if (Rarely(4)) delete &closed;
        });
        if (Rarely(3) && openDialogs < 3) {
            ++openDialogs;
            const RControlPointer<RWindow> living(window);
            user.Later([living] {
                if (living) living->CloseWithOk();
            });
            window->ShowModal();
            --openDialogs;
            if (living && Rarely(2)) delete window;
        } else if (Rarely(2)) {
            window->ShowModeless();
        } else {
            window->ShowWindow();
        }
    }

    // Does something as a program may do.
    void Act() {
        if (++acts % 64 == 0) return Open();
        RWindow* const window = PickWindow();
        RControl* const control = PickControl();
        if (!control) return Open();
        switch (Pick(25)) {
            case 0:
                // Deletes only the children of test controls, because other controls need theirs.
                return dynamic_cast<TestControl*>(control->GetParent())
                           ? control->GetParent()->DeleteChildren(static_cast<size_t>(Pick(3)))
                           : void();
            case 1:
                return Rarely(4) ? void(delete window) : window->CloseWindow();
            case 2:
                return window->HideWindow();
            case 3:
                return window->DismissWindow();
            case 4:
                return window->ShowWindow();
            case 5:
                return RWindows::GetSystem().SetWindowSize(*window, {Pick(400) - 10, Pick(300) - 10});
            case 6:
                return control->SetSize({Pick(200), Pick(100)});
            case 7:
                return control->SetVisible(!control->IsVisible());
            case 8:
                return control->SetEnabled(!control->IsEnabled());
            case 9:
                return control->SetContentsEnabled(Rarely(2));
            case 10:
                return control->SetCollapsed(!control->IsCollapsed());
            case 11:
                return control->SetCaption("Title", static_cast<RCaptionType>(Pick(3)));
            case 12:
                return control->CaptureMouse();
            case 13:
                return control->ReleaseMouse();
            case 14:
                return control->FocusNext();
            case 15:
                return void(control->SetFocus());
            case 16:
                return control->UpdateMinimalSize();
            case 17:
                return control->Update();
            case 18:
                return control->SetLinkedControl(PickControl());
            case 19:
                return window->SetOwner(Rarely(2) ? nullptr : PickWindow());
            case 20:
                return Rarely(2) ? window->Maximize() : window->Restore();
            case 21:
                return control->StartTimer(Pick(30));
            case 22:
                return control->InvalidateAndUpdate();
            case 23: {
                RXMLItem state("state");
                window->SaveState(state);
                return PickWindow()->LoadState(state);
            }
            default:
                return window->SetStyle(Rarely(2) ? nullptr : &style);
        }
    }

    // Does something as a user may do.
    void Use() {
        RControl* const control = PickControl();
        if (control && Rarely(2)) user.Move(On(*control));
        const auto button = static_cast<uint8_t>(1 << Pick(3));
        switch (Pick(9)) {
            case 0:
            case 1:
                return user.Press(button);
            case 2:
            case 3:
                return user.Release(button);
            case 4:
                return user.Wheel(Pick(3) - 1);
            case 5:
                return user.Key(std::array{RKey::Tab, RKey::Enter, RKey::Escape, RKey::Down, RKey::F1,
                                           RKey::Backspace, RKey::End}[static_cast<size_t>(Pick(7))]);
            case 6:
                return user.Advance(Pick(300));
            case 7:
                return user.Move({Pick(1920), Pick(1080)});
            default:
                return user.Settle();
        }
    }

    std::mt19937 random;
    const std::vector<Page> pages = GetPages();
    std::vector<RControlPointer<RWindow>> all;
    int acts = 0;
    int openDialogs = 0;
};

}  // namespace

TEST_F(HostileUserTests, NothingBreaks) {
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        random.seed(seed);
        Open();
        for (int step = 0; step < 400; ++step) {
            if (Rarely(5)) Act();
            Use();
        }
        while (RWindow* const window = PickWindow())
            delete window;
    }
}
