#include "Pages.h"

#include "gui/controls/RButton.h"
#include "gui/controls/RCheckBox.h"
#include "gui/controls/RStatic.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RKnob.h"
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

    static RCheckBoxGroup group;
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

constexpr Page pages[] = {{"text", FillText}, {"buttons", FillButtons}, {"values", FillValues}};

}  // namespace

std::span<const Page> GetPages() {
    return pages;
}
