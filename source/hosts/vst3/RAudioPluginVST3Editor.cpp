#include "hosts/vst3/RAudioPluginVST3Editor.h"

#include <string_view>

#include "hosts/RHostCall.h"
#include "platform/RSystemThread.h"

namespace Vst3 {

IPlugView* RAudioPluginVST3Adapter::createView(const char* viewName) {
    if (!viewName || viewName != std::string_view("editor")) return nullptr;
    return RHandleHostCall("RAudioPluginVST3Adapter::createView", static_cast<IPlugView*>(nullptr),
                           [&] { return new REditor(*this); });
}

bool RAudioPluginVST3Adapter::ChangeEditorSize(int32_t width, int32_t height) {
    const RHostEditor::Size size{width, height};
    return bridge.GetEditor().ChangeSize(size,
                                         [&] { return attachedView && attachedView->ResizeFrame(size); });
}

using Adapter = RAudioPluginVST3Adapter;

Adapter::REditor::~REditor() {
    removed();
}

Result Adapter::REditor::queryInterface(const Identifier* interfaceId, void** object) {
    if (!interfaceId || !object) return kInvalidArgument;
    const bool isKnown = *interfaceId == FUnknown::id || *interfaceId == IPlugView::id;
    *object = isKnown ? static_cast<IPlugView*>(this) : nullptr;
    if (!isKnown) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32_t Adapter::REditor::release() {
    const uint32_t remaining = --referenceCount;
    if (remaining == 0) RHandleHostCall("RAudioPluginVST3Adapter::REditor::~REditor", [&] { delete this; });
    return remaining;
}

Result Adapter::REditor::isPlatformTypeSupported(const char* type) {
    return type && type == std::string_view("HWND") ? kResultTrue : kResultFalse;
}

Result Adapter::REditor::attached(void* parent, const char*) {
    if (!parent) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::REditor::attached", kResultFalse, [&] {
        adapter->guiThread = RGetThreadId();
        adapter->attachedView = this;
        return GetEditor().Open(parent) ? kResultTrue : kResultFalse;
    });
}

// If another view shows the editor by now, it stays there.
Result Adapter::REditor::removed() {
    if (adapter->attachedView != this) return kResultTrue;
    return RHandleHostCall("RAudioPluginVST3Adapter::REditor::removed", kResultFalse, [&] {
        adapter->attachedView = nullptr;
        GetEditor().Close();
        return kResultTrue;
    });
}

Result Adapter::REditor::getSize(ViewRect* size) {
    if (!size) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::REditor::getSize", kResultFalse, [&] {
        const RHostEditor::Size own = GetEditor().GetSize();
        if (own == RHostEditor::Size()) return kResultFalse;
        *size = {0, 0, own.width, own.height};
        return kResultTrue;
    });
}

Result Adapter::REditor::onSize(ViewRect* size) {
    if (!size) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::REditor::onSize", kResultFalse, [&] {
        GetEditor().SetSize({size->right - size->left, size->bottom - size->top});
        return kResultTrue;
    });
}

Result Adapter::REditor::setFrame(IPlugFrame* newFrame) {
    frame = RInterfacePointer<IPlugFrame>(newFrame);
    return kResultTrue;
}

Result Adapter::REditor::checkSizeConstraint(ViewRect* size) {
    if (!size) return kInvalidArgument;
    return RHandleHostCall("RAudioPluginVST3Adapter::REditor::checkSizeConstraint", kResultFalse, [&] {
        RHostEditor::Size requested{size->right - size->left, size->bottom - size->top};
        if (!GetEditor().Limit(requested)) return kResultFalse;
        size->right = size->left + requested.width;
        size->bottom = size->top + requested.height;
        return kResultTrue;
    });
}

Result Adapter::REditor::onKeyDown(char16_t character, int16_t virtualKey, int16_t) {
    return HandleKey(character, virtualKey, true);
}

Result Adapter::REditor::onKeyUp(char16_t character, int16_t virtualKey, int16_t) {
    return HandleKey(character, virtualKey, false);
}

Result Adapter::REditor::HandleKey(char16_t character, int16_t virtualKey, bool isDown) {
    return RHandleHostCall("RAudioPluginVST3Adapter::REditor::HandleKey", kResultFalse, [&] {
        return GetEditor().HandleKey(character, virtualKey, isDown) ? kResultTrue : kResultFalse;
    });
}

bool Adapter::REditor::ResizeFrame(const RHostEditor::Size& size) {
    const RInterfacePointer<IPlugFrame> currentFrame = frame;
    if (!currentFrame) return false;
    ViewRect rect{0, 0, size.width, size.height};
    return currentFrame->resizeView(this, &rect) == kResultTrue;
}

}  // namespace Vst3
