#include "gui/styles/RTexturedStyle.h"

#include <map>

#include "StyleTest.h"
#include "gui/controls/RPanel.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

// A control whose state is set by the test.
class StillControl : public RControl {
public:
    StillControl(RControl& newParent, const RString& newName, RControlType type, RSize size)
        : RControl(newParent, newName) {
        SetControlType(type);
        sizing.growsToMinimal = false;
        SetSize(size);
    }
    uint8_t GetPaintState() const override { return state; }

    uint8_t state = RPaintState::Enabled;
};

class TexturedStyle : public StyleTest {
protected:
    StillControl& Add(RControlType type, RSize size) { return window.Add<StillControl>({}, type, size); }

    template <class Paint>
    static RBitmap Picture(const RControl& control, Paint&& paint) {
        RBitmap picture(control.GetSize());
        RDrawerToRBitmap drawer(picture);
        drawer.FillRectangle(picture.Bounds(), {60, 60, 60, 255}, RColorOp::Copy);
        paint(drawer);
        return picture;
    }
    RBitmap Picture(RControl& control) {
        return Picture(control, [&](RDrawer& drawer) { style.PaintControl(control, drawer); });
    }
    static bool AreEqual(const RBitmap& a, const RBitmap& b) {
        if (a.Size() != b.Size()) return false;
        return std::equal(a.At(0, 0), a.At(0, 0) + a.Width() * a.Height(), b.At(0, 0));
    }
    // Returns the area in which two pictures differ, within their first columns.
    static RRect FindDifference(const RBitmap& a, const RBitmap& b, int32_t columns = INT32_MAX) {
        RRect found;
        for (int32_t y = 0; y < a.Height(); ++y)
            for (int32_t x = 0; x < std::min(a.Width(), columns); ++x)
                if (*a.At(x, y) != *b.At(x, y)) found = found.Union({x, y, x, y});
        return found;
    }

    static constexpr uint8_t enabled = RPaintState::Enabled;

private:
    struct Loaded {
        explicit Loaded(TexturedStyle& test) { test.Load(); }
    } loaded{*this};

protected:
    RWindow window{nullptr, "window", "Window"};
};

}  // namespace

TEST_F(TexturedStyle, CaptionsShowWholeLetters) {
    StillControl& panel = Add(RControlType::Panel, {200, 60});
    const auto paint = [&](const RString& caption) {
        panel.SetCaption(caption, RCaptionType::Normal);
        return user.TakeSnapshot(window);
    };
    window.ShowWindow();
    const auto paintAlone = [&](const RString& text) {
        return Picture(panel, [&](RDrawer& drawer) {
            drawer.AlignedTextOut(style.GetFont(RStdFont::Large2), {0, 0, 199, 59}, text, RTextFlags::Middle,
                                  {0, 0, 0, 255}, RColorOp::Alphablend);
        });
    };
    EXPECT_EQ(FindDifference(paint("gl"), paint("")).Height(),
              FindDifference(paintAlone("gl"), paintAlone("")).Height());
}

TEST_F(TexturedStyle, NoFrameIsTooThickForItsWindow) {
    RXMLItem& panelImage = *style.GetDefinition().GetRequiredSubItem("panel")->GetRequiredSubItem("image");
    for (const char* const border : {"borderx", "bordery"})
        panelImage.SetAttribute(RString::FromStaticText(border), "99999");
    style.GetDefinition().SetAttribute("ResizeX", "4");
    style.LoadDefinition();
    RControl* innermost = &window;
    for (int32_t depth = 0; depth < 4; ++depth)
        innermost = &innermost->Add<RPanel>();
    window.ShowWindow();
    EXPECT_LT(user.TakeSnapshot(window).Width(), 4000);
}

TEST_F(TexturedStyle, EachKindOfControlShowsItsState) {
    using enum RControlType;
    constexpr uint8_t hover = enabled | RPaintState::Highlighted, focused = enabled | RPaintState::Focused,
                      pressed = enabled | RPaintState::Pressed;
    const std::map<RControlType, std::vector<uint8_t>> shown = {
        {Button, {hover, focused, pressed, 0}},
        {CaptionButton, {hover, focused, pressed, 0}},
        {CheckBox, {hover, focused, 0}},
        {Tracker, {hover, focused, 0}},
        {Rotator, {hover, 0}},
        {Knob, {hover, focused, pressed, 0}},
        {HScrollBar, {hover, focused, pressed, 0}},
        {VScrollBar, {hover, focused, pressed, 0}},
        {Edit, {hover, focused, 0}},
        {Switcher, {hover, focused, 0}},
        {ProgressBar, {0}},
        {ListBox, {focused}},
        {TreeControl, {focused}},
        {Control, {focused}},
    };
    for (const auto& [type, states] : shown) {
        StillControl& control = Add(type, {116, 40});
        const RBitmap normal = Picture(control);
        for (const uint8_t state : states) {
            control.state = state;
            EXPECT_FALSE(AreEqual(Picture(control), normal)) << RGetEnumName(type) << " " << int(state);
        }
    }
}

