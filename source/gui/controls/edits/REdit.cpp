#include "gui/controls/edits/REdit.h"

#include <algorithm>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/edits/RKeyboardControl.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/raster/fonts/RTextLayout.h"
#include "streams/xml/RXMLItem.h"

namespace {

constexpr int32_t caretWidth = 1;

// An on-screen keyboard below a copy of the text field, which is large enough to read there.
class KeyboardWindow : public RWindow {
public:
    explicit KeyboardWindow(REdit& edit)
        : RWindow(&edit, "Keyboard", RTranslate("Keyboard"), Kind::Tool),
          copy(Add<REdit>("Edit", edit.GetText(), false)) {
        SetCaptionType(RCaptionType::None);
        movesByCaptionOnly = false;
        closesWhenDeactivated = true;
        centersOnScreen = false;

        copy.SetFont(RStdFont::Large1);
        edit.CopySettingsTo(copy);
        AddLayout<RLayoutTop>().AddControl(copy);
        auto& close = Add<RButton>("Close", RStdButton::Close);
        close.isTabStop = false;
        AddLayout<RLayoutBottom>().AddControl(close);
        SetClientControl(&RKeyboardControl::CreateForEdit(copy, *this));
        copy.SetFocus();
    }

    REdit& copy;
};

}  // namespace

REdit::REdit(RControl& newParent, const RString& newName, const RString& newText, bool hasKeyboardButton)
    : RControl(newParent, newName), text(newText) {
    SetControlType(RControlType::Edit);
    highlightsHover = true;
    takesText = true;
    layoutRatio.y = 0;
    AddLayout<RLayoutRight>().AddControl(verticalBar);
    AddLayout<RLayoutBottom>().AddControl(horizontalBar);
    verticalBar.onChange.Connect(this, &REdit::OnScroll);
    horizontalBar.onChange.Connect(this, &REdit::OnScroll);
    verticalBar.savesState = horizontalBar.savesState = false;  // they follow the caret
    ShowScrollBars();
    if (!hasKeyboardButton) return;

    auto& button = Add<RButton>(
        "Key", RContentDataRef({.image = GetStyle().GetMask("maskkeyboard"), .imageAlpha = 120}));
    button.SetControlType(RControlType::NoBackground);
    button.isTabStop = false;
    button.onClick.Connect(this, &REdit::OpenKeyboard);
    AddLayout<RLayoutRight>().AddControl(button);
    keyboardButton = &button;
}

// If the on-screen keyboard is still open, it closes without changing the text.
REdit::~REdit() {
    if (keyboard) keyboard->onClose.RemoveHandlers(this);
}

RMultiLineEdit::RMultiLineEdit(RControl& newParent, const RString& newName, const RString& newText)
    : REdit(newParent, newName, newText) {
    SetMultiLine(true);
    layoutRatio.y = 100;
}

// --- The text --------------------------------------------------------------------------------------------

void REdit::SetText(const RString& newText) {
    if (newText == text) return;
    text = newText;
    caret = std::min(caret, text.Length());
    ClearSelection();
    UpdateLines();
}

void REdit::SetMaxLength(int32_t characters) {
    maxLength = std::max(characters, 0);
    if (text.Length() > maxLength) SetText(text.SubString(0, maxLength));
}

void REdit::SetFilter(const RCharFilter& newFilter) {
    filter = &newFilter;
}

void REdit::SetReadOnly(bool shouldBeReadOnly) {
    isReadOnly = shouldBeReadOnly;
    takesText = !isReadOnly;
    if (keyboardButton) keyboardButton->SetVisible(!isReadOnly);
}

void REdit::SetMultiLine(bool shouldBeMultiLine) {
    isMultiLine = shouldBeMultiLine;
    if (keyboardButton) keyboardButton->layoutRatio.y = isMultiLine ? 0 : 100;  // beside the first line
    ShowScrollBars();
    UpdateLines();
}

void REdit::SetWrapLines(bool shouldWrap) {
    wrapsLines = shouldWrap;
    ShowScrollBars();
    UpdateLines();
}

void REdit::SetCenterText(bool shouldBeCentered) {
    isCentered = shouldBeCentered;
    Invalidate();
}

void REdit::SetMaskCharacter(char16_t character) {
    maskCharacter = character;
    UpdateLines();
}

