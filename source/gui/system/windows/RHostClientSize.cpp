#include "gui/system/RHostClientSize.h"

#include <windows.h>

#include "gui/system/RNativeWindow.h"

RSize RGetHostClientSize(const RNativeWindow& window) {
    RECT room = {};
    if (window.descriptor) GetClientRect(static_cast<HWND>(window.descriptor->host), &room);
    return {room.right, room.bottom};
}
