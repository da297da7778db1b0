#include "gui/system/RHostClientSize.h"

#include <windows.h>

#include "gui/system/RNativeWindow.h"

RSize RGetHostClientSize(const RNativeWindow& window) {
    RECT client = {};
    if (window.descriptor) GetClientRect(static_cast<HWND>(window.descriptor->host), &client);
    return {client.right, client.bottom};
}
