#include "gui/descriptions/RWindowDescription.h"

#include "MessageOf.h"
#include "TestFiles.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/menus/RMenuBar.h"
#include "gui/controls/scrolling/RScroller.h"
#include "gui/controls/scrolling/RZoomer.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/controls/trees/RTreeControl.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/descriptions/RDescribedKinds.h"
#include "gui/editors/colors/RColorButton.h"
#include "gui/editors/colors/RColorEditor.h"
#include "gui/graphs/RVector2DEditor.h"
#include "streams/TestDisk.h"
#include "streams/xml/Parse.h"

namespace {

class RWindowDescriptionTest : public ControlTest {
protected:
    RWindow& Show(const std::string& text) {
        window = RMakeDescribedWindow(nullptr, Parse(text), remarks);
        window->ShowWindow();
        return *window;
    }
    template <class T = RControl>
    T& Get(const char* name) {
        RControl* const found = Find(*window, RString::FromStaticText(name));
        if (!found) throw std::runtime_error(std::string("There is no ") + name);
        return dynamic_cast<T&>(*found);
    }
    std::string TakeRemarks() {
        RString all;
        for (const RDescriptionRemark& remark : std::exchange(remarks, {}))
            all += remark.path + ": " + remark.text + "\n";
        return all.ConvertToUTF8();
    }

    const TestDisk disk;
    RDescriptionRemarks remarks;
    std::unique_ptr<RWindow> window;
};

template <class T>
T& As(RControl& control) {
    return dynamic_cast<T&>(control);
}

bool Contains(const RXMLItem& item, const RString& name) {
    return item.GetName().EqualsNoCase(name) ||
           std::any_of(item.GetSubItems().begin(), item.GetSubItems().end(),
                       [&](const auto& part) { return Contains(*part, name); });
}

}  // namespace

TEST_F(RWindowDescriptionTest, AFileOpensAsAWindowWithEveryControl) {
    RXMLItem description;
    RReadDescription(RString::FromUTF8(GetTestFile("every-control.xml")), description, remarks);
    for (const auto& layout : RGetDescribedLayouts())
        EXPECT_TRUE(Contains(description, RString::FromStaticText(layout.name))) << layout.name;
    for (const auto& kinds : {RGetDescribedControls(), RGetDescribedLists(), RGetDescribedEditors()})
        for (const RDescribedControl& kind : kinds)
            EXPECT_TRUE(Contains(description, RString::FromStaticText(kind.name))) << kind.name;

    window = RMakeDescribedWindow(nullptr, description, remarks);
    EXPECT_EQ(TakeRemarks(), "");
    window->ShowWindow();
    EXPECT_EQ(Get<RControlValue>("Feedback").GetValue()->GetText(), "40.0%");
    EXPECT_EQ(Get<RTreeControl>("Folders").GetSelectedItem()->GetText(), "Echoes");
    EXPECT_EQ(Get<RListBox>("Presets").GetSelected(), 1);
    EXPECT_EQ(Get<RZoomer>("Zoom").GetEnd(), 7);
    EXPECT_EQ(Get<RVector2DEditor>("Direction").GetValue(), (RPointF{0.6, 0.8}));
    for (const char* const name : {"Graph", "Generator", "Selector", "Color", "Progress"})
        EXPECT_TRUE(Get(name).IsShown()) << name;

    Click(Get("Freeze"));
    EXPECT_FALSE(Get<RButton>("Freeze").IsSwitched());
    Click(Get("Ok"));
    EXPECT_FALSE(window->IsOpen());
}

