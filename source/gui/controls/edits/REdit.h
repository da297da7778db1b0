#pragma once

#include <optional>

#include "foundation/texts/RCharFilter.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/edits/REditLines.h"
#include "gui/controls/scrolling/RScrollBar.h"

// A text field. It posts onChange when the user changes the text, not when the program does.
//
//     auto& name = dialog.Add<REdit>("name", preset.GetName());
//     name.onEnter.Connect(this, &Dialog::Rename);
//
// In the text, position n is before the character with index n.
class REdit : public RControl {
public:
    // hasKeyboardButton adds a button that opens an on-screen keyboard.
    REdit(RControl& newParent, const RString& newName, const RString& newText = {},
          bool hasKeyboardButton = true);
    ~REdit() override;

    REvent<ROnNotifyParams> onEnter;  // the user pressed Enter in a single-line field

    const RString& GetText() const noexcept { return text; }
    void SetText(const RString& newText);

    void SetMaxLength(int32_t characters);
    void SetFilter(const RCharFilter& newFilter);  // for typed and pasted text
    const RCharFilter& GetFilter() const noexcept { return *filter; }

    void SetReadOnly(bool shouldBeReadOnly);
    void SetMultiLine(bool shouldBeMultiLine);
    bool IsMultiLine() const noexcept { return isMultiLine; }
    void SetWrapLines(bool shouldWrap);  // of multi-line fields
    void SetCenterText(bool shouldBeCentered);
    // Shows this character instead of all others, for passwords. Only GetText returns the text then.
    void SetMaskCharacter(char16_t character);
    bool IsMasked() const noexcept { return maskCharacter != 0; }

    RString placeholder;             // shown while there is no text, and the focus is elsewhere
    int32_t rows = 1;                // minimal height, in lines of text
    bool isClipboardAllowed = true;  // for copying and pasting

    // --- The caret and the selection ---------------------------------------------------------------------

    struct Range {
        int32_t begin = 0;
        int32_t end = 0;  // after the last character

        int32_t Length() const noexcept { return end - begin; }
        bool IsEmpty() const noexcept { return begin == end; }
        friend bool operator==(Range, Range) noexcept = default;
    };

    int32_t GetCaretPosition() const noexcept { return caret; }
    void SetCaretPosition(int32_t position);
    // The end moves when the selection is extended. It may lie before the anchor.
    void SetSelection(int32_t newAnchor, int32_t newEnd);
    void ClearSelection() { SetSelection(caret, caret); }
    void SelectAll();
    Range GetSelectedRange() const noexcept;  // empty: there is none

    // --- The user's editing commands ---------------------------------------------------------------------

    void EnterText(const RString& input);  // replaces the selection; limited by filter and maximal length
    void DeleteSelection();
    void CopyToClipboard();
    void CutToClipboard();
    void PasteFromClipboard();

    void CopySettingsTo(REdit& target) const;  // the text, the settings, the caret and the selection

    const RControlUsage* GetUsage() const override;
    RSize GetMinimalContentSize() override;
    RStretch GetStretch() const override { return {true, isMultiLine}; }
    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnTimer() override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;
    RStdCursor GetCursor(RPoint) override { return RStdCursor::IBeam; }

protected:
    virtual RRect GetTextArea() const { return GetRect(); }

private:
    using Command = void (REdit::*)();

    RFont& GetTextFont() const;
    RString MakeDisplayText() const;
    void UpdateLines();
    void Replace(Range range, const RString& replacement);
    RString Clean(const RString& input) const;

    void ShowScrollBars();
    void OnScroll();
    int32_t CountVisibleLines() const;
    void ScrollTo(int32_t line, int32_t x);
    void EnsureCaretVisible();
    RRect GetRow(int32_t line) const;
    int32_t PositionFromPoint(RPoint point) const;
    void PaintLine(RDrawer& drawer, int32_t line) const;

    void MoveCaret(int32_t position, bool isSelecting);
    int32_t Step(int32_t position, int32_t direction) const;
    int32_t StepLines(int32_t count) const;
    std::optional<int32_t> FindTarget(int32_t keyCode, bool isSelecting) const;
    Command FindCommand(const RSystemEvent& event) const;
    bool HandleKey(const RSystemEvent& event);
    void SelectWordAt(int32_t position);
    void Type(char16_t unit);
    void Erase(Range range);
    void EraseBefore();
    void EraseAfter();
    void Clear() { Erase({0, text.Length()}); }
    void EnterTab() { EnterText("\t"); }
    void EnterLineFeed() { EnterText("\n"); }
    void SendEnter();
    void Blink(bool shouldBlink);
    void ShowContextMenu();
    void OpenKeyboard();
    bool CopySelection();  // returns false if nothing was copied

    RString text;
    int32_t maxLength = INT32_MAX;
    const RCharFilter* filter = &RCharFilter::AllFilter;
    char16_t maskCharacter = 0;
    bool isReadOnly = false;
    bool isMultiLine = false;
    bool wrapsLines = true;
    bool isCentered = false;
    char16_t highSurrogate = 0;  // of a surrogate pair that is being typed

    int32_t caret = 0;
    bool isCaretShown = false;  // it blinks
    int32_t selectionAnchor = 0;
    int32_t selectionEnd = 0;

    REditLines lines;
    int32_t firstLine = 0;  // the first visible line
    int32_t scrollX = 0;    // to the left, in pixels
    RScrollBar verticalBar{*this, "VScrollBar", RAxis::Vertical};
    RScrollBar horizontalBar{*this, "HScrollBar", RAxis::Horizontal};

    RControlPointer<> keyboardButton;
    RWindowPointer<> keyboard;
};

// A field for text of many lines, which takes all the room that it gets.
class RMultiLineEdit : public REdit {
public:
    RMultiLineEdit(RControl& newParent, const RString& newName, const RString& newText = {});
};