TEST_F(TexturedStyle, TheMainColorsTintControls) {
    const struct {
        RControlType first;
        RString second;
    } cases[] = {{RControlType::Button, "maincolor0"}, {RControlType::ListBox, "maincolor2"}};
    for (const auto& [type, color] : cases) {
        StillControl& control = Add(type, {60, 24});
        const RBitmap before = Picture(control);
        for (const RString& changed : {RString("maincolor0"), RString("maincolor1"), RString("maincolor2")}) {
            Load({{"", changed, "2040FFFF"}});
            EXPECT_EQ(AreEqual(Picture(control), before), !(changed == color)) << changed;
        }
        Load();
    }
}

// This must hold for any factors and any size of the control.
TEST_F(TexturedStyle, DialsStayRound) {
    const struct {
        RString x;
        RString y;
    } factors[] = {{"1", "1"}, {"2", "1"}, {"0.8", "1.5"}, {"1.3", "1.3"}};
    for (const RControlType type : {RControlType::Rotator, RControlType::Knob}) {
        for (const auto& [x, y] : factors) {
            Load({{"", "ResizeX", x}, {"", "ResizeY", y}});
            for (const RSize size : {RSize{300, 200}, RSize{150, 30}}) {
                // The dial is lighter under the pointer, so the difference shows it. Its ring has a gap at
                // the bottom.
                StillControl& control = Add(type, size);
                const RBitmap normal = Picture(control);
                control.state = enabled | RPaintState::Highlighted;
                const RBitmap lighter = Picture(control);
                RRect dial = FindDifference(normal, lighter);
                if (type == RControlType::Knob)  // the value is beside the dial
                    dial = FindDifference(normal, lighter, style.ScaleX(42));
                EXPECT_GT(dial.Height(), 20);
                EXPECT_NEAR(dial.Height(), 0.91 * dial.Width(), 2) << x << " " << y << " " << size.height;
            }
        }
    }
}

TEST_F(TexturedStyle, ARotatorGrowsWithItsControl) {
    for (const RSize size : {RSize{65, 82}, RSize{130, 146}, RSize{300, 200}}) {
        StillControl& control = Add(RControlType::Rotator, size);
        const RBitmap normal = Picture(control);
        control.state = enabled | RPaintState::Highlighted;
        const RRect dial = FindDifference(normal, Picture(control));
        EXPECT_NEAR(dial.Height(), 0.92 * (size.height - 18), 4);
        EXPECT_NEAR(dial.Center().x, size.width / 2, 2);
    }
}

TEST_F(TexturedStyle, ADamagedKnobLeavesTheRestUsable) {
    RXMLItem& knob = *style.GetDefinition().GetRequiredSubItem("knob");
    knob.GetRequiredSubItem("image")->GetRequiredSubItem("normal")->Delete();
    style.LoadDefinition();
    EXPECT_FALSE(style.GetDefaultSize(Add(RControlType::Knob, {100, 40})).IsEmpty());
    StillControl& rotator = Add(RControlType::Rotator, {65, 82});
    const RBitmap normal = Picture(rotator);
    rotator.state = enabled | RPaintState::Highlighted;
    EXPECT_FALSE(AreEqual(normal, Picture(rotator)));
}

TEST_F(TexturedStyle, AnUncheckedRowHasAnEmptyBox) {
    auto& list = window.Add<RListBox>();
    list.hasItemChecks = true;
    list.AddItem(std::make_shared<RStringListBoxItem>(RString("Row")));
    list.minimalClientSize = {100, 60};
    window.ShowWindow();
    const int32_t length = style.GetStdSpace(RStdSpace::ListBoxItemCheckBoxSize);
    const RRect row = list.GetItemRect(0).Moved(list.GetWindowPosition());
    const RBitmap picture = user.TakeSnapshot(window);
    EXPECT_GT(picture.At(row.left + length / 2, row.Center().y)->green, 150) << "as light as the list";
}

TEST_F(TexturedStyle, SpacesBetweenControlsGrowWithIt) {
    auto& first = Add(RControlType::Button, {40, 20});
    auto& second = Add(RControlType::Button, {40, 20});
    auto& row = window.AddLayout<RLayoutHorizontal>();
    row.additionalSpace = 3;
    for (StillControl* const control : {&first, &second})
        row.AddControl(*control);
    first.layoutSpace = 10;
    first.layoutRatio = second.layoutRatio = {0, 0};
    second.layoutMargin.x = 5;
    struct Case {
        int32_t x, y, space;
    };
    for (const auto& [x, y, space] : {Case{1, 1, 4 + 3 + 15}, {2, 2, 8 + 6 + 30}, {2, 1, 4 + 3 + 30}}) {
        Load({{"", "ResizeX", RString::FromInteger(x)}, {"", "ResizeY", RString::FromInteger(y)}});
        window.ShowWindow();
        window.ApplyStyle();
        EXPECT_EQ(second.GetWindowPosition().x - first.GetWindowPosition().x - first.GetSize().width, space);
    }
}

