#include <algorithm>
#include <utility>

#include "foundation/RException.h"
#include "foundation/texts/RCharBaseTable.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/dialogs/RMessageDialogWindow.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/menus/RMenu.h"
#include "streams/RClipboard.h"

// Mouse, keyboard and clipboard input of text fields.

namespace {

using Event = RSystemEvent;

// On many keyboards, AltGr types characters. It is reported as Control and Alt.
bool IsControlOnly(const Event& event) {
    return (event.modifiers & (Event::Control | Event::Alt)) == Event::Control;
}
bool IsAltOnly(const Event& event) {
    return (event.modifiers & (Event::Control | Event::Alt)) == Event::Alt;
}

// Keys that type a character in some keyboard layout. The character arrives as an event of its own.
bool IsTypingKey(int32_t keyCode) {
    constexpr int32_t numberPad = 96;
    constexpr int32_t punctuation = 186;
    return keyCode == RKey::Space || (keyCode >= '0' && keyCode <= 'Z') ||
           (keyCode >= numberPad && keyCode < numberPad + 16) ||
           (keyCode >= punctuation && keyCode < punctuation + 46);
}

bool IsWordCharacter(char16_t character) {
    return RCharFilter::AlphaStrictFilter.Accepts(RFoldAccent(character));
}

// Some characters consist of two UTF-16 units. The caret can't be between them.
bool IsHighSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}
bool IsLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}
bool IsWithinCharacter(const RString& text, int32_t position) {
    return position > 0 && position < text.Length() && IsLowSurrogate(text[position]) &&
           IsHighSurrogate(text[position - 1]);
}

}  // namespace

bool REdit::OnEvent(const RSystemEvent& event) {
    switch (event.type) {
        case Event::LeftDown:
            MoveCaret(PositionFromPoint(ToControl(event)), event.modifiers & Event::Shift);
            return true;
        case Event::LeftDoubleClick:
            SelectWordAt(PositionFromPoint(ToControl(event)));
            return true;
        case Event::RightDown:
            return true;
        case Event::RightUp:
            ShowContextMenu();
            return true;
        case Event::MouseMove: {
            if (!IsPressed()) break;
            // Keeps a double-clicked word selected while the pointer moves only a little.
            const int32_t position = PositionFromPoint(ToControl(event));
            if (position != caret) MoveCaret(position, true);
            return true;
        }
        case Event::MouseWheel:
            if (!isMultiLine) break;
            return verticalBar.OnEvent(event);
        case Event::KeyDown:
        case Event::KeyUp:
            if (HandleKey(event)) return true;
            break;
        case Event::Character:
            if (event.character >= u' ' && event.character != 127) Type(event.character);
            return true;
        case Event::FocusGot:
        case Event::FocusLost:
            Blink(event.type == Event::FocusGot);
            break;
        default:
            break;
    }
    return RControl::OnEvent(event);
}

// --- The caret -------------------------------------------------------------------------------------------

void REdit::Blink(bool shouldBlink) {
    constexpr int32_t periodMilliseconds = 200;
    isCaretShown = shouldBlink;
    if (shouldBlink)
        StartTimer(periodMilliseconds);
    else
        StopTimer();
    Invalidate();
}

void REdit::OnTimer() {
    isCaretShown = !isCaretShown && GetWindow().IsActive();
    InvalidateRect(GetTextArea());
    UpdateWindowNow();
}

void REdit::MoveCaret(int32_t position, bool isSelecting) {
    const int32_t anchor = GetSelectedRange().IsEmpty() ? caret : selectionAnchor;
    SetCaretPosition(position);
    SetSelection(isSelecting ? anchor : caret, caret);
    if (IsFocused()) Blink(true);  // keeps the caret visible while it moves
}

void REdit::SelectWordAt(int32_t position) {
    if (IsMasked()) return SelectAll();  // word boundaries are a part of the secret
    SetCaretPosition(position);
    Range word = {caret, caret};
    while (word.begin > 0 && IsWordCharacter(text[word.begin - 1]))
        --word.begin;
    while (word.end < text.Length() && IsWordCharacter(text[word.end]))
        ++word.end;
    SetSelection(word.begin, word.end);
}

