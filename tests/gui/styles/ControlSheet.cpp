#include "gui/styles/ControlSheet.h"

#include <functional>

#include "gui/controls/RControlContent.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"

namespace {

constexpr auto blend = RColorOp::Alphablend;

// A control that always shows the same state.
class Specimen final : public RControlContent {
public:
    using Painter = std::function<void(Specimen&, RDrawer&)>;

    Specimen(RControl& newParent, const RString& newName, RControlType type, uint8_t shownState)
        : RControlContent(newParent, newName), state(shownState) {
        SetControlType(type);
        sizing.growsToMinimal = sizing.growsToPreferred = false;
    }

    uint8_t GetPaintState() const override { return state; }
    void Paint(RDrawer& drawer) override {
        if (background)
            background(*this, drawer);
        else
            RControlContent::Paint(drawer);
    }
    void PaintContent(RDrawer& drawer) override {
        RControlContent::PaintContent(drawer);
        if (foreground) foreground(*this, drawer);
    }
    void AdjustRects(RRect& frame, RRect& client) override {
        if (hasValueBox) frame = client = GetStyle().GetTrackerRect(*this);
    }

    void Text(RDrawer& drawer, const RRect& area, const RString& text, uint8_t flags,
              RStdFont font = RStdFont::Normal) {
        drawer.AlignedTextOut(drawer.GetFont(font), area, text,
                              flags | RTextFlags::Middle | RTextFlags::SingleLine,
                              drawer.GetColor(RStdColor::Text), blend);
    }

    Painter background;
    Painter foreground;
    bool hasValueBox = false;

private:
    const uint8_t state;
};

class Sheet {
public:
    explicit Sheet(RStyle& sheetStyle) : style(sheetStyle) {
        window.SetStyle(&style);
        window.fitsContents = false;
        window.hasCloseButton = window.hasMaximizeButton = window.hasMinimizeButton = false;
        window.SetSize(Scale({1000, 810}));
        PaintStates();
        PaintFrames();
        PaintLists();
        PaintBars();
        PaintPictures();
    }

    RBitmap TakePicture() {
        window.ShowWindow();
        return static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem()).TakeSnapshot(window);
    }

private:
    using Painter = Specimen::Painter;
    static constexpr uint8_t enabled = RPaintState::Enabled;

    RSize Scale(RSize size) const { return {style.ScaleX(size.width), style.ScaleY(size.height)}; }

    // Adds a control. Positions and sizes are those of a style in its normal size.
    Specimen& Put(RControlType type, const RRect& area, uint8_t state = enabled, RControl* parent = nullptr) {
        Specimen& specimen = (parent ? *parent : window).Add<Specimen>({}, type, state);
        specimen.positionInParent = {style.ScaleX(area.left), style.ScaleY(area.top)};
        specimen.SetSize(Scale(area.Size()));
        return specimen;
    }
    void Label(RPoint at, const RString& text, RStdFont font = RStdFont::Normal, int32_t width = 130) {
        Specimen& label = Put(RControlType::Static, RRect::FromCorner(at, {width, 20}));
        label.SetContent(RContentDataRef({.text = text, .textFlags = RTextFlags::Middle, .font = font}));
    }

    // Adds a row that shows one control in all states.
    void Row(int32_t y, int32_t height, const RString& name, RControlType type, RContentData content,
             const Painter& background = {}, const Painter& foreground = {}, bool hasValueBox = false) {
        Label({0, y + (height - 20) / 2}, name);
        for (int32_t i = 0; i < 5; ++i) {
            Specimen& specimen =
                Put(type, RRect::FromCorner({144 + 168 * i, y}, {156, height}), states[size_t(i)]);
            specimen.hasValueBox = hasValueBox;
            specimen.SetContent(RContentDataRef(content));
            specimen.background = background;
            specimen.foreground = foreground;
        }
    }

