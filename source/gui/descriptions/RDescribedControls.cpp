#include "foundation/texts/RStringList.h"
#include "gui/controls/RPanel.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/displays/RProgressBar.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/menus/RComboEdit.h"
#include "gui/controls/scrolling/RZoomer.h"
#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/controls/values/RKnob.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/descriptions/RDescribedKinds.h"

namespace {

// --- Contents --------------------------------------------------------------------------------------------

constexpr RDescribedKey<RContentData> contentKeys[] = {
    {"font", RSet<&RContentData::font>},
    {"alignment", RSet<&RContentData::alignment>},
    {"spacebetweentextandbitmap", RSet<&RContentData::imageSpace>}};

void SetMarkup(RContentData& content, const RString& markup) {
    const bool isSingleLine = content.textFlags & RTextFlags::SingleLine;
    content = {.object = std::make_shared<RSTML>(markup, isSingleLine),
               .border = content.border,
               .alignment = content.alignment};
}

void ReadLabel(RControlContent& control, RDescribedElement& element) {
    RReadControl(control, element);
    RContentDataRef content = control.RControlContent::GetContent();
    RReadContent(content.Change(), element);
    control.RControlContent::SetContent(std::move(content));  // keeps the alignment, even of a button
}

// --- Buttons ---------------------------------------------------------------------------------------------

constexpr RDescribedKey<RButton> buttonKeys[] = {
    {"switchable", RSet<&RButton::isSwitchable>},
    {"unswitchable", RSet<&RButton::canBeUnswitched>},
    {"switched", RSet<&RButton::SetSwitched>},
    {"switchedvalue", RSet<&RButton::switchedValue>, INT32_MAX},
    {"unswitchedvalue", RSet<&RButton::unswitchedValue>, INT32_MAX},
    {"modalvalue", RSet<&RButton::modalValue>},
    {"showbackground", [](RButton& button, const RDescribedValue& value) {
         button.SetControlType(value.To<bool>() ? RControlType::Button : RControlType::NoBackground);
     }}};

void SetState(RCheckBox& box, const RDescribedValue& value) {
    box.SetState(static_cast<RCheckBoxState>(std::max(value.To<int32_t>(), 0)));
}
constexpr RDescribedKey<RCheckBox> checkBoxKeys[] = {
    {"threestate", RSet<&RCheckBox::hasThreeStates>}, {"default", SetState, 2}, {"check", SetState, 2}};

void ReadCheckBox(RCheckBox& box, RDescribedElement& element) {
    ReadLabel(box, element);
    element.Read(box, checkBoxKeys);
}

// --- Texts -----------------------------------------------------------------------------------------------

RControl& MakeStatic(RControl& parent, RDescribedElement& element) {
    return parent.Add<RStatic>(element.GetText("id"), RContentDataRef::FromText({}));
}

RControl& MakeMultiLineStatic(RControl& parent, RDescribedElement& element) {
    return parent.Add<RStaticMultiLine>(element.GetText("id"), RString());
}

void SetMask(REdit& edit, const RDescribedValue& value) {
    const auto text = value.To<RString>();
    if (!text.IsEmpty()) edit.SetMaskCharacter(text[0]);
}

void SetFilter(REdit& edit, const RDescribedValue& value) {
    const auto name = value.To<RString>();
    if (name.EqualsNoCase("int")) return edit.SetFilter(RCharFilter::IntegerFilter);
    if (name.EqualsNoCase("float")) return edit.SetFilter(RCharFilter::FloatFilter);
    edit.SetFilter(RCharFilter::AllFilter);
}

constexpr RDescribedKey<REdit> editKeys[] = {{"wraplines", RSet<&REdit::SetWrapLines>},
                                             {"readonly", RSet<&REdit::SetReadOnly>},
                                             {"multiline", RSet<&REdit::SetMultiLine>},
                                             {"centertext", RSet<&REdit::SetCenterText>},
                                             {"maxlength", RSet<&REdit::SetMaxLength>, INT32_MAX},
                                             {"text", RSet<&REdit::SetText>},
                                             {"cursorpos", RSet<&REdit::SetCaretPosition>, INT32_MAX},
                                             {"showchar", SetMask},
                                             {"filter", SetFilter}};

void ReadEdit(REdit& edit, RDescribedElement& element) {
    RReadControl(edit, element);
    element.Read(edit, editKeys);
    const REdit::Range selected = edit.GetSelectedRange();
    const auto start = element.Find("selectionstart", INT32_MAX);
    const auto end = element.Find("selectionend", INT32_MAX);
    if (start || end)
        edit.SetSelection(start ? start->To<int32_t>() : selected.begin,
                          end ? end->To<int32_t>() : selected.end);
}

void ReadComboEdit(RComboEdit& edit, RDescribedElement& element) {
    ReadEdit(edit, element);
    RStringList texts;
    element.ReadParts("items", [&](RDescribedElement& items) {
        items.ReadParts("item",
                        [&](RDescribedElement& item) { texts.push_back(item.GetRequiredText("text")); });
    });
    edit.SetItems(texts);
}

// --- Values ----------------------------------------------------------------------------------------------

void ReadValue(RControlValue& control, RDescribedElement& element) {
    RReadControl(control, element);
    const std::shared_ptr<RValue> value = RMakeDescribedValue(element, "value");
    control.SetValue(value, RMakeDescribedValue(element, "maxvalue"));
}

void ReadTracker(RTracker& tracker, RDescribedElement& element) {
    ReadValue(tracker, element);
    if (tracker.GetMaximum()) tracker.hasValueBox = false;
}

void ReadKnob(RKnob& knob, RDescribedElement& element) {
    ReadValue(knob, element);
    RContentDataRef title;
    RReadContent(title.Change(), element);
    knob.SetTitle(title);
}

RControl& MakeProgressBar(RControl& parent, RDescribedElement& element) {
    return parent.Add<RProgressBar>(element.GetText("id"), element.Get("mmin", 0.0),
                                    element.Get("mmax", 100.0));
}

void ReadProgressBar(RProgressBar& bar, RDescribedElement& element) {
    RReadControl(bar, element);
    bar.SetValue(element.Get("value", 0.0));
}

// --- Scrolling -------------------------------------------------------------------------------------------

RAxis GetOrientation(RDescribedElement& element) {
    return element.Get("vertical", true) ? RAxis::Vertical : RAxis::Horizontal;
}

RControl& MakeScrollBar(RControl& parent, RDescribedElement& element) {
    return parent.Add<RScrollBar>(element.GetText("id"), GetOrientation(element));
}
constexpr RDescribedKey<RScrollRange> scrollKeys[] = {{"mmin", RSet<&RScrollRange::minimum>, INT32_MAX},
                                                      {"mmax", RSet<&RScrollRange::maximum>, INT32_MAX},
                                                      {"pagesize", RSet<&RScrollRange::page>, INT32_MAX},
                                                      {"increase", RSet<&RScrollRange::step>, INT32_MAX},
                                                      {"position", RSet<&RScrollRange::position>, INT32_MAX}};

void ReadScrollBar(RScrollBar& bar, RDescribedElement& element) {
    RReadControl(bar, element);
    RScrollRange range{.minimum = 0, .maximum = 100, .page = 10, .step = 1, .position = 0};
    element.Read(range, scrollKeys);
    bar.SetRange(range);
}

RControl& MakeZoomer(RControl& parent, RDescribedElement& element) {
    RZoomer::Limits limits{element.Get("mmin", 0.0), element.Get("mmax", 1.0),
                           element.Get("minpagesize", 0.1)};
    if (limits.maximum < limits.minimum) {
        element.Remark("The maximum is below the minimum.");
        limits.maximum = limits.minimum;
    }
    return parent.Add<RZoomer>(element.GetText("id"), GetOrientation(element), limits);
}

void ReadZoomer(RZoomer& zoomer, RDescribedElement& element) {
    RReadControl(zoomer, element);
    zoomer.SetView(element.Get("position", zoomer.GetPosition()), element.Get("pagesize", zoomer.GetPage()));
}

// --- Controls that contain others ------------------------------------------------------------------------

void ReadTabSet(RTabSet& tabs, RDescribedElement& element) {
    RReadControl(tabs, element);
    tabs.SetFitAllButtons(element.Get("fitallbuttons", false));
    element.ReadParts("items", [&](RDescribedElement& items) {
        items.ReadParts("item", [&](RDescribedElement& item) {
            RContentDataRef content = RContentDataRef::FromText({});
            RReadContent(content.Change(), item);
            tabs.AddTab(content, nullptr, item.Get("size", 0));
        });
    });
}

// The controls inside fill the panes row by row.
void ReadSplitter(RSplitter& splitter, RDescribedElement& element) {
    RReadControl(splitter, element);
    if (const auto background = element.Find("background"))
        splitter.SetControlType(background->To<bool>() ? RControlType::Control : RControlType::NoBackground);
    const auto readCount = [&](const char* key) {
        const auto count = element.Find(key, 32);
        return count ? std::max(count->To<int32_t>(), 1) : 1;
    };
    const int32_t columns = readCount("columns");
    const int32_t rows = readCount("rows");
    splitter.SetGridSize(columns, rows);
    RPoint pane;
    for (RControl* const child : splitter.GetChildren()) {
        if (pane.y == rows) return element.Remark("It has more controls than panes.");
        splitter.SetPaneControl(pane, child);
        if (++pane.x == columns) pane = {0, pane.y + 1};
    }
}

}  // namespace

