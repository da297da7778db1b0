#include "gui/dialogs/RHelpWindow.h"

#include <cmath>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/dialogs/RDialogWindow.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/scrolling/RScrollBar.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/dialogs/RControlHelp.h"
#include "gui/dialogs/RDocumentation.h"
#include "gui/forms/RMessages.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"

// --- The window ------------------------------------------------------------------------------------------

namespace {

// The formatting of the tags in help texts.
constexpr const char* tagSets =
    "<tagset name=\"name\"><b></tagset>"
    "<tagset name=\"shortcut\"><p><cgreen></tagset>"
    "<tagset name=\"shortcutnop\"><cgreen></tagset>"
    "<tagset name=\"control\"><cgreen></tagset>"
    "<tagset name=\"value\"><cgreen></tagset>"
    "<tagset name=\"reference\"><i></tagset>"
    "<tagset name=\"symbol\"><cgreen></tagset>"
    "<tagset name=\"example\"><i></tagset>"
    "<tagset name=\"range\"><cgreen></tagset>";

// Shows a text, with a scroll bar if it is too long.
class Viewer final : public RControl {
public:
    Viewer(RControl& newParent, const RString& newName, RContentDataRef newContent)
        : RControl(newParent, newName), content(std::move(newContent)) {
        SetControlType(RControlType::NoBackground);
        isTabStop = false;
        AddLayout<RLayoutRight>().AddControl(bar);
        AddLayout<RLayoutOccupyBorder>(10, 10, 10, 10);
        bar.onChange.Connect(this, &RControl::Invalidate);
        GetWindow().AddWindowEventHandler(*this);
    }

    RStretch GetStretch() const override { return {true, true}; }

    // The text area has the proportions of the screen, and at most half its width and height.
    RSize GetPreferredContentSize() override {
        const RRect screen = GetWindow().GetWorkArea();
        const RSize maximum{std::min(screen.Width() / 2, GetLongestLine()), screen.Height() / 2};
        RDrawerUsingStyle drawer(*this);
        RSize size = content->ComputeSize(drawer);
        if (size.width > maximum.width) size = {maximum.width, GetTextHeight(maximum.width)};
        const double area = static_cast<double>(size.width) * size.height;
        const auto width =
            static_cast<int32_t>(std::sqrt(area * maximum.width / std::max(maximum.height, 1)));
        size.width = std::clamp(width, maximum.width / 4, maximum.width);
        const int32_t extraHeight = GetStyle().ScaleY(4);  // the buttons take up some of the height
        return {size.width, std::min(GetTextHeight(size.width) + extraHeight, maximum.height)};
    }

    void UpdateGeometry() override {
        RControl::UpdateGeometry();
        const RSize view = GetView().Size();
        constexpr int32_t stepPixels = 16;
        bar.SetRange({.maximum = GetTextHeight(view.width) - 1,
                      .page = view.height,
                      .step = GetStyle().ScaleY(stepPixels),
                      .position = bar.GetPosition()});
    }

    void PaintContent(RDrawer& drawer) override {
        const RRect view = GetView();
        const RDrawerClipSaver saver(drawer, view);
        content->Draw(drawer, {view.left, view.top - bar.GetPosition(), view.right,
                               view.top - bar.GetPosition() + bar.GetRange().maximum});
    }

    bool OnEvent(const RSystemEvent& event) override {
        return event.type == RSystemEvent::MouseWheel ? bar.OnEvent(event) : RControl::OnEvent(event);
    }
    // The buttons have the keyboard focus, but don't use the keys that scroll.
    bool HandleWindowEvent(const RSystemEvent& event) override {
        return event.IsKeyboard() && bar.OnEvent(event);
    }

private:
    // About 90 letters, so that the eye finds the next line.
    int32_t GetLongestLine() const { return GetStyle().ScaleX(600); }
    RRect GetView() const {
        RRect view = GetClientRect();
        view.right = std::min(view.right, view.left + GetLongestLine() - 1);
        return view;
    }
    int32_t GetTextHeight(int32_t width) const {
        RDrawerUsingStyle drawer(*this);
        return content->ComputeSizeForWidth(drawer, width).height;
    }

    const RContentDataRef content;
    RScrollBar bar{*this, "vscrollbar", RAxis::Vertical};
};

}  // namespace

