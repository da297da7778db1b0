#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "platform/RLock.h"
#include "plugin/RAudioPluginEditor.h"

// The editor of a plug-in, as the host adapters use it. It is created when a host first asks for it, and
// lives as long as the plug-in, however often it is opened.
//
// GetSize may be called on any thread, because some hosts do so while they open the editor on another one.
// Everything else is for the thread that opens the editor. During each call, the host may delete the plug-in,
// and this object with it, so don't access it afterwards.
class RHostEditor {
public:
    using Size = RAudioPlugin::REditor::Size;

    explicit RHostEditor(RAudioPlugin& owner) : plugin(owner) {}
    ~RHostEditor();

    Size GetSize();                // empty if there can't be an editor
    bool Limit(Size& size) const;  // clamps a size to the allowed range; false before an editor was created
    bool Open(void* hostWindow);   // false without a window, or if there can't be an editor
    void Close();
    void Idle();

    // Called when the host has resized its window.
    void SetSize(Size size);
    // Called when the editor wants another size. `askHost` asks the host, and returns whether it agrees.
    // Hosts resize the editor during that call. While they resize it on their own, they can't be asked.
    template <class AskFunction>
    bool ChangeSize(Size size, const AskFunction& askHost) {
        shownSize = size;
        if (!isOpen) return false;
        if (*isResizing) return true;
        const ResizeScope scope(isResizing);
        return askHost();
    }
    bool ResizeHostWindows(Size size) { return editor && editor->ResizeHostWindows(size); }

    // Handles a key of a VST host: a character, a virtual key code of VST, or both. 0 means none.
    bool HandleKey(char16_t character, int32_t virtualKey, bool isDown);

private:
    // Sets a flag while the host resizes the editor. The flag is shared because the host may delete the
    // plug-in meanwhile.
    class ResizeScope {
    public:
        explicit ResizeScope(const std::shared_ptr<bool>& resized) : flag(resized) { *flag = true; }
        ~ResizeScope() { *flag = false; }
        ResizeScope(const ResizeScope&) = delete;
        ResizeScope& operator=(const ResizeScope&) = delete;

    private:
        const std::shared_ptr<bool> flag;
    };

    static constexpr int32_t maximalSide = 16'384;  // no screen is larger, and painting more takes minutes

    void CreateEditor();

    RAudioPlugin& plugin;
    RLock creationLock;
    std::unique_ptr<RAudioPlugin::REditor> editor;
    std::atomic<Size> shownSize = Size();
    std::atomic<bool> isOpen = false;
    std::shared_ptr<bool> isResizing = std::make_shared<bool>(false);
};
