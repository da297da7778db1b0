#include "gui/styles/RCaptionBar.h"

#include "gui/controls/RControlContent.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"

namespace {

constexpr int32_t barTag = 0x43434445;  // in the tags of the captioned control

}  // namespace

// One of the standard buttons, or what an RCaptionButton describes.
class RCaptionBar::Button final : public RControlContent {
public:
    Button(RControl& bar, const RString& buttonName, RStdIcon icon, std::function<void()> whatItDoes)
        : Button(bar, buttonName, RContentDataRef({.image = icon})) {
        use = std::move(whatItDoes);
    }
    Button(RControl& bar, const RString& buttonName, const RCaptionButton& itsDescription)
        : Button(bar, buttonName, RContentDataRef()) {
        description = &itsDescription;
        onRightClick.Connect(this, &Button::OnClick);
    }

    // Null also when it has gone: whoever removes one may paint before he lays out anew.
    RCaptionButton* GetDescription() const noexcept {
        const auto& all = captioned.captionButtons;
        const auto found =
            std::find_if(all.begin(), all.end(), [&](const auto& own) { return own.get() == description; });
        return found == all.end() ? nullptr : found->get();
    }

    const RContentDataRef& GetContent() const override {
        const RCaptionButton* const own = GetDescription();
        if (!own) return RControlContent::GetContent();
        const bool showsOther = own->isSwitchable && own->switched.Get() && !own->switchedContent.IsEmpty();
        return showsOther ? own->switchedContent : own->content;
    }

    uint8_t GetPaintState() const override {
        const RCaptionButton* const own = GetDescription();
        const bool isDown = own ? own->isSwitchable && own->switched.Get() : isSwitched && isSwitched();
        const uint8_t state = RControlContent::GetPaintState();
        if (IsQuiet()) return state & ~RPaintState::Enabled;
        return isDown ? state | RPaintState::Pressed : state;
    }
    void Paint(RDrawer& drawer) override {
        if (!IsQuiet()) RControlContent::Paint(drawer);
    }

    bool OnEvent(const RSystemEvent& event) override {
        if (event.type == RSystemEvent::LeftDoubleClick) return true;  // a second click
        if (event.type != RSystemEvent::KeyDown || !event.IsPressKey())
            return RControlContent::OnEvent(event);
        onClick.Post({{this}, event.point.x, event.point.y});
        return true;
    }

    bool Shows(const RCaptionButton& other) const noexcept { return description == &other; }

    std::function<bool()> isSwitched;  // of a standard button
    bool isMinor = false;              // in small captions it steps back until one looks for it

private:
    bool IsQuiet() const noexcept {
        return isMinor && captioned.GetCaptionType() == RCaptionType::Small && !GetParent()->IsHovered() &&
               !IsFocused();
    }

    Button(RControl& bar, const RString& buttonName, RContentDataRef shown)
        : RControlContent(bar, buttonName, std::move(shown)), captioned(*bar.GetParent()) {
        SetControlType(RControlType::CaptionButton);
        highlightsHover = true;
        onClick.Connect(this, &Button::OnClick);
    }

    void OnClick(const ROnClickParams&) {
        Invalidate();
        if (!description) return std::function(use)();  // which may delete this button
        RCaptionButton* const own = GetDescription();
        if (!own) return;
        if (own->isSwitchable) own->switched.Set(!own->switched.Get());
        own->onClick.Post({{own}, own});
        GetParent()->Update();  // the other content may be wider
    }

    const RControl& captioned;
    const RCaptionButton* description = nullptr;
    std::function<void()> use;
};

// --- The bar ---------------------------------------------------------------------------------------------

RCaptionBar::RCaptionBar(RControl& captioned, const RString& barName) : RControl(captioned, barName) {
    SetControlType(RControlType::Empty);
    isOverlay = true;
    isTabStop = false;
    isPassive = true;
    isClickThrough = true;  // the window is moved by it, and disabled contents leave it alone
    onDoubleClick.Connect(this, &RCaptionBar::OnDoubleClick);
    MakeStandardButtons();
    captioned.tags.Set(barTag, static_cast<void*>(this));  // last: what fails before leaves no trace
}

RCaptionBar::~RCaptionBar() {
    GetCaptioned().tags.Set(barTag, {});
}

RCaptionBar* RCaptionBar::Find(RControl& captioned) noexcept {
    const RTaggedValue* const value = captioned.tags.Find(barTag);
    return value && value->GetKind() != RTaggedValue::Empty
               ? static_cast<RCaptionBar*>(value->GetPointer<void>())
               : nullptr;
}

bool RCaptionBar::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::MouseEnter || event.type == RSystemEvent::MouseLeave)
        buttons[Help]->Invalidate();
    return RControl::OnEvent(event);
}

void RCaptionBar::OnDoubleClick(const ROnClickParams&) {
    if (GetCaptioned().isCollapsable)
        UseStandard(Collapse);
    else if (IsWanted(Maximize))
        UseStandard(Maximize);
}

// --- Its buttons -----------------------------------------------------------------------------------------

bool RCaptionBar::IsWanted(Standard button) const {
    const RControl& captioned = GetCaptioned();
    const RWindow* const window = captioned.GetParent() ? nullptr : &captioned.GetWindow();
    switch (button) {
        case Close:
            return window && window->hasCloseButton;
        case Maximize:
            return window && window->hasMaximizeButton && !window->IsCollapsed() &&
                   window->isResizable.horizontal && window->isResizable.vertical;
        case Minimize:
            return window && window->hasMinimizeButton && window->CanMinimize();
        case Collapse:
            return captioned.isCollapsable;
        case Help:
            return captioned.HasHelpButton();
    }
    return false;
}