RHelpWindow::RHelpWindow(RControl& newOwner, const RString& markup, bool hasPage)
    : RWindow(&newOwner, "help", RTranslate("Information")) {
    minimalClientSize.width = 400;
    usesParentHelp = true;  // its text is about another control
    auto& buttons = AddLayout<RLayoutBottom>();
    if (hasPage) {
        auto& browser =
            Add<RButton>("Generate", RContentDataRef::FromText(RTranslate("View in web browser")));
        browser.modalValue = RModalValue::Yes;
        browser.SetHelp(RTranslate(
            "<name>View in web browser button</name> generates the documentation as HTML and opens it in "
            "your web browser. This has a few advantages. First you can control the layout, font sizes etc., "
            "the same way you are used to in your browser. Second, you can browse it offline, thus without "
            "having the software open, on your mobile for instance."));
        buttons.AddControl(browser);
    }
    auto& ok = Add<RButton>("okbutton", RStdButton::Ok);
    buttons.AddControl(ok);
    SetClientControl(&Add<Viewer>("viewer", RSTML::MakeContent(RString::FromStaticText(tagSets) + markup)));
    ok.SetAsDefault();
    ok.SetFocus();
}

// --- Contents --------------------------------------------------------------------------------------------

namespace {

RString MakeHeading(const RString& text) {
    return RString("<center invert=1 singleline=1><l2>") + RTranslate(text) + RString("</l2></center>");
}

RString MakeMeaning(const RControlHelp& help, const std::vector<RString>& parts) {
    const RString space = "<justify><s/></justify>";
    RString text;
    if (!help.info.IsEmpty()) text += space + help.info;
    for (const RString& part : parts)
        text += space + part;
    if (!parts.empty())
        text +=
            RString("<p/><p><i><cgreen>") +
            RTranslate(
                "Move mouse cursor on a control and press F1 to get detailed info about it. If the F1 key is "
                "captured by another application, try using Ctrl+F1, Shift+F1 or another combination.") +
            RString("</cgreen></i></p>");
    return text;
}

RString MakeUsage(const RControlHelp& help) {
    if (help.description.IsEmpty() && help.actions.empty()) return {};
    RString text =
        MakeHeading("General control usage") + RString("<tr><td><justify></justify>") + help.description;
    for (const RString& action : help.actions)
        text += RString("<li>") + action + RString("</li>");
    return text + RString("</td></tr>");
}

// Returns an empty text if there is nothing to tell.
RString MakeText(const RControlHelp& help, const std::vector<RString>& parts) {
    const RString meaning = MakeMeaning(help, parts), usage = MakeUsage(help);
    if (usage.IsEmpty() || meaning.IsEmpty()) return meaning + usage;
    return MakeHeading("Control meaning") + meaning + RString("<p/>") + usage;
}

// For developers: with Ctrl, Alt and Shift, the "?" button asks for a documentation file or saves a
// screenshot. Returns true if there is nothing more to do.
bool HandleDeveloperKeys(RControl& control, RControl::HelpRequest request) {
    constexpr uint8_t keys = RSystemEvent::Control | RSystemEvent::Alt | RSystemEvent::Shift;
    const bool isRightClick = request == RControl::HelpRequest::RightClick;
    if (request == RControl::HelpRequest::Key || (RControl::GetKeyState() & keys) != keys)
        return isRightClick;
    RTry(control,
         [&] { isRightClick ? RSaveScreenshot(control.GetWindow()) : RAskForDocumentation(control); });
    return true;
}

}  // namespace

void RShowHelp(RControl& control, RControl::HelpRequest request) {
    if (HandleDeveloperKeys(control, request)) return;
    RControl* const labeledControl = control.GetHelp().IsEmpty() ? control.GetLabeledControl() : nullptr;
    RControl* describedControl = labeledControl ? labeledControl : &control;
    RControlHelp help;
    help.Add(*describedControl);
    while (describedControl->usesParentHelp && describedControl->GetParent()) {
        describedControl = describedControl->GetParent();
        help.Add(*describedControl);
    }
    RString text = MakeText(help, RCollectHelpOfParts(*describedControl));
    const bool hasHelp = !text.IsEmpty();
    if (!hasHelp && request == RControl::HelpRequest::Key) return;
    if (!hasHelp) text = RTranslate("Sorry, no help is defined for this control.");

    const RControlPointer alive(describedControl);
    const RBusyCursorPause pause;
    if (RHelpWindow(*describedControl, text, hasHelp).ShowModal() == RModalValue::Yes && alive)
        RTry(*describedControl, [&] { RShowDocumentation(*describedControl); });
}
