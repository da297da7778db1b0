#include "gui/controls/values/RChoiceWindow.h"

#include <algorithm>

#include "gui/controls/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/system/RWindows.h"
#include "values/RValue.h"

namespace {

constexpr size_t longestColumn = 20;
constexpr size_t smallestFamily = 5;
constexpr int32_t firstModalValue = 100;  // behind those of RModalValue

// The word that a choice shares with its family. Numbers have none.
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
    const bool hasFamilies = texts.size() >= longestColumn && largest >= smallestFamily;

    std::vector<std::vector<int32_t>> columns(1);
    for (size_t index = 0; index < texts.size(); ++index) {
        const bool endsFamily = index > 1 && isRelated(index - 1) && !isRelated(index);
        const bool beginsFamily = !isRelated(index) && isRelated(index + 1);
        const bool beginsColumn =
            hasFamilies ? endsFamily || beginsFamily : columns.back().size() == longestColumn;
        if (beginsColumn && !columns.back().empty()) columns.emplace_back();
        columns.back().push_back(static_cast<int32_t>(index));
    }
    return columns;
}

RChoiceWindow::RChoiceWindow(RControl& owner, const std::vector<RString>& texts)
    : RWindow(&owner, owner.GetName() + RString("Menu"), {}, Kind::Tool) {
    closesWhenDeactivated = true;
    centersOnScreen = false;
    SetCaptionType(RCaptionType::None);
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
    // The owner's window may be deleted meanwhile, but not this one.
    RChoiceWindow window(owner, texts);
    // The present one has the focus.
    const RString present = value.GetText();
    const auto found = std::find(texts.begin(), texts.end(), present);
    if (found != texts.end()) window.GetChildren()[static_cast<size_t>(found - texts.begin())]->SetFocus();
    window.Realise();
    window.SetScreenPosition(RWindows::GetSystem().GetCursorScreenPosition());
    const int32_t result = static_cast<int32_t>(window.ShowModal());
    if (result < firstModalValue) return {};
    return result - firstModalValue;
}