// In this style, frames are 1 pixel thick, and there are 4 pixels between controls.
TEST_F(RWindowDescriptionTest, LayoutsArrangeTheirControls) {
    const auto box = [](const std::string& attributes) {
        return "<control " + attributes + " minclientsizex='38' minclientsizey='18'/>";
    };
    const struct {
        std::string description;
        RPoint distance;  // from a to b
    } cases[] = {
        {"<horizontal>" + box("id='a' space='3'") + box("id='b'") + "</horizontal>", {47, 0}},
        {"<vertical layoutspace='6'>" + box("id='a'") + box("id='b'") + "</vertical>", {0, 30}},
        {"<vertical>" + box("id='a' space='-3'") + box("id='b'") + "</vertical>", {0, 21}},
        {"<left deflayoutborderx='5'>" + box("id='a' layoutborderx='9'") + "</left><top>" + box("id='b'") +
             "</top>",
         {49, 0}},
        {"<grid columns='2'>" + box("id='a' hspan='2'") + box("") + box("id='b'") + "</grid>", {44, 24}},
        {"<corner>" + box("id='a' target='corner0'") + box("id='b' target='CORNER3'") + "</corner>",
         {48, 28}},
        {"<corner>" + box("id='a' target='top' space='3'") + box("id='b' target='top'") + "</corner>",
         {47, 0}},
        {"<occupyborder x1='7' y1='8'/>" + box("id='a' overlaycontrol='1'") + box("id='b' clientlayout='1'"),
         {8, 28}},  // below the caption
        {box("id='a' posx='10' posy='20'") + box("id='b' posx='15' posy='50'"), {5, 30}},
    };
    for (const auto& [description, distance] : cases) {
        Show("<window>" + description + "</window>");
        EXPECT_EQ(Get("b").GetScreenPosition() - Get("a").GetScreenPosition(), distance) << description;
        EXPECT_EQ(TakeRemarks(), "");
    }
}

TEST_F(RWindowDescriptionTest, LengthsGrowWithTheStyle) {
    struct LargeStyle final : PlainStyle {
        int32_t ScaleX(int32_t pixels) const override { return pixels * 2; }
        int32_t ScaleY(int32_t pixels) const override { return pixels * 3; }
    };
    {
        const LargeStyle large;
        Show("<window><edit id='a' posx='10' posy='20' sizex='70' sizey='30'/></window>");
        EXPECT_EQ(Get("a").positionInParent, (RPoint{20, 60}));
        EXPECT_EQ(Get("a").GetSize(), (RSize{140, 90}));
        Show("<window><listbox id='a' computecolumncount='1' columnwidth='30' clientlayout='1'/></window>");
        EXPECT_EQ(Get<RListBox>("a").columnWidth, 60);
        window.reset();
    }
    RStyle::SetDefault(&style);
}

TEST_F(RWindowDescriptionTest, ValuesHaveTheTypeOfTheirDescription) {
    const struct {
        const char* value;
        const char* text;
    } cases[] = {
        {"type='INT'", "0"},
        {"type='int16' min='5'", "5"},
        {"type='int32' value='7' max='20' format='{0} taps'", "7 taps"},
        {"type='stepdouble' value='0.26' step='0.25' format='{0;.2}'", "0.25"},
        {"type='frequency'", "1000 Hz"},
        {"type='panorama' value='0.5'", "50% right"},
        {"type='stdicon'", "left"},
        {"type='verticalobjectlayout' default='center'", "Center"},
        {"type='language' value='czech'", "Czech"},
    };
    for (const auto& [value, text] : cases) {
        Show(std::string("<window><vertical><switcher id='a'><value ") + value +
             "/></switcher></vertical></window>");
        EXPECT_EQ(Get<RControlValue>("a").GetValue()->GetText(), text) << value;
        EXPECT_EQ(TakeRemarks(), "") << value;
    }
}

TEST_F(RWindowDescriptionTest, ControlsHaveTheAttributesOfTheirElements) {
    const struct {
        const char* element;
        bool (*holds)(RControl& control);
    } cases[] = {
        {"<PANEL id='a' caption='Dub' captiontype='small' visible='0' layoutsaveratio='1'/>",
         [](RControl& panel) {
             return panel.GetCaption() == "Dub" && panel.GetCaptionType() == RCaptionType::Small &&
                    !panel.IsVisible();
         }},
        {"<control id='a' controltype='Button' enabled='0' font='large2' help='Loud'/>",
         [](RControl& control) {
             return control.GetControlType() == RControlType::Button && !control.IsEnabled() &&
                    control.GetFont() == RStdFont::Large2 && control.GetHelp() == "Loud";
         }},
        {"<button id='a' text='Tap' alignment='left,center' showbackground='0' switchedvalue='3'/>",
         [](RControl& control) {
             const auto& button = As<RButton>(control);
             return button.GetContent()->alignment == RAlignment::LeftCenter && button.switchedValue == 3 &&
                    button.GetControlType() == RControlType::NoBackground;
         }},
        {"<checkbox id='a' threestate='1' check='2'/>",
         [](RControl& control) { return As<RCheckBox>(control).GetState() == RCheckBoxState::Grayed; }},
        {"<edit id='a' text='Tape' selectionstart='1' selectionend='3' showchar='*'/>",
         [](RControl& control) {
             const auto& edit = As<REdit>(control);
             return edit.GetSelectedRange() == REdit::Range{1, 3} && edit.IsMasked();
         }},
        {"<scrollbar id='a'/>",
         [](RControl& control) {
             const auto& bar = As<RScrollBar>(control);
             return bar.GetRange().maximum == 100 && bar.GetRange().page == 10 &&
                    bar.GetOrientation() == RAxis::Vertical;
         }},
        {"<listbox id='a'><item text='1' check='2' enabled='0'/><item text='2' check='1'/></listbox>",
         [](RControl& control) {
             const auto& items = As<RListBox>(control).GetItems();
             return items[0]->GetCheck() == RCheckBoxState::Grayed && !items[0]->isEnabled &&
                    items[1]->GetCheck() == RCheckBoxState::On && items[1]->isEnabled;
         }},
        {"<treecontrol id='a'><item><item text='1' selected='1'/><item text='2' selected='1'/></item>"
         "</treecontrol>",
         [](RControl& control) { return As<RTreeControl>(control).GetSelectedItem()->GetText() == "2"; }},
        {"<treecontrol id='a'/>",
         [](RControl& control) { return As<RTreeControl>(control).GetRoot() != nullptr; }},
        {"<tabset id='a'><items><item text='1'/><item text='2' size='50'/></items></tabset>",
         [](RControl& control) { return As<RTabSet>(control).GetItemCount() == 2; }},
    };
    for (const auto& [element, holds] : cases) {
        Show(std::string("<window><vertical>") + element + "</vertical></window>");
        EXPECT_TRUE(holds(Get("a"))) << element;
        EXPECT_EQ(TakeRemarks(), "") << element;
    }
}