void REdit::Replace(Range range, const RString& replacement) {
    text.Remove(range.begin, range.Length());
    text.Insert(range.begin, replacement);
    caret = range.begin + replacement.Length();
    ClearSelection();
    UpdateLines();
    EnsureCaretVisible();
}

void REdit::CopySettingsTo(REdit& target) const {
    target.maskCharacter = maskCharacter;
    target.isMultiLine = isMultiLine;
    target.wrapsLines = wrapsLines;
    target.isCentered = isCentered;
    target.filter = filter;
    target.placeholder = placeholder;
    target.rows = rows;
    target.isClipboardAllowed = isClipboardAllowed;
    target.minimalClientSize = minimalClientSize;
    target.text = text;
    target.SetMaxLength(maxLength);
    target.ShowScrollBars();
    target.UpdateLines();
    target.SetCaretPosition(caret);
    target.SetSelection(selectionAnchor, selectionEnd);
}

void REdit::OpenKeyboard() {
    auto* const window = &keyboard.Make<KeyboardWindow>(*this);
    window->onClose.Connect(this, [window, before = text](REdit& self) {
        if (window->copy.GetText() == before) return;
        window->copy.CopySettingsTo(self);
        self.PostChangeEvent();
    });
    window->Realise();
    const int32_t middle = GetScreenPosition().x + GetSize().width / 2;
    window->SetScreenPosition({middle - window->GetSize().width / 2, GetScreenPosition().y});
    window->ShowModeless();
}

// --- Saved state -----------------------------------------------------------------------------------------

bool REdit::SaveState(RXMLItem& item) const {
    const bool hasState = RControl::SaveState(item);
    if (IsMasked()) return hasState;
    item.SetAttribute("text", text);
    return true;
}

void REdit::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RControl::LoadState(item);
    const RString* const saved = item.FindAttribute("text");
    if (self && saved && !IsMasked()) SetText(*saved);
}

// --- The caret and the selection -------------------------------------------------------------------------

void REdit::SetCaretPosition(int32_t position) {
    caret = std::clamp(position, 0, text.Length());
    EnsureCaretVisible();
    Invalidate();
}

void REdit::SetSelection(int32_t newAnchor, int32_t newEnd) {
    selectionAnchor = std::clamp(newAnchor, 0, text.Length());
    selectionEnd = std::clamp(newEnd, 0, text.Length());
    Invalidate();
}

void REdit::SelectAll() {
    SetCaretPosition(text.Length());
    SetSelection(0, caret);
}

REdit::Range REdit::GetSelectedRange() const noexcept {
    return {std::min(selectionAnchor, selectionEnd), std::max(selectionAnchor, selectionEnd)};
}

// --- Lines -----------------------------------------------------------------------------------------------

RFont& REdit::GetTextFont() const {
    return GetStyle().GetFont(GetFont());
}

// Control characters are shown as blanks, so that there is a caret position for every character.
RString REdit::MakeDisplayText() const {
    std::u16string shown = text.ToWide();
    for (char16_t& character : shown) {
        if (character == u'\n' && isMultiLine) continue;
        if (IsMasked())
            character = maskCharacter;
        else if (character < u' ')
            character = u' ';
    }
    return RString::FromWideText(shown);
}

void REdit::UpdateLines() {
    // Without a size, the lines can't be broken yet. UpdateGeometry calls this again later.
    const int32_t width = GetTextArea().Width();
    if (!GetWindow().CanUpdate() || width <= 0) return;
    const bool isWrapping = isMultiLine && wrapsLines;
    lines.Break(GetTextFont(), MakeDisplayText(), isWrapping ? width - caretWidth : REditLines::unlimited);
    ScrollTo(firstLine, scrollX);
    Invalidate();
}

void REdit::UpdateGeometry() {
    RControl::UpdateGeometry();
    UpdateLines();
    if (!isMultiLine) EnsureCaretVisible();
}

RSize REdit::GetMinimalContentSize() {
    return {0, rows * GetTextFont().GetLineHeight()};
}

int32_t REdit::CountVisibleLines() const {
    return isMultiLine ? std::max(GetTextArea().Height() / GetTextFont().GetLineHeight(), 1) : 1;
}

void REdit::ShowScrollBars() {
    verticalBar.SetVisible(isMultiLine);
    horizontalBar.SetVisible(isMultiLine && !wrapsLines);
}

void REdit::OnScroll() {
    ScrollTo(verticalBar.GetPosition(), horizontalBar.GetPosition());
}