TEST_F(TexturedStyle, ADialogIsVisibleAgainstTheWindowBehindIt) {
    RWindow dialog(&window, "dialog", "Dialog");
    window.ShowWindow();
    window.SetSize({400, 300});
    dialog.ShowWindow();
    dialog.SetSize({200, 100});
    const RBitmap front = user.TakeSnapshot(dialog), behind = user.TakeSnapshot(window);
    for (const RPoint edge : {RPoint{0, 50}, RPoint{199, 50}, RPoint{100, 99}, RPoint{100, 0}})
        EXPECT_GT(front.At(edge.x, edge.y)->green, behind.At(200, 150)->green + 40);
}

// The ring is lit from the zero of the value to its position.
TEST_F(TexturedStyle, TheRingOfADialIsLitUpToItsValue) {
    for (const RControlType type : {RControlType::Knob, RControlType::Rotator}) {
        StillControl& dial = Add(type, {116, 116});
        const auto lights = [&](double zero, double position, double place) {
            const auto paint = [&](double from) {
                return Picture(dial, [&](RDrawer& drawer) { style.PaintDial(dial, drawer, from, position); });
            };
            const RRect lit = FindDifference(paint(zero), paint(position));
            const RRect end = FindDifference(paint(place), paint(place + 0.02));
            return lit.Contains(end.Center());
        };
        EXPECT_TRUE(lights(0, 0.3, 0.1) && !lights(0, 0.3, 0.7));
        EXPECT_TRUE(lights(0.5, 0.8, 0.7) && !lights(0.5, 0.8, 0.1));
        EXPECT_TRUE(lights(0.5, 0.2, 0.3) && !lights(0.5, 0.2, 0.7));
        EXPECT_FALSE(lights(0.5, 0.5, 0.49));
    }
}

// This must hold for any color that the user chooses.
TEST_F(TexturedStyle, TitlesCanBeRead) {
    StillControl& panel = Add(RControlType::Panel, {200, 60});
    panel.SetCaption("Band", RCaptionType::Normal);
    window.ShowWindow();
    for (const char* const color : {"F9A002FF", "0000FFFF", "800000FF", "FFFF00FF", "000000FF", "FFFFFFFF"}) {
        Load({{"", "maincolor1", RString::FromStaticText(color)}});
        window.Invalidate();
        const RBitmap title = user.TakeSnapshot(window);
        const RPoint corner = panel.GetWindowPosition();
        const auto isDark = [&](int32_t x) { return RIsDark(*title.At(corner.x + x, corner.y + 13)); };
        bool hasInk = false;
        for (int32_t x = 0; x < 100; ++x)
            hasInk = hasInk || isDark(x) != isDark(150);
        EXPECT_TRUE(hasInk) << color;
        EXPECT_FALSE(RIsDark(style.GetColor(RStdColor::Highlight, nullptr, 0))) << color;
    }
}

TEST_F(TexturedStyle, ATrackerIsFilledUpToItsValue) {
    StillControl& tracker = Add(RControlType::Tracker, {200, 20});
    const auto paint = [&](double from, double to, bool hasBox) {
        return Picture(tracker,
                       [&](RDrawer& drawer) { style.PaintTracker(tracker, drawer, from, to, hasBox); });
    };
    EXPECT_EQ(FindDifference(paint(0.5, 0.5, false), paint(0, 0, false)).Width(), 3) << "a mark";
    constexpr double rounding = 1e-12;  // by which a value from a file or a host can differ
    EXPECT_TRUE(AreEqual(paint(0, 1 - rounding, false), paint(0, 1, false)));
    EXPECT_TRUE(AreEqual(paint(0, rounding, false), paint(0, 0, false)));
    const RRect half = FindDifference(paint(0.25, 0.75, false), paint(0, 0, false));
    EXPECT_EQ(half.left, 52);
    EXPECT_EQ(half.right, 148);
    EXPECT_NEAR(style.GetTrackerValueAt(tracker, false, half.left), 0.25, 0.01);
    EXPECT_NEAR(style.GetTrackerValueAt(tracker, false, half.right), 0.75, 0.01);

    const RRect box = style.GetTrackerRect(tracker);
    EXPECT_EQ(box, (RRect{90, 0, 199, 19}));
    EXPECT_LT(FindDifference(paint(0, 1, true), paint(0, 0, true)).right, box.left);
    EXPECT_DOUBLE_EQ(style.GetTrackerValueAt(tracker, true, 3 + 83), 1);

    StillControl& narrow = Add(RControlType::Tracker, {80, 20});
    EXPECT_TRUE(style.GetTrackerRect(narrow).IsEmpty());
    EXPECT_EQ(style.GetTrackerValueAt(Add(RControlType::Tracker, {4, 20}), true, 2), 0);
}

