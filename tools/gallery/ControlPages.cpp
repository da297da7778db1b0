#include "Pages.h"

#include "gui/controls/RPanel.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/displays/RColorBox.h"
#include "gui/controls/displays/RPanelGradient.h"
#include "gui/controls/displays/RProgressBar.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/edits/RKeyboardControl.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/controls/menus/RComboEdit.h"
#include "gui/controls/menus/RMenuBar.h"
#include "gui/controls/scrolling/RScroller.h"
#include "gui/controls/scrolling/RZoomer.h"
#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RKnob.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/controls/values/RValueButton.h"
#include "values/RUnitText.h"
#include "values/RValueChoice.h"
#include "values/RValueNumber.h"

namespace {

void FillText(RControl& page) {
    auto& text = page.Add<RStatic>(
        "text",
        RSTML::MakeContent(
            "<center><l1>Marked-up text</l1><justify>It can be <b>bold</b>, <i>italic</i>, <s>small</s>, "
            "<cred>red</cred> and <ci>inverse</ci>, has pictures <img icon=ok> in its lines, and is "
            "justified "
            "as long as it goes on.<hline>"
            "<li>An item of a list that is long enough to need a second line of its own in most windows</li>"
            "<li size=1>and another one</li>"
            "<tr border=1 cellspaces=2><td fill=80c0ff width=30%>filled</td><td invert=1>inverted</td>"
            "<td fillalpha=30 valign=center>shaded</td></tr>"
            "<tr height=20><td width=60>Level</td><td><indicator width=100% height=14 value=0.6 middle=0.2 "
            "color=40a040></td></tr>"));
    text.isPlastic = true;
    text.sizing.isScreenShaped = true;
    page.AddLayout<RLayoutVertical>().AddControl(text);
}

void FillButtons(RControl& page) {
    auto& grid = page.AddLayout<RLayoutGrid>(2);
    const auto add = [&]<class T>(T& control) -> T& {
        grid.AddControl(control);
        return control;
    };
    add(page.Add<RButton>("button", RContentDataRef::FromText("Button")));
    add(page.Add<RButton>("disabled", RContentDataRef::FromText("Disabled"))).SetEnabled(false);
    auto& switchable = add(page.Add<RButton>("switch", RContentDataRef::FromText("Off")));
    switchable.isSwitchable = true;
    switchable.SetSwitchedContent(RContentDataRef::FromText("On"));
    auto& plain = add(page.Add<RButton>("plain", RContentDataRef::FromText("Without a background")));
    plain.isSwitchable = true;
    plain.SetControlType(RControlType::NoBackground);
    add(page.Add<RRepeaterButton>("repeater", RContentDataRef::FromText("Repeats")));
    add(page.Add<RButtonWithInfo>("info", RString("Duplicate"), RString("Makes a copy of the band"),
                                  RStdIcon::Duplicate));
    add(page.Add<RCheckBox>("check", RContentDataRef::FromText("Two states"), RCheckBoxState::On));
    add(page.Add<RCheckBox>("grayed", RContentDataRef::FromText("Three states"), RCheckBoxState::Grayed))
        .hasThreeStates = true;

    auto& group = Keep<RCheckBoxGroup>(page);
    group.Add(add(page.Add<RCheckBoxWithInfo>("serial", RString("Serial"), RString("one after the other"),
                                              RCheckBoxState::On)));
    group.Add(add(page.Add<RCheckBoxWithInfo>("parallel", RString("Parallel"), RString("side by side"))));
}

std::shared_ptr<RValue> MakeVolume(double gain) {
    auto value = std::make_shared<RValueNumber<double>>(gain, 0.0, 1.0);
    value->toText = RUnit::Volume.toText;
    value->fromText = RUnit::Volume.fromText;
    return value;
}

void FillValues(RControl& page) {
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Knobs, REditorMode::Buttons})
        RCreateValueControl(page, mode, RContentDataRef::FromText("Feedback"), RGetEnumName(mode),
                            MakeVolume(0.6));
    const auto add = [&](const RString& label, RControl& control) {
        RAddLabeledChild(page, RContentDataRef::FromText(label), control);
    };
    RStringList routings;
    for (const char* const name : {"Serial", "Parallel", "Ping-pong"})
        routings.Append(RString::FromStaticText(name));
    add("Routing", page.Add<RSwitcher>("switcher", std::make_shared<RValueList>(1, routings)));
    add("Choices", page.Add<RValueButton>("choices", std::make_shared<RValueList>(0, routings)));
    add("Interval", page.Add<RTracker>("interval", MakeVolume(0.2), MakeVolume(0.7)));
    add("Rotator", page.Add<RRotator>("rotator", MakeVolume(0.5)));
}

