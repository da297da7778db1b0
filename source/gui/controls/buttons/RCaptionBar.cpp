#include "gui/controls/buttons/RCaptionBar.h"

#include <algorithm>
#include <iterator>

#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"

namespace {

bool CanMaximize(const RControl& control) {
    const RWindow& window = control.GetWindow();
    return !control.GetParent() && window.hasMaximizeButton && !window.IsCollapsed() &&
           window.isResizable.horizontal && window.isResizable.vertical;
}

void Collapse(RControl& control) {
    control.SetCollapsed(!control.IsCollapsed());
}

// The standard buttons, from right to left.
struct StandardButton {
    const char* name;
    RStdIcon icon;
    bool (*applies)(const RControl& control);
    void (*press)(RControl& control);
};
constexpr StandardButton standardButtons[] = {
    {"Close", RStdIcon::Close,
     [](const RControl& control) { return !control.GetParent() && control.GetWindow().hasCloseButton; },
     [](RControl& control) { control.GetWindow().OnCloseButton(); }},
    {"Maximize", RStdIcon::Maximize, &CanMaximize,
     [](RControl& control) { control.GetWindow().OnMaximizeButton(); }},
    {"Minimize", RStdIcon::Minimize,
     [](const RControl& control) {
         const RWindow& window = control.GetWindow();
         return !control.GetParent() && window.hasMinimizeButton && window.CanMinimize();
     },
     [](RControl& control) { control.GetWindow().Minimize(); }},
    {"Collapse", RStdIcon::Collapse, [](const RControl& control) { return control.isCollapsible; },
     &Collapse},
    {"Help", RStdIcon::Help, [](const RControl& control) { return control.HasHelpButton(); },
     [](RControl& control) { control.ShowHelp(); }}};

}  // namespace

class RCaptionBar::Button final : public RButton {
public:
    Button(RControl& bar, const RString& buttonName, RContentDataRef newContent)
        : RButton(bar, buttonName, std::move(newContent)) {
        SetControlType(RControlType::CaptionButton);
    }

    // In small captions, the help button is drawn faintly until the pointer is over the caption.
    bool IsDimmed() const noexcept {
        const bool isHelp = standard && standard->icon == RStdIcon::Help;
        return isHelp && GetParent()->GetParent()->GetCaptionType() == RCaptionType::Small &&
               !GetParent()->IsHovered() && !IsFocused();
    }
    void Paint(RDrawer& drawer) override {
        if (!IsDimmed()) RButton::Paint(drawer);
    }
    void PaintContent(RDrawer& drawer) override {
        if (!IsDimmed()) return RButton::PaintContent(drawer);
        RContentDataRef dimmed = GetContent();
        dimmed.Change().imageAlpha = 170;
        dimmed->Draw(drawer, GetContentRect());
    }
    // A double click on a button is a second click, not a double click on the caption.
    bool OnEvent(const RSystemEvent& event) override {
        return event.type == RSystemEvent::LeftDoubleClick || RButton::OnEvent(event);
    }

    const StandardButton* standard = nullptr;  // null for custom buttons
};

// Places the buttons from right to left, each as wide as its current content.
class RCaptionBar::Layout final : public RLayout {
public:
    using RLayout::RLayout;

    template <class Function>
    int32_t ForEach(int32_t right, const Function& visit) const {
        const RStyle& style = owner.GetStyle();
        const int32_t end = right;
        for (RControl* const button : GetRow()) {
            if (!button->IsVisible()) continue;
            const int32_t width = GetWidth(*button);
            if (right != end) right -= style.ScaleX(button->layoutSpace);
            right -= width;
            visit(*button, right, width);
            right -= GetDefaultSpace();
        }
        return right;
    }

    RRect Arrange(const RRect& area) override {
        const int32_t left = ForEach(area.right + 1, [&](RControl& button, int32_t x, int32_t width) {
            Place(button, {x, area.top, x + width - 1, area.bottom});
        });
        return {area.left, area.top, left - 1, area.bottom};
    }
    void AddNeeds(RLayoutNeeds&, RLayoutSizes) override {}  // the caption has room for the bar
    RStretch GetStretch() const override { return {}; }

private:
    // Returns the buttons from right to left. The children are in the order of the Tab key: the custom
    // buttons from left to right, and then the standard buttons, beginning with Close.
    std::vector<RControl*> GetRow() const {
        std::vector<RControl*> row = owner.GetChildren();
        const auto standard = row.end() - std::ssize(standardButtons);
        std::reverse(row.begin(), standard);
        std::rotate(row.begin(), standard, row.end());
        return row;
    }
    static int32_t GetWidth(RControl& button) {
        const RStyle& style = button.GetStyle();
        const RSize content = button.GetMinimalContentSize();
        const RSize minimum = button.GetScaledMinimalClientSize();
        return std::max(
            style.GetOuterSize(button, {std::max(content.width, minimum.width), content.height}).width,
            style.GetDefaultSize(button).width);
    }
};