TEST_F(RWindowDescriptionTest, MenusCanHaveSubmenus) {
    Show(R"(<window><top><menubar id="bar"><item text="File" selected="1" columncount="2" minvisiblerows="5"
                    itemheight="60" itemchecks="1">
                <item text="Load" id="4"/>
                <item text="Recent" id="5"><item text="Dub" id="6"/></item>
            </item></menubar></top></window>)");
    EXPECT_EQ(TakeRemarks(), "");
    int64_t chosen = 0;
    bool isChecked = false;
    auto& bar = Get<RMenuBar>("bar");
    bar.onMenu.Connect(&bar, [&](RMenuBar&, const ROnMenuParams& params) {
        const auto& item = dynamic_cast<RMenuItem&>(*params.item);
        chosen = item.value;
        isChecked = item.isChecked;
    });
    const auto open = [&] {
        user.Advance(1000);
        user.Click(bar.GetScreenPosition() + bar.GetItemRect(0).Corner() + RPoint{3, 3});
    };
    open();
    const auto& menu = dynamic_cast<RMenu&>(*RWindow::GetAll().at(1));
    EXPECT_EQ(menu.minimalColumns, 2);
    EXPECT_GE(menu.GetSize().height,
              5 * RStyle::GetDefault().GetStdSpace(RStdSpace::DefaultListBoxItemHeight));
    EXPECT_EQ(menu.GetItemRect(0).Height(), 60);
    for (const int32_t key : {RKey::Right, RKey::Enter})
        user.Key(key);
    EXPECT_EQ(chosen, 6);
    for (const bool isOn : {true, false}) {
        open();
        user.Key(RKey::Home);
        user.Key(RKey::Enter);
        EXPECT_EQ(chosen, 4);
        EXPECT_EQ(isChecked, isOn);
    }
}

