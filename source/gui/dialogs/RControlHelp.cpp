#include "gui/dialogs/RControlHelp.h"

#include <algorithm>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RControl.h"
#include "gui/controls/RControlUsage.h"

namespace {

void AddActions(const RControl& control, const RControlUsage& usage, std::vector<RString>& actions) {
    for (const auto& [text, isPossible] : usage.actions)
        if (!isPossible || isPossible(control)) actions.push_back(RTranslate(RString::FromStaticText(text)));
}

// Adds the actions of parts without a name of their own, such as the graphs of a graph editor.
void AddActionsOfParts(const RControl& control, std::vector<RString>& actions) {
    for (const RControl* const child : control.GetChildren()) {
        const RControlUsage* const usage = child->GetUsage();
        if (!child->IsVisible() || !child->isMouseTarget || (usage && usage->name)) continue;
        if (usage) AddActions(*child, *usage, actions);
        AddActionsOfParts(*child, actions);
    }
}

void AddOnce(const RString& info, std::vector<RString>& infos) {
    if (!info.IsEmpty() && std::find(infos.begin(), infos.end(), info) == infos.end()) infos.push_back(info);
}

void AddParts(const RControl& control, std::vector<RString>& infos) {
    for (const RControl* const child : RGetVisibleParts(control)) {
        if (child->GetHelp().IsEmpty())
            AddParts(*child, infos);
        else
            AddOnce(child->GetHelp(), infos);
    }
}

}  // namespace

void RControlHelp::Add(const RControl& control) {
    if (!control.GetHelp().IsEmpty()) info = control.GetHelp();
    const RControlUsage* const usage = control.GetUsage();
    if (!usage || !usage->name) return;
    kind = RTranslate(RString::FromStaticText(usage->name));
    const RString text = RString::FromStaticText(usage->description);
    if (!text.IsEmpty()) description = RTranslate(text);
    AddActions(control, *usage, actions);
    AddActionsOfParts(control, actions);
}

std::vector<RControl*> RGetVisibleParts(const RControl& control) {
    std::vector<RControl*> parts = control.GetChildren();
    if (control.FindCaptionBar()) std::rotate(parts.begin(), parts.end() - 1, parts.end());
    std::erase_if(parts, [](const RControl* part) { return !part->IsVisible(); });
    return parts;
}

std::vector<RString> RCollectHelpOfParts(const RControl& control) {
    std::vector<RString> infos;
    AddParts(control, infos);
    return infos;
}
