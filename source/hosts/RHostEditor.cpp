#include "hosts/RHostEditor.h"

#include <algorithm>
#include <array>

#include "foundation/threads/RSynchronizerLock.h"

namespace {

struct VirtualKey {
    int32_t host;
    int32_t code;  // the virtual key code of Windows
};
constexpr std::array<VirtualKey, 19> virtualKeys = {{
    {1, 8},    // backspace
    {2, 9},    // tab
    {4, 13},   // return
    {6, 27},   // escape
    {7, 32},   // space
    {8, 34},   // next
    {9, 35},   // end
    {10, 36},  // home
    {11, 37},  // left
    {12, 38},  // up
    {13, 39},  // right
    {14, 40},  // down
    {15, 33},  // page up
    {16, 34},  // page down
    {18, 42},  // print
    {19, 13},  // enter
    {21, 45},  // insert
    {22, 46},  // delete
    {23, 47},  // help
}};

}  // namespace

RHostEditor::~RHostEditor() = default;

void RHostEditor::CreateEditor() {
    const RSynchronizerLock guard(creationLock);
    if (editor) return;
    editor = RCreateEditor(plugin);
    if (editor) shownSize = editor->GetSize();
}

RHostEditor::Size RHostEditor::GetSize() {
    const Size known = shownSize;
    if (known != Size()) return known;
    CreateEditor();
    return shownSize;
}

bool RHostEditor::Limit(Size& size) const {
    if (!editor) return false;
    const Size minimal = editor->GetMinimalSize();
    size = {std::max(std::min(size.width, maximalSide), minimal.width),
            std::max(std::min(size.height, maximalSide), minimal.height)};
    return true;
}

bool RHostEditor::Open(void* hostWindow) {
    if (!hostWindow) return false;
    CreateEditor();
    if (!editor) return false;
    isOpen = true;
    editor->Open(hostWindow);
    return true;
}

void RHostEditor::Close() {
    if (!isOpen.exchange(false)) return;
    shownSize = editor->GetSize();  // the host may have set a size below the minimum
    editor->Close();
}

void RHostEditor::Idle() {
    if (isOpen) editor->Idle();
}

void RHostEditor::SetSize(Size size) {
    if (!editor || size.width <= 0 || size.height <= 0) return;
    size = {std::min(size.width, maximalSide), std::min(size.height, maximalSide)};
    if (size == shownSize) return;
    shownSize = size;
    const ResizeScope scope(isResizing);
    editor->SetSize(size);
}

bool RHostEditor::HandleKey(char16_t character, int32_t virtualKey, bool isDown) {
    if (!isOpen) return false;
    const auto* const known = std::find_if(virtualKeys.begin(), virtualKeys.end(),
                                           [&](const VirtualKey& key) { return key.host == virtualKey; });
    return editor->HandleKey({character, known == virtualKeys.end() ? 0 : known->code, isDown});
}
