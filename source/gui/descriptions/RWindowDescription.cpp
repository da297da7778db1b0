#include "gui/descriptions/RWindowDescription.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/controls/scrolling/RScroller.h"
#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/descriptions/RDescribedKinds.h"
#include "gui/forms/RRows.h"

namespace {

// --- Attributes of all controls --------------------------------------------------------------------------

// Parses the text right away, because otherwise mistakes would only show when the user presses F1.
void SetHelp(RControl& control, const RDescribedValue& value) {
    const auto markup = value.To<RString>();
    try {
        const RSTML text(markup);
        control.SetHelp(markup);
    } catch (const RException& failure) {
        value.Remark(failure.GetMessageText());
    }
}

constexpr RDescribedKey<RControl> controlKeys[] = {
    {"visible", RSet<&RControl::SetVisible>},
    {"controltype", RSet<&RControl::SetControlType>},
    {"enabled", RSet<&RControl::SetEnabled>},
    {"tabstop", RSet<&RControl::isTabStop>},
    {"font", RSet<&RControl::SetFont>},
    // In pixels at the style's normal size, like all other lengths.
    {"posx",
     [](RControl& control, const RDescribedValue& value) {
         control.positionInParent.x = control.GetStyle().ScaleX(value.To<int32_t>());
     }},
    {"posy",
     [](RControl& control, const RDescribedValue& value) {
         control.positionInParent.y = control.GetStyle().ScaleY(value.To<int32_t>());
     }},
    {"sizex",
     [](RControl& control, const RDescribedValue& value) {
         control.SetSize({control.GetStyle().ScaleX(value.To<int32_t>()), control.GetSize().height});
     }},
    {"sizey",
     [](RControl& control, const RDescribedValue& value) {
         control.SetSize({control.GetSize().width, control.GetStyle().ScaleY(value.To<int32_t>())});
     }},
    {"minclientsizex", RSet<&RControl::minimalClientSize, &RSize::width>},
    {"minclientsizey", RSet<&RControl::minimalClientSize, &RSize::height>},
    {"autodetectminimalsize",
     [](RControl& control, const RDescribedValue& value) {
         control.sizing.keepsMinimal = !value.To<bool>();
     }},
    {"overlaycontrol", RSet<&RControl::isOverlay>},
    {"adaptsize", RSet<&RControl::sizing, &RControl::Sizing::growsToPreferred>},
    {"plastic", RSet<&RControl::isPlastic>},
    {"plasticadaptsize", RSet<&RControl::sizing, &RControl::Sizing::isScreenShaped>},
    {"collapsable", RSet<&RControl::isCollapsible>},
    {"collapsed", RSet<&RControl::SetCollapsed>},
    {"layoutratiox", RSet<&RControl::layoutRatio, &RPoint::x>},
    {"layoutratioy", RSet<&RControl::layoutRatio, &RPoint::y>},
    {"layoutborderx", RSet<&RControl::layoutMargin, &RPoint::x>},
    {"layoutbordery", RSet<&RControl::layoutMargin, &RPoint::y>},
    {"layoutplacement", RSet<&RControl::layoutPlacement>},
    {"caption",
     [](RControl& control, const RDescribedValue& value) {
         control.SetCaption(value.To<RString>(), RCaptionType::Normal);
     }},
    {"captiontype", RSet<&RControl::SetCaptionType>},
    // The help button appears by itself if there is help for the control or for anything in it.
    {"showhelp",
     [](RControl& control, const RDescribedValue& value) { control.usesParentHelp = !value.To<bool>(); }},
    {"help", SetHelp},
    {"useparenthelp", RSet<&RControl::usesParentHelp>},
    {"enablesavestate", RSet<&RControl::savesState>},
    {"savesubcontrolstate", RSet<&RControl::savesStateOfChildren>}};

constexpr RDescribedKey<RWindow> windowKeys[] = {
    {"closeonescape", RSet<&RWindow::closesOnEscape>},
    {"movetoscreencenter", RSet<&RWindow::centersOnScreen>},
    {"savewindowpos", RSet<&RWindow::remembersPosition>},
    {"savewindowsize", RSet<&RWindow::remembersSize>},
    {"autosavestate", [](RWindow& window, const RDescribedValue& value) {
         if (!value.To<bool>()) window.SaveStateIn({});
     }}};

// No element creates a scroller, but a program may apply a description to one that it has made.
constexpr RDescribedKey<RScroller> scrollerKeys[] = {
    {"hscrollbar", RSet<&RScroller::horizontalBar, &RScrollBar::SetVisible>},
    {"vscrollbar", RSet<&RScroller::verticalBar, &RScrollBar::SetVisible>}};

// --- Child controls --------------------------------------------------------------------------------------

template <class Kind>
const Kind* FindKind(std::span<const Kind> kinds, const RString& name) {
    const auto found = std::find_if(kinds.begin(), kinds.end(), [&](const Kind& kind) {
        return name.EqualsNoCase(RString::FromStaticText(kind.name));
    });
    return found == kinds.end() ? nullptr : &*found;
}

const RDescribedControl* FindControlKind(const RString& name) {
    for (const auto& kinds : {RGetDescribedControls(), RGetDescribedLists(), RGetDescribedEditors()})
        if (const RDescribedControl* const kind = FindKind(kinds, name)) return kind;
    return nullptr;
}

// Anything that follows a layout that takes up all the remaining space is invisible.
void RemarkOnSpace(const RControl& parent, const RDescribedElement& element) {
    for (const auto& layout : parent.GetLayouts())
        if (dynamic_cast<const RLayoutClient*>(layout.get()) ||
            dynamic_cast<const RLayoutSwitch*>(layout.get()))
            return element.Remark("The layouts before it leave no room.");
}

// A single control needs neither a layout nor a position, but a second one would cover it.
void RemarkOnPosition(const RControl& child, RDescribedElement& element, int32_t& unplacedCount) {
    const bool isPlaced = child.isOverlay || dynamic_cast<const RSplitter*>(child.GetParent()) ||
                          element.FindCommon("posx") || element.FindCommon("posy");
    if (!isPlaced && ++unplacedCount == 2)
        element.Remark("It lies over the one before it. A \"vertical\" around both places them.");
}

void RemarkOnCaption(const RControl& control, const RDescribedElement& element) {
    const bool hasCaption = control.GetCaptionType() != RCaptionType::None && !control.GetCaption().IsEmpty();
    if (hasCaption && control.GetParent() && control.GetStyle().GetCaptionHeight(control) == 0)
        element.Remark("Its caption can't be seen. The controltype \"panel\" has room for one.");
}

// Other elements are read by the control itself, or are mistakes that lead to a remark at the end.
void MakeChildren(RControl& parent, RDescribedElement& element, bool areLaidOut) {
    int32_t unplacedCount = 0;
    for (const auto& part : element.GetItem().GetSubItems())
        if (const auto* const layout = FindKind(RGetDescribedLayouts(), part->GetName()))
            element.ReadPart(*part, [&](RDescribedElement& inner) {
                if (areLaidOut)
                    inner.Remark("It stands behind the layout around it. A \"container\" keeps it inside.");
                else
                    RemarkOnSpace(parent, inner);
                layout->make(parent, inner);
                MakeChildren(parent, inner, true);
            });
        else if (const auto* const kind = FindControlKind(part->GetName()))
            element.ReadPart(*part, [&](RDescribedElement& inner) {
                RControl& child = kind->make(parent, inner);
                kind->read(child, inner);
                const auto isClient = inner.FindCommon("clientlayout");
                if (isClient && isClient->To<bool>()) {
                    RemarkOnSpace(parent, inner);
                    parent.SetClientControl(&child);
                } else if (areLaidOut) {
                    RAddToLayout(child, inner);
                } else {
                    RemarkOnPosition(child, inner, unplacedCount);
                }
            });
}

// Limits the nesting, because layout and painting are recursive, and the number of controls.
void CheckSize(const RXMLItem& item, int32_t levelsLeft, int32_t& controlsLeft) {
    if (levelsLeft == 0) RThrow("The elements of the description are nested too deeply.");
    const RDescribedControl* const kind = FindControlKind(item.GetName());
    controlsLeft -= kind ? kind->controlCount : 1;
    if (controlsLeft < 0) RThrow("The description has too many elements.");
    for (const auto& part : item.GetSubItems())
        CheckSize(*part, levelsLeft - 1, controlsLeft);
}

// Limits the memory for pictures: each control may have one, and some grow with their parent.
int64_t GetArea(RSize size) {
    return int64_t{std::max(size.width, 0)} * std::max(size.height, 0);
}
int64_t SumAreas(const RControl& control) {
    int64_t sum = GetArea(control.GetSize());
    for (const RControl* const child : control.GetChildren())
        sum += SumAreas(*child);
    return sum;
}
void CheckArea(const RControl& control) {
    constexpr int64_t typicalNesting = 10;
    if (SumAreas(control) + typicalNesting * GetArea(control.GetMinimalSize()) > 150'000'000)
        RThrow("What is described is too large for any screen.");
}

}  // namespace