// --- The bar ---------------------------------------------------------------------------------------------

RCaptionBar::RCaptionBar(RControl& control) : RControl(control, "CaptionPanel") {
    SetControlType(RControlType::Empty);
    isOverlay = true;
    isTabStop = false;
    isPassive = true;
    usesParentHelp = true;
    isClickThrough = true;  // so that it drags the window, and isn't disabled with the contents
    onDoubleClick.Connect(this, &RCaptionBar::OnDoubleClick);
    AddLayout<Layout>();
    for (const StandardButton& standard : standardButtons) {
        Button& button =
            Make(RString::FromStaticText(standard.name), RContentDataRef({.image = standard.icon}));
        button.standard = &standard;
        button.onClick.Connect(this,
                               [&standard](RCaptionBar& bar) { standard.press(bar.GetCaptionedControl()); });
        if (standard.icon != RStdIcon::Help) continue;
        button.usesParentHelp = true;
        button.onRightClick.Connect(
            this, [](RCaptionBar& bar) { bar.GetCaptionedControl().ShowHelp(HelpRequest::RightClick); });
    }
}

RCaptionBar::Button& RCaptionBar::Make(const RString& buttonName, RContentDataRef content) {
    auto& button = Add<Button>(buttonName, std::move(content));
    GetLayouts().front()->AddControl(button);
    return button;
}

RButton& RCaptionBar::AddButton(const RString& buttonName, RContentDataRef content) {
    const size_t count = GetChildren().size() - std::size(standardButtons);
    Button& button = Make(buttonName, std::move(content));
    MoveLastChildTo(count);
    button.onRightClick.Connect(&button, [](RButton& self, const ROnClickParams& click) {
        self.Click({click.x, click.y});
    });
    return button;
}

std::vector<RButton*> RCaptionBar::GetButtons() const {
    std::vector<RButton*> buttons;
    for (RControl* const child : GetChildren())
        if (auto& button = static_cast<Button&>(*child); !button.standard) buttons.push_back(&button);
    return buttons;
}

bool RCaptionBar::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::MouseEnter || event.type == RSystemEvent::MouseLeave)
        for (RControl* const button : GetChildren())
            button->Invalidate();
    return RControl::OnEvent(event);
}

void RCaptionBar::OnDoubleClick(const ROnClickParams&) {
    RControl& control = GetCaptionedControl();
    if (control.isCollapsible)
        Collapse(control);
    else if (CanMaximize(control))
        control.GetWindow().OnMaximizeButton();
}

// --- Places ----------------------------------------------------------------------------------------------

void RCaptionBar::ShowStandardButtons() {
    const RWindowUpdateSuspender suspender(GetWindow());  // the caller lays out the buttons
    for (RControl* const child : GetChildren()) {
        auto& button = static_cast<Button&>(*child);
        if (!button.standard) continue;
        button.SetVisible(button.standard->applies(GetCaptionedControl()));
        if (button.standard->icon == RStdIcon::Maximize)
            button.SetSwitched(button.IsVisible() && GetWindow().IsMaximized());
    }
}

void RCaptionBar::SetArea(const RRect& area) {
    if (area.IsEmpty()) return SetVisible(false);
    positionInParent = area.Corner();
    SetSize(area.Size());
    SetVisible(true);
}

int32_t RCaptionBar::MeasureButtons() {
    ShowStandardButtons();
    return -static_cast<const Layout&>(*GetLayouts().front()).ForEach(0, [](RControl&, int32_t, int32_t) {});
}

void RCaptionBar::UpdateGeometry() {
    const RRect before = GetClientRect();
    ShowStandardButtons();
    RControl::UpdateGeometry();
    if (before != GetClientRect()) GetCaptionedControl().Invalidate();  // its title has more or less room now
}

RRect RCaptionBar::GetTextArea() const noexcept {
    return GetClientRect().Moved(positionInParent);
}