TEST_F(RWindowDescriptionTest, ReportsMistakesInTheDescription) {
    const struct {
        const char* description;
        const char* remark;
    } cases[] = {
        {"<window><buton/></window>", "/window: Unknown elements: buton.\n"},
        {"<window><top><edit/><edit><control color='red' size='3'/></edit></top></window>",
         "/window/top/edit[2]/control: Unknown attributes: color, size. Its own are: id.\n"},
        {"<window><listbox><items/></listbox></window>",
         "/window/listbox: Unknown elements: items. Its own are: item.\n"},
        {"<window tabstop='true'/>", "/window/@tabstop: \"true\" is no whole number.\n"},
        {"<window minclientsizex='99999999999'/>",
         "/window/@minclientsizex: 99999999999 is too much; 10000 is the limit.\n"},
        {"<window captiontype='huge'/>",
         "/window/@captiontype: \"huge\" is unknown. There are: none, small, normal, large.\n"},
        {"<window help='a &lt; b'/>",
         "/window/@help: Invalid file contents. Invalid character found where attribute expected.\n"},
        {"<window><button>Ok</button></window>", "/window/button: The text \"Ok\" stands in no attribute.\n"},
        {"<window><splitter><edit/><edit/></splitter></window>",
         "/window/splitter: It has more controls than panes.\n"},
        {"<window><vertical><edit/></vertical><bottom><button/></bottom></window>",
         "/window/bottom: The layouts before it leave no room.\n"},
        {"<window><edit/><edit/><edit/></window>",
         "/window/edit[2]: It lies over the one before it. A \"vertical\" around both places them.\n"},
        {"<window><top><edit/><left><edit/></left></top></window>",
         "/window/top/left: It stands behind the layout around it. A \"container\" keeps it inside.\n"},
        {"<window><container caption='Echo'/></window>",
         "/window/container: Its caption can't be seen. The controltype \"panel\" has room for one.\n"},
        {"<window><knob><value type='int' max='9' value='12'/></knob></window>",
         "/window/knob/value: It begins outside of its limits, which are 0 and 9.\n"},
        {"<window><knob><value type='float' min='low'/></knob></window>",
         "/window/knob/value/@min: \"low\" is no number.\n"},
        {"<window><knob><value type='language' value='Latein'/></knob></window>",
         "/window/knob/value: It has no entry \"Latein\".\n"},
    };
    for (const auto& [description, remark] : cases) {
        Show(description);
        EXPECT_EQ(TakeRemarks(), remark);
    }
}

TEST_F(RWindowDescriptionTest, AnUnknownTypeOfAValueIsReportedWithAllKnownOnes) {
    Show("<window><knob><value type='money' max='9'/></knob></window>");
    ASSERT_EQ(remarks.size(), 1u);
    EXPECT_TRUE(remarks[0].text.ConvertToUTF8().starts_with(
        "There is no type \"money\". There are: int, int32, int64, "));
}

TEST_F(RWindowDescriptionTest, ReportsTheElementThatFails) {
    const struct {
        const char* description;
        const char* place;
        const char* message;
        int32_t code = RException::General;
    } cases[] = {
        {"<window><top><panel layoutplacement='above'/></top></window>", "/window/top/panel",
         "Invalid RAlignment identifier to parse (above)."},
        {"<window><corner><edit/></corner></window>", "/window/corner/edit",
         "Could not find required attribute (target)."},
        {"<window><corner><edit target='middle'/></corner></window>", "/window/corner/edit",
         "Invalid target for corner layout."},
        {"<window><comboedit><items><item/></items></comboedit></window>", "/window/comboedit/items/item",
         "Could not find required attribute (text)."},
        {"<window><knob><value/></knob></window>", "/window/knob/value",
         "Could not find required attribute (type)."},
        {"<window><static stml='&lt;b'/></window>", "/window/static",
         "Invalid file contents. Invalid character found where attribute expected.", RException::InvalidData},
    };
    for (const auto& [description, place, message, code] : cases) {
        RWindow target(nullptr, "window", {});
        const auto load = [&] { RLoadDescription(target, Parse(description), remarks); };
        EXPECT_EQ(MessageOf(load, code), message);
        ASSERT_FALSE(remarks.empty());
        EXPECT_EQ(remarks.back().path, place);
        remarks.clear();
    }
}

TEST_F(RWindowDescriptionTest, TheReportOnADamagedFileNamesTheLastValidElement) {
    const RString path = disk / "window.xml";
    RFile::Save(path, [](RStream& file) { file.WriteText("<window><top><edit/></left></window>"); });
    RXMLItem description;
    MessageOf([&] { RReadDescription(path, description, remarks); }, RException::InvalidData);
    ASSERT_EQ(remarks.size(), 1u);
    EXPECT_EQ(remarks[0].path, "/window/top/edit");
}

TEST_F(RWindowDescriptionTest, RefusesDescriptionsThatAreTooLarge) {
    std::string deep;
    for (int level = 0; level < 40; ++level)
        deep = "<panel>" + deep + "</panel>";
    std::string wide;
    for (int index = 0; index < 3000; ++index)
        wide += "<edit/>";
    const std::string large = "<panel minclientsizex='10000' minclientsizey='10000'/>";
    const auto nest = [](const std::string& begin, const std::string& end) {
        std::string inner = "<control minclientsizey='10000' layoutratioy='1'/>";
        for (int level = 0; level < 4; ++level)
            inner = "<panel layoutratioy='1'>" + begin + inner + "<edit layoutratioy='10000'/>" + end +
                    "</panel>";
        return "<top><edit/></top>" + begin + inner + end;
    };
    const std::string column = nest("<vertical>", "</vertical>");
    const std::string grid = nest("<grid verticalfill='1'>", "</grid>");
    for (const std::string& description : {deep, wide, large, column, grid})
        EXPECT_NE(MessageOf([&] { Show("<window>" + description + "</window>"); }), "nothing thrown");
}

