#include "editor/targets/RSelectParameter.h"

#include <utility>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/controls/trees/RStringListBoxWithTreeWindow.h"
#include "plugin/RAudioPlugin.h"

std::optional<int32_t> RSelectParameter(RControl& owner, const RAudioPlugin& plugin, int32_t current) {
    const RStaleAnswerGuard guard(owner);
    RStringListBoxWithTreeWindow window(owner, "ParameterSelector", RTranslate("Select parameter"),
                                        RTranslate("Global"));
    RRemember(window);
    constexpr int32_t treeHeight = 450;  // fits all folders of the first level, and those of one band
    window.names.GetTree().minimalClientSize.height = treeHeight;
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index) {
        RStringList path;
        plugin.GetParameterID(index).SplitAtText(" - ", path);
        window.names.AddEntry({path.begin(), path.end()}, index);
    }
    // The index is invalid if the parameter no longer exists. The user can still choose a new one then.
    if (current >= 0 && current < plugin.GetParameterCount()) window.names.SelectValue(current);
    const std::optional<int64_t> chosen = window.Ask();
    if (!chosen || !guard.Check()) return {};
    return static_cast<int32_t>(*chosen);
}

RRow RAddParameterButton(RControl& parent, const RString& label, std::function<RString()> getName,
                         std::function<void()> choose) {
    auto& button = parent.Add<RButton>("Parameter");
    RPlaceInLayout(button, label);
    RUpdateOnRefresh(button, [&button, getName = std::move(getName)] {
        const RString name = getName();
        if (button.GetContent()->text == name) return;
        button.SetContent(
            RContentDataRef::FromText(name, RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots));
    });
    return RBindPress(button, std::move(choose));
}