void FillDisplays(RControl& page) {
    auto& column = page.AddLayout<RLayoutVertical>();
    const auto add = [&]<class T>(T& control) -> T& {
        column.AddControl(control);
        return control;
    };
    const RContentDataRef title({.text = RString("A title"), .border = RPoint{8, 8}});
    add(page.Add<RPanelGradientBlack>("title", title)).layoutRatio.y = 0;
    auto& shaded = add(page.Add<RPanelGradient>("shaded", title));
    shaded.layoutRatio.y = 0;
    shaded.top.brightness = 0.6f;
    shaded.topLine = shaded.bottomLine = {.color = RStdColor::Shape};
    for (const double value : {0, 1, 42, 100})
        add(page.Add<RProgressBar>()).SetValue(value);
    auto& box = add(page.Add<RColorBox>("box", RContentDataRef::FromText("A coloured box", 25)));
    box.color = RStdColor::Blue;
    box.cornerRadius = 6;
    box.inset = 2;
    add(page.Add<RStaticMultiLine>("lines", RString("A text that wraps when it does not fit into one line of "
                                                    "the window, and takes the height that it needs then.")));
}

void FillTabs(RControl& page) {
    constexpr const char* names[] = {"Normal", "Follower", "Envelope", "Random", "Pitch"};
    auto& fitting = page.Add<RTabSet>("fitting", true);
    auto& scrolling = page.Add<RTabSet>("scrolling");
    auto& flat = page.Add<RTabSet>("flat", true);
    flat.SetControlType(RControlType::NoBackground);
    auto& top = page.AddLayout<RLayoutGrid>(1);
    for (RTabSet* const tabs : {&fitting, &scrolling, &flat})
        top.AddControl(*tabs);

    RStringList slots;
    for (char16_t slot = u'A'; slot <= u'H'; ++slot)
        slots.Append(RString::FromChar(slot));
    for (const bool hasGradient : {false, true}) {
        auto& selector = page.Add<RSelector>({}, std::make_shared<RValueList>(2, slots));
        selector.hasGradient = hasGradient;
        selector.minimalClientSize.height = 24;
        selector.layoutRatio.y = 0;
        top.AddControl(selector);
    }

    auto& pages = page.AddLayout<RLayoutSwitch>();
    for (const char* const name : names) {
        const auto content = RContentDataRef::FromText(RString::FromStaticText(name));
        auto& shown = page.Add<RButton>({}, content);
        pages.AddControl(shown);
        fitting.AddTab(content, &shown);
        flat.AddTab(content);
        for (int i = 0; i < 3; ++i)
            scrolling.AddTab(content);
    }
    fitting.BindTabFlag(1, &Keep<bool>(page, true));
}

void FillSplitter(RControl& page) {
    auto& splitter = page.Add<RSplitter>("splitter");
    splitter.SetGridSize(2, 2);
    for (const RPoint pane : {RPoint{0, 0}, RPoint{1, 0}, RPoint{0, 1}, RPoint{1, 1}}) {
        auto& panel = splitter.Add<RPanel>();
        panel.minimalClientSize = {60, 40};
        splitter.SetPaneControl(pane, &panel);
    }
    splitter.minimalClientSize = {300, 200};
    page.AddLayout<RLayoutVertical>().AddControl(splitter);
}

