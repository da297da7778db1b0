#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "platform/RLock.h"
#include "plugin/RAudioPluginEditor.h"

// The plug-in's editor behind a door. It is made when a host first asks for it, and stays until the plug-in
// goes, however often it is opened.
//
// Some hosts ask for its size on one thread while they open it on another, so that is allowed. All the rest
// is for the thread that opens it. Each call may end the plug-in, and this with it: nothing comes after one.
class RHostEditor {
public:
    using Size = RAudioPlugin::REditor::Size;

    explicit RHostEditor(RAudioPlugin& owner) : plugin(owner) {}
    ~RHostEditor();

    Size GetSize();                // an empty one when there can't be an editor
    bool Limit(Size& size) const;  // to what it can have. False as long as nobody has asked for an editor
    bool Open(void* hostWindow);   // false without a window, or when there can't be one
    void Close();
    void Idle();

    // By the host, whose window has another size now.
    void SetSize(Size size);
    // By the editor. `askHost` gives the host's answer. Hosts resize the editor from within that call, and
    // within their own resizing they can't be asked. When the host refuses, the editor goes back to the size
    // that there is room for.
    template <class Asking>
    bool ChangeSize(Size size, const Asking& askHost) {
        const Size before = shownSize.exchange(size);
        if (!isOpen) return false;
        if (*isResizing) return true;
        hostSize = before;
        const std::weak_ptr<bool> living = isResizing;
        if (Ask(askHost)) return true;
        if (!living.expired()) SetSize(hostSize);
        return false;
    }
    bool ResizeHostWindows(Size size) { return editor && editor->ResizeHostWindows(size); }

    // A key as VST hosts know it: a character, a virtual key of theirs, or both; 0 for none.
    bool HandleKey(char16_t character, int32_t virtualKey, bool isDown);

private:
    // The host can delete the plug-in while it resizes; then the flag that is reset belongs to nobody.
    class ResizeScope {
    public:
        explicit ResizeScope(const std::shared_ptr<bool>& resized) : flag(resized) { *flag = true; }
        ~ResizeScope() { *flag = false; }
        ResizeScope(const ResizeScope&) = delete;
        ResizeScope& operator=(const ResizeScope&) = delete;

    private:
        const std::shared_ptr<bool> flag;
    };

    static constexpr int32_t longestSide = 16'384;  // no screens are larger, and to paint more takes minutes

    template <class Asking>
    bool Ask(const Asking& askHost) {
        const ResizeScope scope(isResizing);
        return askHost();
    }
    void Make();

    RAudioPlugin& plugin;
    RLock making;
    std::unique_ptr<RAudioPlugin::REditor> editor;
    std::atomic<Size> shownSize = Size();
    Size hostSize;  // while the host is asked: that it has given last
    std::atomic<bool> isOpen = false;
    std::shared_ptr<bool> isResizing = std::make_shared<bool>(false);
};
