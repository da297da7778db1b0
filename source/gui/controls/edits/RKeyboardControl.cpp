#include "gui/controls/edits/RKeyboardControl.h"

#include <algorithm>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RPanel.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"

namespace {

// Adds a child to the parent's last layout.
template <class T, class... Arguments>
T& AddTo(RControl& parent, const RString& name, Arguments&&... arguments) {
    T& added = parent.Add<T>(name, std::forward<Arguments>(arguments)...);
    added.isTabStop = false;  // the text field keeps the focus
    parent.GetLayouts().back()->AddControl(added);
    return added;
}

void AddSpace(RControl& parent) {
    auto& space = AddTo<RPanel>(parent, {}, false);
    space.minimalClientSize = {8, 8};
    space.layoutRatio = {0, 0};
}

RControl& AddColumn(RControl& parent, const RString& name, int32_t ratio) {
    auto& column = AddTo<RPanel>(parent, name, false);
    column.layoutRatio.x = ratio;
    column.AddLayout<RLayoutVertical>();
    return column;
}

RControl& AddRow(RControl& panel, const RString& name, int32_t leftBorder, int32_t rightBorder) {
    auto& row = AddTo<RPanel>(panel, name, false);
    row.AddLayout<RLayoutOccupyBorder>(leftBorder, 0, rightBorder, 0);
    row.AddLayout<RLayoutHorizontal>();
    return row;
}

}  // namespace

RKeyboardControl::RKeyboardControl(RControl& newParent, const RString& newName, const RCharFilter& filter,
                                   bool hasTabAndEnter)
    : RControl(newParent, newName) {
    SetControlType(RControlType::Empty);
    isTabStop = false;
    AddLayout<RLayoutHorizontal>();

    const uint8_t groups = filter.GetKeyGroups();
    const bool hasLetters = groups & (RCharFilter::Letters | RCharFilter::HexadecimalLetters);
    if (hasLetters) {
        AddCaseModes();
        AddLetters(filter);
        AddSpace(*this);
    }
    if (groups & RCharFilter::Digits) {
        RControl& numbers = AddColumn(*this, "Numbers", 3);
        if (!hasLetters) numbers.minimalClientSize.width = 150;
        for (const RString& row : {RString("789"), RString("456"), RString("123"), RString(".0-")})
            AddKeyRow(numbers, row, filter);
    }
    AddSpace(*this);
    AddSpecialKeys(hasTabAndEnter);

    constexpr uint8_t symbolGroups = RCharFilter::Digits | RCharFilter::Punctuation | RCharFilter::Symbols;
    if ((groups & symbolGroups) != symbolGroups) return;
    AddSpace(*this);
    RControl& symbols = AddColumn(*this, "SpecChar", 0);
    for (const RString& row : {RString("+-/*="), RString(".,!?:"), RString("`@#$%"), RString("<>()~")})
        AddKeyRow(symbols, row, filter);
}

RKeyboardControl& RKeyboardControl::CreateForEdit(REdit& edit, RControl& parent) {
    auto& keyboard = parent.Add<RKeyboardControl>("Keyboard", edit.GetFilter(), edit.IsMultiLine());
    keyboard.SetTarget(edit);
    return keyboard;
}

// --- Its keys --------------------------------------------------------------------------------------------

void RKeyboardControl::AddCaseModes() {
    RControl& column = AddColumn(*this, "SpecKeys1", 0);
    AddTo<RPanel>(column, "Filler", false);
    const auto addMode = [&](const RString& name, const RString& caption, bool* flag) {
        auto& mode = AddTo<RCheckBox>(column, name, RContentDataRef::FromText(RTranslate(caption)));
        mode.Bind(flag);
        mode.layoutRatio.y = 0;
        caseModes.Add(mode);
    };
    addMode("AutoCapsLock", " Auto Caps ", &hasAutoCaps);
    addMode("CapsLock", " Caps Lock ", &hasCapsLock);
    addMode("NoCapsLock", " Disabled ", nullptr);
}