void REdit::ScrollTo(int32_t line, int32_t x) {
    const int32_t visibleLines = CountVisibleLines();
    const int32_t visibleWidth = GetTextArea().Width();
    const int32_t width = lines.GetWidth() + caretWidth;
    firstLine = std::clamp(line, 0, std::max(lines.GetCount() - visibleLines, 0));
    scrollX = std::clamp(x, 0, std::max(width - visibleWidth, 0));
    verticalBar.SetRange({.maximum = lines.GetCount() - 1, .page = visibleLines, .position = firstLine});
    horizontalBar.SetRange({.maximum = width - 1, .page = visibleWidth, .position = scrollX});
    Invalidate();
}

void REdit::EnsureCaretVisible() {
    const int32_t width = GetTextArea().Width();
    if (width <= 0) return;
    const int32_t line = lines.FindLine(caret);
    const int32_t x = lines.GetX(GetTextFont(), lines[line], caret);
    ScrollTo(std::clamp(firstLine, line - CountVisibleLines() + 1, line),
             std::clamp(scrollX, x - width + 1, x));
}

// Returns the area of a line. Its left is where the text begins.
RRect REdit::GetRow(int32_t line) const {
    RRect row = GetTextArea();
    if (isCentered)
        row.left += std::max(row.Width() - lines.GetX(GetTextFont(), lines[line], INT32_MAX), 0) / 2;
    row.left -= scrollX;
    if (!isMultiLine) return row;
    const int32_t height = GetTextFont().GetLineHeight();
    row.top += (line - firstLine) * height;
    row.bottom = row.top + height - 1;
    return row;
}

int32_t REdit::PositionFromPoint(RPoint point) const {
    if (isCentered) return caret;  // a click only sets the focus
    const RRect first = GetRow(firstLine);
    const int32_t lineOffset = isMultiLine ? (point.y - first.top) / first.Height() : 0;
    const REditLines::Line& line = lines[std::clamp(firstLine + lineOffset, 0, lines.GetCount() - 1)];
    return lines.GetPosition(GetTextFont(), line, point.x - first.left);
}

// --- Painting --------------------------------------------------------------------------------------------

void REdit::PaintContent(RDrawer& drawer) {
    const RRect area = GetTextArea();
    const RDrawerClipSaver clip(drawer, area);
    if (text.IsEmpty() && !IsFocused()) {
        constexpr uint8_t placeholderAlpha = 140;  // paler than entered text
        const uint8_t alignment = isCentered ? RTextFlags::Center : 0;
        drawer.AlignedTextOut(drawer.GetFont(RStdFont::Italic), area, placeholder,
                              alignment | RTextFlags::Middle | RTextFlags::SingleLine,
                              RMultiplyAlpha(drawer.GetColor(RStdColor::Text), placeholderAlpha),
                              RColorOp::Alphablend);
        return;
    }
    for (int32_t line = firstLine; line < lines.GetCount() && GetRow(line).top <= area.bottom; ++line)
        PaintLine(drawer, line);
}

void REdit::PaintLine(RDrawer& drawer, int32_t index) const {
    RFont& font = GetTextFont();
    const RColor color = drawer.GetColor(RStdColor::Text);
    const REditLines::Line& line = lines[index];
    const RRect row = GetRow(index);
    const auto getX = [&](int32_t position) { return row.left + lines.GetX(font, line, position); };

    // Draws from the start of the line, because letters have fractional positions, and only up to the visible
    // end, because the line may be long.
    const int32_t end = lines.GetPosition(font, line, GetTextArea().right - row.left) + 1;
    drawer.AlignedTextOut(font, row,
                          lines.GetText().SubString(line.begin, std::min(end, line.End()) - line.begin),
                          RTextFlags::Middle | RTextFlags::SingleLine, color, RColorOp::Alphablend);

    const Range selected = GetSelectedRange();
    const int32_t first = std::max(selected.begin, line.begin);
    const int32_t last = std::min(selected.end, line.End());
    if (first < last)
        drawer.FillRectangle({getX(first), row.top, getX(last) - 1, row.bottom}, color, RColorOp::Invert);

    if (isCaretShown && index == lines.FindLine(caret)) {
        const int32_t x = getX(caret);
        drawer.FillRectangle({x, row.top, x, row.bottom}, color, RColorOp::Invert);
    }
}
