#include "gui/styles/RStyleTextures.h"

#include "foundation/RException.h"
#include "gui/controls/RControl.h"

namespace {

template <class T>
T Read(const RStylePackageReader& source, const RString& name) {
    return T(source, *source.GetDefinition().GetRequiredSubItem(name));
}

// For elements that a style may omit: returns `fallback` then.
template <class T>
T Read(const RStylePackageReader& source, const RString& name, const T& fallback) {
    const RXMLItem* const item = source.GetDefinition().FindSubItem(name);
    return item ? T(source, *item) : fallback;
}

// A damaged dial counts as omitted, so that the rest of the style can still be used.
RRotatorTexture ReadDial(const RStylePackageReader& source, const RString& name) {
    try {
        return Read(source, name, RRotatorTexture());
    } catch (const RException&) {
        return {};
    }
}

}  // namespace

RTexturedStyle::Textures::Textures(const RStylePackageReader& source, RStyleBasics& basics)
    : window(Read<RWindowTexture>(source, "window")),
      panel(Read<RWindowTexture>(source, "panel")),
      control(Read<RWindowTexture>(source, "control")),
      edit(Read<RWindowTexture>(source, "edit")),
      menu(Read<RWindowTexture>(source, "menu")),
      button(Read<RButtonTexture>(source, "button")),
      captionButton(Read<RButtonTexture>(source, "captionbutton")),
      checkBox(Read<RCheckBoxTexture>(source, "checkbox")),
      radioButton(Read(source, "radiobutton", checkBox)),
      tracker(Read<RTrackerTexture>(source, "tracker")),
      progressBar(Read<RTrackerTexture>(source, "progressbar")),
      rotator(ReadDial(source, "rotator")),
      knob(ReadDial(source, "knob")),
      horizontalScrollBar(Read<RScrollBarTexture>(source, "hscrollbar")),
      verticalScrollBar(Read<RScrollBarTexture>(source, "vscrollbar")),
      tabSet(Read<RBarTexture>(source, "tabset")),
      menuBar(Read<RBarTexture>(source, "menubar")),
      listItem(Read<RItemTexture>(source, "listcontrol")),
      menuItem(Read<RItemTexture>(source, "menu")),
      splitter(Read<RSplitterTexture>(source, "splitter")),
      tree(Read<RTreeTexture>(source, "treecontrol")) {
    const RXMLItem& marks = *source.GetDefinition().GetRequiredSubItem("controlcheckbox");
    for (const RCheckBoxState state : {RCheckBoxState::Off, RCheckBoxState::On, RCheckBoxState::Grayed})
        itemMarks[state] = source.LoadStyleImage(marks.GetRequiredAttribute("icon" + RGetEnumName(state)),
                                                 RStylePackageReader::Proportions::Fixed);
    RReadNumber(marks, "alpha", itemMarkAlpha);

    using enum RControlType;
    frames[Window] = &window;
    frames[Panel] = &panel;
    frames[Control] = frames[ListBox] = frames[TreeControl] = &control;
    frames[Edit] = frames[Switcher] = &edit;
    frames[Menu] = &menu;
    for (size_t i = 0; i < frames.size(); ++i)
        if (const RWindowTexture* const frame = frames.at(i)) backgrounds.at(i) = &frame->image;
    backgrounds[Button] = &button.image;
    backgrounds[CaptionButton] = &captionButton.image;
    backgrounds[CheckBox] = &checkBox.image;
    backgrounds[Tracker] = &tracker.image;
    backgrounds[ProgressBar] = &progressBar.image;
    backgrounds[Rotator] = &rotator.image;
    backgrounds[Knob] = &knob.image;
    backgrounds[HScrollBar] = &horizontalScrollBar.image;
    backgrounds[VScrollBar] = &verticalScrollBar.image;
    backgrounds[TabSet] = &tabSet.image;
    backgrounds[MenuBar] = &menuBar.image;

    for (const RControlType type : {Panel, Control, Edit, Menu, Button, CaptionButton, Tracker, ProgressBar,
                                    HScrollBar, VScrollBar, TabSet, MenuBar})
        basics.RaiseSizes(type, backgrounds[type]->GetRequiredSize());
    basics.RaiseSizes(TabSet, tabSet.item.GetRequiredSize());
    basics.RaiseSizes(MenuBar, menuBar.item.GetRequiredSize());
    // A knob is as large as the picture of its value box, which surrounds both the dial and the value.
    if (knob.valueBox.GetSize() != RSize())
        basics.defaultSizes[Knob] = basics.minimalSizes[Knob] = knob.valueBox.GetSize();
}

const RCaptionTexture* RTexturedStyle::Textures::FindCaption(
    const RControl& captionedControl) const noexcept {
    const RWindowTexture* const frame = frames[captionedControl.GetControlType()];
    const RCaptionType type = captionedControl.GetCaptionType();
    if (!frame || type == RCaptionType::None || captionedControl.GetControlType() == RControlType::Switcher)
        return nullptr;
    return &frame->captions[type];
}
