#pragma once

#include <cstdint>
#include <memory>

#include "plugin/RAudioPlugin.h"

// The editor of a plug-in as its host deals with it: a part of a window of the host's, which comes and goes
// there. For the thread that opens it. Each call may run events, and with them anything that a user or a host
// does: the editor can be gone afterwards, and the plug-in too.
class RAudioPlugin::REditor {
public:
    virtual ~REditor() = default;

    struct alignas(int64_t) Size {  // in pixels; every compiler can change it atomically
        int32_t width = 0;
        int32_t height = 0;
        friend bool operator==(const Size&, const Size&) = default;
    };
    virtual Size GetSize() const = 0;  // also before it is opened
    virtual Size GetLeastSize() const = 0;

    // The window is given by the system's handle.
    virtual void Open(void* hostWindow) = 0;
    virtual void Close() = 0;

    // The host has given it another size. It doesn't ask for a better one then.
    virtual void SetSize(Size size) = 0;
    // For hosts that don't resize their window when the editor asks for that. False when it can't be done.
    virtual bool ResizeHostWindows(Size size) = 0;

    // What a host offers before it takes a key for itself. Codes are those of Windows.
    struct Key {
        char16_t character = 0;  // 0: none
        int32_t code = 0;        // 0: none
        bool isDown = true;
    };
    virtual bool HandleKey(const Key& key) = 0;  // false: the host may have it

    virtual void Idle() = 0;  // for hosts that leave their plug-ins some time
};

// Makes the editor of a plug-in; null when it has none. Each library defines it, like RCreateAudioPlugin.
std::unique_ptr<RAudioPlugin::REditor> RCreateEditor(RAudioPlugin& plugin);