void RCaptionBar::UseStandard(Standard button) {
    RControl& captioned = GetCaptioned();
    switch (button) {
        case Close:
            return captioned.GetWindow().OnCloseButton();
        case Maximize:
            return captioned.GetWindow().OnMaximizeButton();
        case Minimize:
            return captioned.GetWindow().Minimize();
        case Collapse:
            return captioned.SetCollapsed(!captioned.IsCollapsed());
        case Help:
            return captioned.ShowHelp();
    }
}

void RCaptionBar::MakeStandardButtons() {
    const auto make = [&](Standard button, const RString& buttonName, RStdIcon icon) {
        Button& made = Add<Button>(buttonName, icon, [this, button] { UseStandard(button); });
        buttons.push_back(&made);
    };
    make(Close, "Close", RStdIcon::Close);
    make(Maximize, "Maximize", RStdIcon::Maximize);
    make(Minimize, "Minimize", RStdIcon::Minimize);
    make(Collapse, "Collapse", RStdIcon::Collapse);
    make(Help, "Help", RStdIcon::Help);
    buttons[Help]->onRightClick.Connect(
        this, [](RCaptionBar& self) { self.GetCaptioned().ShowHelp(HelpRequest::RightClick); });
    buttons[Help]->isMinor = true;
    buttons[Maximize]->isSwitched = [this] { return GetWindow().IsMaximized(); };
}

// One for each description, in place of those whose description has gone.
void RCaptionBar::MakeOwnButtons() {
    const auto& wanted = GetCaptioned().captionButtons;
    const auto isCurrent = [&] {
        return std::equal(buttons.begin() + standardCount, buttons.end(), wanted.rbegin(), wanted.rend(),
                          [](const Button* made, const auto& own) { return made->Shows(*own); });
    };
    if (isCurrent()) return;
    while (buttons.size() > standardCount) {
        delete buttons.back();
        buttons.pop_back();
    }
    for (size_t i = wanted.size(); i-- > 0;) {
        buttons.push_back(&Add<Button>("Button" + RString::FromInteger(static_cast<int64_t>(i)),
                                       std::as_const(*wanted[i])));
        MoveLastChildTo(0);  // the Tab key reaches them from the left to the right
    }
}

RControl* RCaptionBar::FindButton(const RCaptionButton& description) const noexcept {
    const auto found = std::find_if(buttons.begin(), buttons.end(),
                                    [&](const Button* made) { return made->Shows(description); });
    return found == buttons.end() ? nullptr : *found;
}

// --- Places ----------------------------------------------------------------------------------------------

void RCaptionBar::Follow(const RCaptionTexture* texture) {
    if (!texture) return SetVisible(false);
    const RRect area = texture->GetContentRect(GetCaptioned().GetSize().width);
    positionInParent = area.Corner();
    MakeOwnButtons();
    SetSize(area.Size());
    SetVisible(true);
}

bool RCaptionBar::Prepare(Button& button, size_t index) const {
    const RCaptionButton* const own = button.GetDescription();
    if (!own) return IsWanted(static_cast<Standard>(index));
    button.minimalClientSize = own->minimalClientSize;
    return own->isVisible;
}

int32_t RCaptionBar::GetWidth(Button& button) const {
    const RStyle& style = GetStyle();
    const RSize content = button.GetMinimalContentSize();
    const RSize least = button.GetScaledMinimalClientSize();
    return std::max(style.GetOuterSize(button, {std::max(content.width, least.width), content.height}).width,
                    style.GetDefaultSize(button).width);
}

int32_t RCaptionBar::GetSpaceBehind(const Button& button, bool isLast) const {
    const RCaptionButton* const own = button.GetDescription();
    return own && own->endsGroup && !isLast ? GetStyle().ScaleX(8) : 0;
}

int32_t RCaptionBar::MeasureButtons() {
    MakeOwnButtons();
    const int32_t space = GetStyle().GetStdSpace(RStdSpace::DefLayoutSpace);
    int32_t width = 0;
    for (size_t i = 0; i < buttons.size(); ++i)
        if (Prepare(*buttons[i], i))
            width += GetWidth(*buttons[i]) + GetSpaceBehind(*buttons[i], width == 0) + space;
    return width;
}

void RCaptionBar::UpdateGeometry() {
    RControl::UpdateGeometry();
    const int32_t space = GetStyle().GetStdSpace(RStdSpace::DefLayoutSpace);
    int32_t right = GetSize().width;
    for (size_t i = 0; i < buttons.size(); ++i) {
        Button& button = *buttons[i];
        const bool isWanted = Prepare(button, i);
        button.SetVisible(isWanted);
        if (!isWanted) continue;
        if (const RCaptionButton* const own = button.GetDescription()) {
            button.SetHelp(own->help);
            button.SetEnabled(own->isEnabled);
        }
        const int32_t width = GetWidth(button);
        right -= GetSpaceBehind(button, right == GetSize().width) + width;
        button.positionInParent = {right, 0};
        button.SetSize({width, GetSize().height});
        right -= space;
    }
    buttonsWidth = GetSize().width - right;
}

RRect RCaptionBar::GetTextArea() const noexcept {
    const RSize size = GetSize();
    return RRect::FromCorner(positionInParent, {size.width - buttonsWidth, size.height});
}