    void PaintStates() {
        const RString titles[] = {"normal", "hover", "focused", "clicked / on", "disabled"};
        for (int32_t i = 0; i < 5; ++i)
            Put(RControlType::Static, RRect::FromCorner({144 + 168 * i, 0}, {156, 20}))
                .SetContent(RContentDataRef({.text = titles[i],
                                             .textFlags = RTextFlags::Center | RTextFlags::Middle,
                                             .font = RStdFont::Bold}));
        const uint8_t centered = RTextFlags::Center | RTextFlags::Middle;
        Row(24, 24, "button", RControlType::Button,
            {.text = RString("Settings"), .image = RStdIcon::Process, .alignment = RAlignment::Center});
        Label({0, 57}, "caption button");
        Specimen& band = Put(RControlType::Panel, {138, 54, 986, 79});
        band.SetCaption({}, RCaptionType::Normal);
        for (int32_t i = 0; i < 5; ++i) {
            Specimen& button = Put(RControlType::CaptionButton,
                                   RRect::FromCorner({168 * i + 30, 3}, {96, 20}), states[size_t(i)], &band);
            button.isOverlay = true;
            button.SetContent(RContentDataRef(
                {.text = RString("Presets"), .image = RStdIcon::Process, .alignment = RAlignment::Center}));
        }
        for (const bool isRadio : {false, true}) {
            const auto paint = [isRadio](Specimen& box, RDrawer& drawer) {
                const bool isOn = box.GetWindowPosition().x > box.GetStyle().ScaleX(200);
                box.GetStyle().PaintCheckBox(box, drawer,
                                             {isOn ? RCheckBoxState::On : RCheckBoxState::Off, isRadio});
            };
            const auto text = [isRadio](Specimen& box, RDrawer& drawer) {
                RRect area = box.GetRect();
                area.left += box.GetStyle().GetStdSpace(RStdSpace::CheckBoxIconSize) + 5;
                box.Text(drawer, area, isRadio ? RString("Straight") : RString("Use host tempo"), 0);
            };
            Row(isRadio ? 112 : 84, 20, isRadio ? RString("radio button") : RString("check box"),
                RControlType::CheckBox, {}, paint, text);
        }
        const auto paintDial = [](Specimen& dial, RDrawer& drawer) {
            dial.GetStyle().PaintDial(dial, drawer, 0, 0.62);
        };
        Row(138, 40, "knob", RControlType::Knob, {}, paintDial, [](Specimen& knob, RDrawer& drawer) {
            const RRect area = knob.GetRect();
            const int32_t middle = area.top + area.Height() * 19 / 40;
            knob.Text(drawer, {area.left, area.top, area.right, middle}, "Feedback", RTextFlags::Center,
                      RStdFont::Bold);
            knob.Text(drawer, {area.left, middle, area.right, area.bottom}, "-7.50 dB", RTextFlags::Center);
        });
        Row(184, 82, "rotator", RControlType::Rotator, {.text = RString("62.0%"), .textFlags = centered},
            paintDial);
        Row(
            272, 20, "tracker", RControlType::Tracker, {.text = RString("62.0%"), .textFlags = centered},
            [](Specimen& tracker, RDrawer& drawer) {
                tracker.GetStyle().PaintTracker(tracker, drawer, 0, 0.62, true);
            },
            {}, true);
        Row(298, 22, "switcher", RControlType::Switcher, {.text = RString("PingPong"), .textFlags = centered},
            {}, [](Specimen& switcher, RDrawer& drawer) {
                const RRect area = switcher.GetRect();
                const RBitmap& left = drawer.GetIcon(RStdIcon::Left);
                const RBitmap& right = drawer.GetIcon(RStdIcon::Right);
                const int32_t top = area.top + (area.Height() - left.Height()) / 2;
                const auto show = [&](const RBitmap& icon, int32_t x) {
                    drawer.BitBlt(RRect::FromCorner({x, top}, icon.Size()), icon, {}, drawer.GetStateAlpha(),
                                  blend);
                };
                show(left, area.right - 2 * left.Width() - 4);
                show(right, area.right - right.Width());
            });
        Row(326, 22, "edit", RControlType::Edit, {.text = RString("My echo")});
        const auto paintScrollBar = [](Specimen& bar, RDrawer& drawer) {
            bar.GetStyle().PaintScrollBar(bar, drawer, {.maximum = 99, .page = 30, .position = 35});
        };
        Row(354, 14, "scroll bar", RControlType::HScrollBar, {}, paintScrollBar);
        Row(374, 18, "progress bar", RControlType::ProgressBar,
            {.text = RString("62%"), .textFlags = centered},
            [](Specimen& bar, RDrawer& drawer) { bar.GetStyle().PaintTracker(bar, drawer, 0, 0.62, false); });
    }