void FillScrolling(RControl& page) {
    auto& grid = page.AddLayout<RLayoutGrid>(2);
    auto& scroller = page.Add<RScroller>({}, RStretch{true, true});
    scroller.minimalClientSize = {180, 110};
    auto& column = scroller.contents.AddLayout<RLayoutVertical>();
    for (int32_t index = 0; index < 10; ++index)
        column.AddControl(scroller.contents.Add<RButton>(
            {}, RContentDataRef::FromText(RString("A button that is wider than the view around it"))));
    grid.AddControl(scroller);
    auto& zoomer = page.Add<RZoomer>({}, RAxis::Horizontal);
    zoomer.ZoomIn();
    grid.AddControl(zoomer);
}

void FillEdits(RControl& page) {
    auto& grid = page.AddLayout<RLayoutGrid>(2);
    const auto add = [&](const RString& label, const RString& text) -> REdit& {
        auto& edit = page.Add<REdit>({}, text);
        RAddLabeledChild(page, RContentDataRef::FromText(label), edit);
        return edit;
    };
    add("Edit", "My echo").SelectAll();
    add("Long text", "A text that is much longer than the field in which it stands, and scrolls");
    add("Secret", "password").SetMaskCharacter(u'\u25CF');
    add("Centred", "Centred").SetCenterText(true);
    add("Placeholder", {}).placeholder = "Not required";
    add("Disabled", "Disabled").SetEnabled(false);
    add("Read only", "Can be copied").SetReadOnly(true);
    auto& note =
        page.Add<RMultiLineEdit>("note", RString("A note of several lines, which wrap where they end.\n\n"
                                                 "It scrolls when there are more than can be seen."));
    note.rows = 4;
    RAddLabeledChild(page, RContentDataRef::FromText("Note"), note);
    auto& keyboard = RKeyboardControl::CreateForEdit(note, page);
    grid.AddControl(keyboard);
    grid.SetColumnSpan(keyboard, 2);
}

void FillMenu(RMenu& menu) {
    menu.AddItem("Copy", RStdIcon::ClipboardCopy, 1);
    menu.AddItem("Paste", RStdIcon::ClipboardPaste, 2).isEnabled = false;
    menu.AddSeparator();
    menu.AddCheck("Sliders", true, 3);
    menu.AddCheck("Knobs", false, 4);
    RMenu& presets = menu.AddSubmenu("Presets", RStdIcon::Directory);
    presets.AddItem("Settings", "Displays what decides on quality and speed.", RStdIcon::Process, 5);
    presets.AddItem("Style", "Shows how the plug-in looks.", RStdIcon::Eye, 6);
    presets.AddSubmenu("More").AddItem(RContentDataRef::FromText("<Name of a preset>"));
}

void FillMenus(RControl& page) {
    auto& bar = page.Add<RMenuBar>("bar");
    FillMenu(bar.AddMenu("File"));
    FillMenu(bar.AddMenu("Edit"));
    bar.AddItem(RContentDataRef::FromText("Disabled")).isEnabled = false;
    bar.AddItem(RContentDataRef::FromText("Help"));
    page.AddLayout<RLayoutTop>().AddControl(bar);

    page.AddLayout<RLayoutGrid>(2);
    auto& combo = page.Add<RComboEdit>("combo", RString("Tape"));
    RStringList texts;
    for (const char* const name : {"Tape", "Digital", "Bucket brigade"})
        texts.Append(RString::FromStaticText(name));
    combo.SetItems(texts);
    RAddLabeledChild(page, RContentDataRef::FromText("Name"), combo);
}

constexpr Page pages[] = {{"text", FillText},         {"buttons", FillButtons},     {"values", FillValues},
                          {"edits", FillEdits},       {"displays", FillDisplays},   {"tabs", FillTabs},
                          {"splitter", FillSplitter}, {"scrolling", FillScrolling}, {"menus", FillMenus}};

}  // namespace

std::span<const Page> GetControlPages() {
    return pages;
}