void RReadControl(RControl& control, RDescribedElement& element) {
    element.FindCommon("id");
    element.FindCommon("layoutsaveratio");  // no layout uses it
    for (const RDescribedKey<RControl>& key : controlKeys)
        if (const auto value = element.FindCommon(key.name, key.limit)) key.set(control, *value);
    RemarkOnCaption(control, element);
    MakeChildren(control, element, false);
}

void RReadDescription(const RString& path, RXMLItem& description, RDescriptionRemarks& remarks) {
    try {
        if (!description.LoadFromFile(path)) RThrow("File \"{0}\" holds no description.", path);
    } catch (const RException& failure) {
        if (description.GetName().IsEmpty()) throw;  // nothing could be read
        const RXMLItem* last = &description;
        while (!last->GetSubItems().empty())
            last = last->GetSubItems().back().get();
        RDescribedElement(*last, remarks).Remark(failure.GetMessageText());
        throw;
    }
}

void RLoadDescription(RControl& control, const RXMLItem& description, RDescriptionRemarks& remarks) {
    RWindow& window = control.GetWindow();
    RDescribedElement element(description, remarks);
    element.Try([&] {
        int32_t controlsLeft = 2000;
        CheckSize(description, 30, controlsLeft);
        const RWindowUpdateSuspender suspender(window);
        if (&control == &window) element.Read(window, windowKeys);
        RReadControl(control, element);
        if (auto* const scroller = dynamic_cast<RScroller*>(&control)) element.Read(*scroller, scrollerKeys);
        control.FitToContents();
        CheckArea(control);
    });
    window.Update();
}

std::unique_ptr<RWindow> RMakeDescribedWindow(RControl* owner, const RXMLItem& description,
                                              RDescriptionRemarks& remarks) {
    const RString id = description.GetAttribute("id");
    auto window = std::make_unique<RWindow>(owner, id, RString());
    if (!id.IsEmpty()) RRemember(*window);
    RLoadDescription(*window, description, remarks);
    return window;
}