TEST_F(TexturedStyle, AScrollBarFollowsTheMouse) {
    Load({{"hscrollbar", "arrowsize", "16"}});
    StillControl& bar = Add(RControlType::HScrollBar, {200, 14});
    RScrollRange range = {.minimum = 0, .maximum = 99, .page = 10, .step = 2, .position = 45};
    const auto send = [&](RSystemEvent::Type type, int32_t x) {
        const RPoint point = bar.GetWindowPosition() + RPoint{x, 5};
        range.position = style.HandleScrollBarEvent(bar, range, {.type = type, .point = point});
        return range.position;
    };
    // The thumb covers the pixels from 92 to 108.
    const struct {
        int32_t first;
        RStdCursor second;
    } cursors[] = {{15, RStdCursor::Link},  {91, RStdCursor::Arrow},  {92, RStdCursor::Move},
                   {108, RStdCursor::Move}, {109, RStdCursor::Arrow}, {185, RStdCursor::Link}};
    for (const auto& [x, cursor] : cursors)
        EXPECT_EQ(style.HitTestScrollBar(bar, range, {x, 5}), cursor) << x;

    EXPECT_EQ(send(RSystemEvent::LeftDown, 190), 47);
    EXPECT_EQ(send(RSystemEvent::LeftUp, 190), 47) << "one click is one step";
    EXPECT_EQ(send(RSystemEvent::LeftDown, 5), 45);
    EXPECT_EQ(send(RSystemEvent::LeftDown, 150), 55);
    EXPECT_EQ(send(RSystemEvent::LeftDown, 30), 45);

    EXPECT_EQ(send(RSystemEvent::LeftDown, 100), 45);
    EXPECT_EQ(style.HitTestScrollBar(bar, range, {0, 5}), RStdCursor::Move) << "as long as it is held";
    EXPECT_EQ(send(RSystemEvent::MouseMove, 117), 55);
    EXPECT_EQ(send(RSystemEvent::MouseMove, 5000), 90);
    EXPECT_EQ(send(RSystemEvent::MouseMove, -5000), 0);
    EXPECT_EQ(send(RSystemEvent::LeftUp, 100), 0);
    EXPECT_FALSE(range.dragOffset);
}

// The thumb of a long list is larger than the visible part of the list.
TEST_F(TexturedStyle, ALongListIsDraggedFromEndToEnd) {
    StillControl& bar = Add(RControlType::VScrollBar, {14, 100});
    const RPoint corner = bar.GetWindowPosition();
    RScrollRange range = {.maximum = 9999, .page = 5, .position = 5000};
    const auto send = [&](RSystemEvent::Type type, int32_t y) {
        const RSystemEvent event = {.type = type, .point = corner + RPoint{5, y}};
        return range.position = style.HandleScrollBarEvent(bar, range, event);
    };
    EXPECT_EQ(send(RSystemEvent::LeftDown, 50), 5000);
    EXPECT_EQ(send(RSystemEvent::MouseMove, 50), 5000);
    EXPECT_EQ(send(RSystemEvent::MouseMove, 100), 9995);
    EXPECT_EQ(send(RSystemEvent::MouseMove, 0), 0);
}

// A zoomed graph has a billion scroll positions, and a scroll bar may have no room for its track.
TEST_F(TexturedStyle, ScrollBarsOfAnySizeAndRangeWork) {
    Load({{"vscrollbar", "arrowsize", "16"}});
    for (const int32_t height : {1, 20, 32, 33, 40, 3000}) {
        StillControl& bar = Add(RControlType::VScrollBar, {14, height});
        for (const int32_t maximum : {-1, 0, 1 << 30, INT32_MAX}) {
            RScrollRange range = {.maximum = maximum, .page = 1 << 20, .position = maximum / 2};
            Picture(bar, [&](RDrawer& drawer) { style.PaintScrollBar(bar, drawer, range); });
            for (const auto type : {RSystemEvent::LeftDown, RSystemEvent::MouseMove, RSystemEvent::LeftUp})
                for (const int32_t y : {-100, height / 2, height + 100}) {
                    const int32_t position =
                        style.HandleScrollBarEvent(bar, range, {.type = type, .point = {5, y}});
                    EXPECT_GE(position, 0);
                    EXPECT_LE(position, std::max(maximum, 0));
                }
        }
    }
}
