#pragma once

#include <cstdint>
#include <memory>

#include "plugin/RAudioPlugin.h"

// The plug-in's editor as its host sees it: a child window in one of the host's windows, which the host can
// open and close repeatedly. Call it on the thread that opens it. Each call may run events, and with them
// anything that a user or a host can do, so afterwards the editor, and even the plug-in, may be gone.
class RAudioPlugin::REditor {
public:
    virtual ~REditor() = default;

    struct alignas(int64_t) Size {  // in pixels; aligned, so every compiler can change it atomically
        int32_t width = 0;
        int32_t height = 0;
        friend bool operator==(const Size&, const Size&) = default;
    };
    virtual Size GetSize() const = 0;  // also valid before the editor is opened
    virtual Size GetMinimalSize() const = 0;

    // `hostWindow` is the system's handle of the parent window.
    virtual void Open(void* hostWindow) = 0;
    virtual void Close() = 0;

    // Called when the host has resized the editor, which doesn't ask for a better size then.
    virtual void SetSize(Size size) = 0;
    // For hosts that don't resize their window when the editor asks for it. Returns false if that fails.
    virtual bool ResizeHostWindows(Size size) = 0;

    // A key that the host offers to the plug-in before using it. The codes are those of Windows.
    struct Key {
        char16_t character = 0;  // 0: none
        int32_t code = 0;        // 0: none
        bool isDown = true;
    };
    virtual bool HandleKey(const Key& key) = 0;  // false: the host may use the key

    virtual void Idle() = 0;  // called regularly by hosts that give their plug-ins time
};

// Creates the editor of a plug-in; null if it has none. Each library defines it, like RCreateAudioPlugin.
std::unique_ptr<RAudioPlugin::REditor> RCreateEditor(RAudioPlugin& plugin);