    void PaintFrames() {
        Label({0, 402}, "small caption");
        Specimen& tap = Put(RControlType::Panel, {0, 424, 179, 515});
        tap.SetCaption("Tap 1", RCaptionType::Small);
        tap.SetHelp("What a tap is");
        tap.AddCaptionButton("power", RContentDataRef({.image = RStdIcon::Enable})).SetSwitched(true);
        tap.SetContent(RContentDataRef({.text = RString("static text"), .textFlags = 0}));
        Label({190, 402}, "normal caption");
        Put(RControlType::Panel, {190, 424, 369, 515}).SetCaption("Band 3", RCaptionType::Normal);
    }

    void PaintLists() {
        Label({380, 402}, "list");
        Put(RControlType::ListBox, {380, 424, 569, 547}).foreground = [](Specimen& list, RDrawer& drawer) {
            const RString names[] = {"Dub echoes", "Slap back", "Ping-pong 1/8",
                                     "Tape, worn", "Hall",      "Locked"};
            const int32_t height = drawer.GetStdSpace(RStdSpace::DefaultListBoxItemHeight);
            const int32_t mark = drawer.GetStdSpace(RStdSpace::ListBoxItemCheckBoxSize);
            RRect area = list.GetRect();
            area.right -= list.GetStyle().ScaleX(16);
            for (int32_t i = 0; i < 6; ++i, area.top += height) {
                area.bottom = area.top + height - 1;
                const uint8_t flags =
                    (i == 5 ? 0 : RItemFlags::Enabled) | (i == 2 ? RItemFlags::Selected : 0);
                drawer.SetState(i == 5 ? 0 : enabled);
                list.GetStyle().PaintItem(list, drawer, area, flags, i == 3);
                const RRect box =
                    RRect::FromCorner({area.left + 3, area.top + (height - mark) / 2}, {mark, mark});
                list.GetStyle().PaintItemCheck(list, drawer, box, static_cast<RCheckBoxState>(i % 3));
                list.Text(drawer, {area.left + mark + 8, area.top, area.right, area.bottom}, names[i], 0);
            }
        };
        Put(RControlType::VScrollBar, {555, 425, 568, 546}).background = [](Specimen& bar, RDrawer& drawer) {
            bar.GetStyle().PaintScrollBar(bar, drawer, {.maximum = 99, .page = 30, .position = 35});
        };

        Label({580, 402}, "tree");
        Put(RControlType::TreeControl, {580, 424, 729, 547}).foreground = [](Specimen& tree,
                                                                             RDrawer& drawer) {
            const RString names[] = {"Factory", "Echoes", "Dub", "Slap", "Mine"};
            const int32_t levels[] = {0, 1, 2, 2, 0};
            const int32_t height = drawer.GetStdSpace(RStdSpace::DefaultTreeItemHeight);
            const int32_t size = drawer.GetStdSpace(RStdSpace::TreeItemCheckBoxSize);
            const RPoint corner = tree.GetRect().Corner() + RPoint{4, 3};
            for (int32_t i = 0; i < 5; ++i) {
                const RPoint at = corner + RPoint{levels[i] * size, i * height};
                const RRect button = RRect::FromCorner(at + RPoint{0, (height - size) / 2}, {size, size});
                const RPoint center = {(button.left + button.right) / 2, (button.top + button.bottom) / 2};
                if (levels[i] > 0) {
                    const RPoint above = {center.x - size, center.y};
                    tree.GetStyle().PaintTreeLines(
                        tree, drawer, above, {levels[i] == 2 ? center.x + size / 2 : button.left, center.y});
                    tree.GetStyle().PaintTreeLines(tree, drawer, {above.x, above.y - height + size / 2 - 1},
                                                   above);
                }
                if (levels[i] < 2) tree.GetStyle().PaintTreeButton(tree, drawer, button, center, i != 4);
                tree.Text(drawer, RRect::FromCorner(at + RPoint{size + 3, 0}, {100, height}), names[i], 0);
            }
        };

        Label({740, 402}, "menu");
        Put(RControlType::Menu, {740, 424, 979, 547}).foreground = [](Specimen& menu, RDrawer& drawer) {
            const RString names[] = {"Learn", "Settings", "Knobs", "Not now"};
            const RStdIcon icons[] = {RStdIcon::Pencil, RStdIcon::Process, RStdIcon::Load, RStdIcon::Save};
            RRect area = menu.GetRect();
            const int32_t height = area.Height() / 4;
            for (int32_t i = 0; i < 4; ++i, area.top += height) {
                area.bottom = area.top + height - 1;
                drawer.SetState(i == 3 ? 0 : enabled);
                menu.GetStyle().PaintItem(menu, drawer, area,
                                          i == 3 ? 0 : RItemFlags::Enabled | (i == 1 ? 8 : 0), i == 1);
                RContentData{.text = names[i], .image = icons[i]}.Draw(drawer, area);
            }
        };
    }