TEST_F(RWindowDescriptionTest, APartOfAnOpenWindowCanBeDescribed) {
    Show("<window><vertical><panel id='page'/></vertical></window>");
    const RSize before = window->GetSize();
    RLoadDescription(Get("page"), Parse("<panel><vertical><edit id='a' text='Dub'/></vertical></panel>"),
                     remarks);
    EXPECT_GT(Get("a").GetSize().height, 10);
    EXPECT_TRUE(Get("a").IsShown());
    EXPECT_GE(window->GetSize().height, before.height);
}

TEST_F(RWindowDescriptionTest, AScrollerHasTheScrollBarsOfItsDescription) {
    Show("<window/>");
    auto& scroller = window->Add<RScroller>("modules");
    RLoadDescription(scroller, Parse("<scroller hscrollbar='1' vscrollbar='0'/>"), remarks);
    EXPECT_TRUE(scroller.horizontalBar.IsVisible());
    EXPECT_FALSE(scroller.verticalBar.IsVisible());
    EXPECT_EQ(TakeRemarks(), "");
}

// A description can switch that off.
TEST_F(RWindowDescriptionTest, OpensAsItsUserHasLeftIt) {
    for (const auto& [attribute, text] : {std::pair("", "Dub"), {" autosavestate='0'", "Tape"}}) {
        const std::string description =
            std::string("<window id='w'") + attribute + "><top><edit id='a' text='Tape'/></top></window>";
        Show(description);
        Get<REdit>("a").SetText("Dub");
        window->CloseWindow();
        Show(description);
        EXPECT_EQ(Get<REdit>("a").GetText(), text);
        window->CloseWindow();
    }
}

TEST_F(RWindowDescriptionTest, AColorButtonLetsTheUserChooseAColor) {
    Show("<window><top><colorselectbutton id='a' color='010203'/></top></window>");
    auto& button = Get<RColorButton>("a");
    int32_t changes = 0;
    button.onChange.Connect(&button, [&](RColorButton&) { ++changes; });
    const auto choose = [&](const std::function<void(RWindow&)>& answer) {
        user.Later([&] { answer(*RWindow::GetAll().back()); });
        Click(button);
        user.Settle();
    };
    choose([&](RWindow& dialog) {
        dynamic_cast<RColorEditor&>(*Find(dialog, "editor")).EnterText("FF8000");
        Click(*Find(dialog, "okbutton"));
    });
    EXPECT_EQ(button.GetColor(), (RColor{0, 128, 255, 255}));
    EXPECT_EQ(changes, 2);
    choose([&](RWindow&) { window.reset(); });
}

TEST_F(RWindowDescriptionTest, AColorEditorHasPresetsOfItsOwn) {
    Show("<window><coloreditor id='a' clientlayout='1'/></window>");
    const std::vector<RButton*> buttons = Get("a").GetCaptionButtons();
    ASSERT_EQ(buttons.size(), 6);  // copy, paste, random, presets, previous, next
    buttons[3]->Click({});
    user.Settle();
    EXPECT_EQ(window->GetOwnedWindows().size(), 1);
    window.reset();  // with the presets open
}

// Other editors show a waveform of the program, which saves it itself.
TEST_F(RWindowDescriptionTest, AnEditorRemembersItsOwnWaveform) {
    const auto save = [&] {
        RXMLItem state;
        window->SaveState(state);
        return state;
    };
    const auto getShape = [](const RXMLItem& state) {
        return state.GetRequiredSubItem("a")->GetRequiredSubItem("value")->GetAttribute("value");
    };
    Show("<window><signalgeneratoreditor id='a' type='Saw' clientlayout='1'/></window>");
    const RXMLItem saw = save();
    Show("<window><signalgeneratoreditor id='a' type='Sine' clientlayout='1'/></window>");
    EXPECT_NE(getShape(save()), getShape(saw));
    window->LoadState(saw);
    EXPECT_EQ(getShape(save()), getShape(saw));

    // Old files spell the type like this.
    Show("<window><signalgeneratoreditor id='a' type='Exponencial' clientlayout='1'/></window>");
    EXPECT_EQ(getShape(save()), "0");
}