int32_t REdit::Step(int32_t position, int32_t direction) const {
    const int32_t next = std::clamp(position + direction, 0, text.Length());
    return IsWithinCharacter(text, next) ? next + direction : next;
}

int32_t REdit::StepLines(int32_t count) const {
    const int32_t line = lines.FindLine(caret);
    const int32_t next = std::clamp(line + count, 0, lines.GetCount() - 1);
    if (next == line) return caret;
    return lines.GetPosition(GetTextFont(), lines[next], lines.GetX(GetTextFont(), lines[line], caret));
}

// --- Keys ------------------------------------------------------------------------------------------------

// Returns the position to which a key moves the caret.
std::optional<int32_t> REdit::FindTarget(int32_t keyCode, bool isSelecting) const {
    const Range selected = GetSelectedRange();
    const bool isLeaving = !isSelecting && !selected.IsEmpty();
    switch (keyCode) {
        case RKey::Left:
            return isLeaving ? selected.begin : Step(caret, -1);
        case RKey::Right:
            return isLeaving ? selected.end : Step(caret, 1);
        case RKey::Home:
            return lines[lines.FindLine(caret)].begin;
        case RKey::End:
            return lines[lines.FindLine(caret)].End();
        default:
            break;
    }
    if (!isMultiLine) return {};
    switch (keyCode) {
        case RKey::Up:
            return StepLines(-1);
        case RKey::Down:
            return StepLines(1);
        case RKey::PageUp:
            return StepLines(-CountVisibleLines());
        case RKey::PageDown:
            return StepLines(CountVisibleLines());
        default:
            return {};
    }
}

REdit::Command REdit::FindCommand(const RSystemEvent& event) const {
    const bool isControl = IsControlOnly(event);
    if (isControl && event.keyCode == 'A') return &REdit::SelectAll;
    if (isControl && event.keyCode == 'C') return &REdit::CopyToClipboard;
    if (isReadOnly) return nullptr;
    switch (event.keyCode) {
        case RKey::Backspace:
            return &REdit::EraseBefore;
        case RKey::Delete:
            return &REdit::EraseAfter;
        case RKey::Tab:
            return isControl ? &REdit::EnterTab : nullptr;
        case RKey::Enter:
            if (isMultiLine) return &REdit::EnterLineFeed;
            return onEnter.HasHandlers() ? &REdit::SendEnter : nullptr;
        case 'V':
            return isControl ? &REdit::PasteFromClipboard : nullptr;
        default:
            return nullptr;
    }
}

void REdit::SendEnter() {
    if (GetWindow().focus.PressEnter(*this)) onEnter.Post({this});
}

// If a key press is used, its release is used, too. Keys that the text field doesn't use may be shortcuts of
// the window or of the host.
bool REdit::HandleKey(const RSystemEvent& event) {
    const bool isDown = event.type == Event::KeyDown;
    if (!isDown && !isMultiLine && event.keyCode == RKey::Enter) return GetWindow().focus.ReleaseEnter(*this);
    const bool isSelecting = event.modifiers & Event::Shift;
    if (const std::optional<int32_t> target = FindTarget(event.keyCode, isSelecting)) {
        if (isDown) MoveCaret(*target, isSelecting);
        return true;
    }
    if (const Command command = FindCommand(event)) {
        if (isDown) (this->*command)();
        return true;
    }
    return !isReadOnly && !IsAltOnly(event) && IsTypingKey(event.keyCode);
}

// --- Changes ---------------------------------------------------------------------------------------------

// In a single-line field, line feeds and other control characters become blanks.
RString REdit::Clean(const RString& input) const {
    std::u16string cleaned;
    for (char16_t character : input.ToWide()) {
        if (!isMultiLine && character < u' ') character = u' ';
        const bool isWritten = character >= u' ' && character != 127;
        if ((isWritten && filter->Accepts(character)) || character == u'\n' || character == u'\t')
            cleaned += character;
    }
    return RString::FromWideText(cleaned);
}

