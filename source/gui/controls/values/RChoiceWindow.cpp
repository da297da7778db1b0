#include "gui/controls/values/RChoiceWindow.h"

#include <algorithm>

#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/menus/RMenu.h"
#include "values/RValue.h"

namespace {

constexpr size_t minimalChoices = 20;
constexpr size_t smallestFamily = 5;
constexpr int32_t firstModalValue = 100;  // above those of RModalValue

// Returns the word that a choice shares with its family. Numbers have none.
RString GetFamily(const RString& text) {
    const char16_t first = text[0];
    const bool isLetter = (first >= u'A' && first <= u'Z') || (first >= u'a' && first <= u'z');
    if (!isLetter) return {};
    const int32_t end = text.FindChar(u' ');
    return end < 0 ? text : text.SubString(0, end);
}

}  // namespace

std::vector<std::vector<int32_t>> RChoiceWindow::Arrange(const std::vector<RString>& texts) {
    std::vector<RString> families;
    for (const RString& text : texts)
        families.push_back(GetFamily(text));
    const auto isRelated = [&](size_t index) {  // to the one before it
        return index > 0 && index < texts.size() && !families[index].IsEmpty() &&
               families[index].EqualsNoCase(families[index - 1]);
    };
    size_t largest = 0;
    for (size_t index = 0, size = 0; index < texts.size(); ++index)
        largest = std::max(largest, size = isRelated(index) ? size + 1 : 1);
    if (texts.size() < minimalChoices || largest < smallestFamily) return {};

    std::vector<std::vector<int32_t>> columns(1);
    for (size_t index = 0; index < texts.size(); ++index) {
        // The first choice ("off", for instance) has a column of its own if it has no family.
        const bool endsFamily = !isRelated(index) && (index == 1 || isRelated(index - 1));
        const bool beginsFamily = !isRelated(index) && isRelated(index + 1);
        if ((endsFamily || beginsFamily) && !columns.back().empty()) columns.emplace_back();
        columns.back().push_back(static_cast<int32_t>(index));
    }
    return columns;
}

RChoiceWindow::RChoiceWindow(RControl& owner, const std::vector<RString>& texts)
    : RWindowMenu(&owner, owner.GetName() + RString("Menu")) {
    for (const std::vector<int32_t>& choices : Arrange(texts)) {
        auto& column = AddLayout<RLayoutLeft>();
        for (const int32_t choice : choices) {
            auto& button = Add<RButton>(RString::FromInteger(choice),
                                        RContentDataRef::FromText(texts[static_cast<size_t>(choice)]));
            button.modalValue = static_cast<RModalValue>(firstModalValue + choice);
            column.AddControl(button);
        }
    }
}

std::optional<int32_t> RChoiceWindow::Ask(RControl& owner, const RValue& value) {
    std::vector<RString> texts;
    for (int32_t index = 0; index < value.GetCount(); ++index)
        texts.push_back(value.GetTextAtIndex(index));
    const auto current = std::find(texts.begin(), texts.end(), value.GetText()) - texts.begin();

    // The owner's window may be deleted while the menu or window is open, but not these objects.
    if (Arrange(texts).empty()) {
        RMenu menu(&owner);
        for (const RString& text : texts)
            menu.AddItem(RContentDataRef::FromText(text), static_cast<int64_t>(menu.GetItems().size()));
        menu.SetCurrent(static_cast<int32_t>(current));
        const std::optional<int64_t> chosen = menu.Ask();
        if (!chosen) return {};
        return static_cast<int32_t>(*chosen);
    }
    RChoiceWindow window(owner, texts);
    if (static_cast<size_t>(current) < texts.size())
        window.GetChildren()[static_cast<size_t>(current)]->SetFocus();
    const int32_t result = static_cast<int32_t>(window.ShowModal());
    if (result < firstModalValue) return {};
    return result - firstModalValue;
}