    void PaintBars() {
        Label({0, 556}, "tab set");
        Put(RControlType::TabSet, {0, 578, 359, 603}).foreground = [](Specimen& tabs, RDrawer& drawer) {
            const RString names[] = {"Normal", "Follower", "Envelope", "Random", "Pitch"};
            const int32_t width = tabs.GetSize().width / 5;
            for (int32_t i = 0; i < 5; ++i) {
                const RRect area = RRect::FromCorner({i * width, 0}, {width, tabs.GetSize().height});
                tabs.GetStyle().PaintTab(tabs, drawer, area, i == 1);
                tabs.Text(drawer, area, names[i], RTextFlags::Center);
            }
        };
        Label({380, 556}, "menu bar");
        Put(RControlType::MenuBar, {380, 578, 729, 601}).foreground = [](Specimen& bar, RDrawer& drawer) {
            const RString names[] = {"File", "Edit", "View"};
            const int32_t width = bar.GetSize().width / 6;
            for (int32_t i = 0; i < 3; ++i) {
                const RRect area = RRect::FromCorner({i * width, 0}, {width, bar.GetSize().height});
                bar.GetStyle().PaintMenuBarItem(bar, drawer, area, i == 1, true);
                bar.Text(drawer, area, names[i], RTextFlags::Center);
            }
        };
        Label({740, 556}, "splitters");
        const auto splitter = [](RAxis axis, bool isPressed) {
            return [=](Specimen& area, RDrawer& drawer) {
                area.GetStyle().PaintSplitter(area, drawer, RRect::FromCorner({}, area.GetSize()), axis,
                                              isPressed);
            };
        };
        Put(RControlType::Static, {740, 578, 745, 603}).background = splitter(RAxis::Vertical, false);
        Put(RControlType::Static, {760, 578, 765, 603}).background = splitter(RAxis::Vertical, true);
        Put(RControlType::Static, {790, 584, 859, 589}).background = splitter(RAxis::Horizontal, false);
        Put(RControlType::Static, {790, 595, 859, 600}).background = splitter(RAxis::Horizontal, true);
    }

    template <RNamedEnum E>
    void Pictures(const RString& title, int32_t y, int32_t step, int32_t inRow) {
        Label({0, y}, title);
        for (int32_t i = 0; i < REnumCount<E>; ++i) {
            const RPoint at = {4 + i % inRow * step, y + 22 + i / inRow * step};
            Put(RControlType::Static, RRect::FromCorner(at, {step, step}))
                .SetContent(RContentDataRef({.image = static_cast<E>(i), .alignment = RAlignment::Center}));
        }
    }
    void PaintPictures() {
        Pictures<RStdIcon>("icons", 610, 26, 37);
        Pictures<RStdBitmap>("message pictures", 690, 40, 5);
    }

    static constexpr std::array<uint8_t, 5> states = {enabled, enabled | RPaintState::Highlighted,
                                                      enabled | RPaintState::Focused,
                                                      enabled | RPaintState::Pressed, 0};

    RStyle& style;
    RWindow window{nullptr, "sheet", "Controls"};
};

RBitmap PaintInSize(double factor) {
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    RTexturedStyle style;
    style.LoadBuiltInResources();
    RXMLItem settings;
    settings.SetAttributeDouble("ResizeX", factor);
    settings.SetAttributeDouble("ResizeY", factor);
    static_cast<RBaseStyle&>(style).RBaseStyle::LoadSettings(settings);
    style.LoadDefinition();
    RStyle::SetDefault(&style);
    const RBitmap picture = PaintControlSheet(style);
    RStyle::SetDefault(nullptr);
    return picture;
}

constexpr Scene scenes[] = {
    {"controls", [] { return PaintInSize(1); }},
    {"controls-small", [] { return PaintInSize(0.8); }},
    {"controls-large", [] { return PaintInSize(1.3); }},
    {"controls-double", [] { return PaintInSize(2); }},
};

}  // namespace

RBitmap PaintControlSheet(RStyle& style) {
    return Sheet(style).TakePicture();
}

std::span<const Scene> GetStyleScenes() {
    return scenes;
}