// The halves of a surrogate pair arrive one after the other. A half alone is ignored.
void REdit::Type(char16_t unit) {
    const char16_t first = std::exchange(highSurrogate, IsHighSurrogate(unit) ? unit : 0);
    if (IsLowSurrogate(unit) && first != 0)
        EnterText(RString::FromWideText(std::u16string{first, unit}));
    else if (!IsHighSurrogate(unit) && !IsLowSurrogate(unit))
        EnterText(RString::FromChar(unit));
}

void REdit::EnterText(const RString& input) {
    if (isReadOnly) return;
    const Range selected = GetSelectedRange();
    const Range replaced = selected.IsEmpty() ? Range{caret, caret} : selected;
    int32_t available = std::max(maxLength - (text.Length() - replaced.Length()), 0);
    const RString cleaned = Clean(input);
    if (IsWithinCharacter(cleaned, available)) --available;
    if (cleaned.IsEmpty() || available == 0) return;
    Replace(replaced, cleaned.SubString(0, available));
    PostChangeEvent();
}

void REdit::Erase(Range range) {
    if (isReadOnly) return;
    Replace(range, {});
    PostChangeEvent();
}

void REdit::DeleteSelection() {
    if (!GetSelectedRange().IsEmpty()) Erase(GetSelectedRange());
}

void REdit::EraseBefore() {
    const Range selected = GetSelectedRange();
    Erase(selected.IsEmpty() ? Range{Step(caret, -1), caret} : selected);
}

void REdit::EraseAfter() {
    const Range selected = GetSelectedRange();
    Erase(selected.IsEmpty() ? Range{caret, Step(caret, 1)} : selected);
}

// --- The clipboard ---------------------------------------------------------------------------------------

bool REdit::CopySelection() {
    const Range selected = GetSelectedRange();
    if (selected.IsEmpty() || !isClipboardAllowed || IsMasked()) return false;
    RString copied = text.SubString(selected.begin, selected.Length());
    copied.ReplaceChar(u'\n', "\r\n");  // as other programs expect it
    try {
        RSetClipboardText(copied);
        return true;
    } catch (const RException& exception) {
        RMessageDialogWindow::ShowError(RContentDataRef::FromText(exception.GetMessageText()), *this);
        return false;
    }
}

void REdit::CopyToClipboard() {
    CopySelection();
}

void REdit::CutToClipboard() {
    const RControlPointer self(this);
    if (CopySelection() && self) DeleteSelection();
}

void REdit::PasteFromClipboard() {
    if (isReadOnly || !isClipboardAllowed) return;
    try {
        EnterText(RGetClipboardText());
    } catch (const RException& exception) {
        RMessageDialogWindow::ShowError(RContentDataRef::FromText(exception.GetMessageText()), *this);
    }
}

void REdit::ShowContextMenu() {
    const bool hasSelection = !GetSelectedRange().IsEmpty();
    const bool canCopy = hasSelection && isClipboardAllowed && !IsMasked();
    auto& menu = RHoldWindow<RMenu>(*this).Make(this);
    const auto add = [&](const RString& title, RStdIcon icon, Command command, bool isPossible) {
        RMenuItem& item = menu.AddItem(RTranslate(title), icon);
        item.isEnabled = isPossible;
        item.onChosen.Connect(this, command);
    };
    add("Copy", RStdIcon::ClipboardCopy, &REdit::CopyToClipboard, canCopy);
    add("Paste", RStdIcon::ClipboardPaste, &REdit::PasteFromClipboard, !isReadOnly && isClipboardAllowed);
    add("Cut", RStdIcon::Delete, &REdit::CutToClipboard, !isReadOnly && canCopy);
    add("Clear", RStdIcon::Cancel, &REdit::Clear, !isReadOnly && !text.IsEmpty());
    menu.ShowModeless();
}