void RReadButton(RButton& button, RDescribedElement& element) {
    ReadLabel(button, element);
    element.Read(button, buttonKeys);
}

void RReadContent(RContentData& content, RDescribedElement& element) {
    if (const auto markup = element.Find("stml")) {
        SetMarkup(content, markup->To<RString>());
    } else {
        if (const auto text = element.Find("text")) content.text = text->To<RString>();
        if (const auto icon = element.Find("icon"))
            content.image = icon->To<RStdIcon>();
        else if (const auto bitmap = element.Find("bitmap"))
            content.image = bitmap->To<RStdBitmap>();
    }
    element.Read(content, contentKeys);
    const auto x = element.Find("borderx");
    const auto y = element.Find("bordery");
    if (x || y) content.border = {x ? x->To<int32_t>() : 0, y ? y->To<int32_t>() : 0};
}

std::span<const RDescribedControl> RGetDescribedControls() {
    static constexpr RDescribedControl controls[] = {
        {"control", RMake<RControl>, RReadControl},
        {"panel", RMake<RPanel>, RReadControl},
        {"container", RMake<RPanel, false>, RReadControl},
        {"static", MakeStatic, RRead<ReadLabel>},
        {"multilinestatic", MakeMultiLineStatic, RRead<ReadLabel>},
        {"button", RMake<RButton>, RRead<RReadButton>},
        {"repeaterbutton", RMake<RRepeaterButton>, RRead<RReadButton>},
        {"checkbox", RMake<RCheckBox>, RRead<ReadCheckBox>},
        {"edit", RMake<REdit>, RRead<ReadEdit>},
        {"multilineedit", RMake<RMultiLineEdit>, RRead<ReadEdit>},
        {"comboedit", RMake<RComboEdit>, RRead<ReadComboEdit>},
        {"progressbar", MakeProgressBar, RRead<ReadProgressBar>},
        {"tracker", RMake<RTracker>, RRead<ReadTracker>},
        {"rotator", RMake<RRotator>, RRead<ReadValue>},
        {"knob", RMake<RKnob>, RRead<ReadKnob>},
        {"switcher", RMake<RSwitcher>, RRead<ReadValue>},
        {"scrollbar", MakeScrollBar, RRead<ReadScrollBar>},
        {"zoomer", MakeZoomer, RRead<ReadZoomer>},
        {"tabset", RMake<RTabSet>, RRead<ReadTabSet>},
        {"splitter", RMake<RSplitter>, RRead<ReadSplitter>}};
    return controls;
}