void RKeyboardControl::AddLetters(const RCharFilter& filter) {
    RControl& letters = AddColumn(*this, "Letters", 10);
    AddKeyRow(letters, "QWERTYUIOP", filter);
    AddKeyRow(letters, "ASDFGHJKL", filter, 10, 10);
    AddKeyRow(letters, "ZXCVBNM", filter, 20, 30);
    AddKey(AddRow(letters, "SpacebarContainer", 30, 40), "Spacebar", u' ', filter);
}

void RKeyboardControl::AddKeyRow(RControl& panel, const RString& characters, const RCharFilter& filter,
                                 int32_t leftBorder, int32_t rightBorder) {
    RControl& row = AddRow(panel, characters, leftBorder, rightBorder);
    for (int32_t index = 0; index < characters.Length(); ++index)
        AddKey(row, RString::FromChar(characters[index]), characters[index], filter);
}

void RKeyboardControl::AddKey(RControl& row, const RString& name, char16_t character,
                              const RCharFilter& filter) {
    auto& key = AddTo<RButton>(row, name, RContentDataRef::FromText(RString::FromChar(character)));
    key.SetFont(RStdFont::Large1);
    key.SetEnabled(filter.Accepts(character));
    key.onClick.Connect(this, [character](RKeyboardControl& self) { self.OnCharKey(character); });
}

void RKeyboardControl::AddSpecialKeys(bool hasTabAndEnter) {
    RControl& column = AddColumn(*this, "SpecKeys2", 0);
    const auto addKey = [&](const RString& name, int32_t keyCode, RContentImage symbol = {}) {
        const RContentDataRef caption({.text = RTranslate(name),
                                       .textFlags = RTextFlags::Middle | RTextFlags::SingleLine,
                                       .image = std::move(symbol)});
        AddTo<RButton>(column, name, caption).onClick.Connect(this, [keyCode](RKeyboardControl& self) {
            self.OnSpecialKey(keyCode);
        });
    };
    addKey("Backspace", RKey::Backspace, GetStyle().GetMask("maskbackspace"));
    addKey("Delete", RKey::Delete);
    if (!hasTabAndEnter) return;
    addKey("Tab", RKey::Tab);
    addKey("Enter", RKey::Enter, GetStyle().GetMask("maskenter"));
}

// --- Typing ----------------------------------------------------------------------------------------------

// With hasAutoCaps, a letter is a capital at the beginning of the text and after the end of a sentence.
bool RKeyboardControl::TypesCapitals() const {
    if (!hasAutoCaps) return hasCapsLock;
    const RString text = target->GetText();
    const REdit::Range selected = target->GetSelectedRange();
    const int32_t before = selected.IsEmpty() ? target->GetCaretPosition() : selected.begin - 1;
    for (int32_t index = std::min(before, text.Length() - 1); index >= 0; --index) {
        const char16_t character = text[index];
        if (character == u'.' || character == u'!' || character == u'?') return true;
        if (RCharFilter::AlphaStrictFilter.Accepts(character)) return false;
    }
    return true;
}

void RKeyboardControl::OnCharKey(char16_t character) {
    if (!target) return;
    const bool isLetter = character >= u'A' && character <= u'Z';
    if (isLetter && !TypesCapitals()) character = static_cast<char16_t>(character - u'A' + u'a');
    RSystemEvent event = GetWindow().MakeEvent(RSystemEvent::Character);
    event.character = character;
    target->OnEvent(event);
}

void RKeyboardControl::OnSpecialKey(int32_t keyCode) {
    for (const RSystemEvent::Type type : {RSystemEvent::KeyDown, RSystemEvent::KeyUp}) {
        if (!target) return;
        RSystemEvent event = GetWindow().MakeEvent(type);
        event.keyCode = keyCode;
        if (keyCode == RKey::Tab) event.modifiers |= RSystemEvent::Control;  // alone it would move the focus
        target->OnEvent(event);
    }
}
