#include "gui/system/RWindowSystem.h"

#include <utility>

#include "gui/raster/RBitmap.h"
#include "gui/system/RNativeWindow.h"

void RWindowSystem::MaximizeWindow(RNativeWindow& window) {
    RWindowDescriptor& descriptor = *window.descriptor;
    if (descriptor.host) return;
    const RRect rect = GetWindowRect(window);
    if (!descriptor.restoreRect) descriptor.restoreRect = rect;
    SetWindowRect(window, GetWorkArea(rect.Center()));
}

void RWindowSystem::RestoreWindow(RNativeWindow& window) {
    if (IsMinimized(window)) return ShowNativeWindow(window);
    const std::optional<RRect> rect = std::exchange(window.descriptor->restoreRect, {});
    if (!rect) return;
    // The monitor that the window was on may have been removed.
    const RRect area = GetWorkArea(rect->Center());
    const bool canBeSeen = !area.Intersection(*rect).IsEmpty();
    SetWindowRect(window, canBeSeen ? *rect : RRect::FromCorner(area.Corner(), rect->Size()));
}

bool RWindowSystem::IsMaximized(const RNativeWindow& window) noexcept {
    return window.descriptor->restoreRect.has_value();
}

RPoint RWindowSystem::GetCursorPosition(const RNativeWindow& window) const {
    return GetCursorScreenPosition() - GetWindowRect(window).Corner();
}

void RWindowSystem::CopyWindowImage(RNativeWindow& window, RBitmap& image) {
    image = window.Paint();
    for (int32_t y = 0; y < image.Height(); ++y)
        for (int32_t x = 0; x < image.Width(); ++x)
            image.At(x, y)->alpha = 255;
}

RModalValue RWindowSystem::RunModalLoop(RNativeWindow& window) {
    const std::weak_ptr alive = window.GetLifetime();
    if (!window.descriptor->modalLoop) window.descriptor->modalLoop = std::make_shared<RModalLoop>();
    const std::shared_ptr<const RModalLoop> loop = window.descriptor->modalLoop;
    HandleEvents(*loop);
    if (!alive.expired() && window.descriptor) window.descriptor->modalLoop.reset();
    return loop->result;
}

// A dialog can be closed while it is still opening, and then its loop ends as soon as it begins. WakeUp is
// for a loop that is waiting for a message: the system can call a window directly, for example when the user
// switches to another program, and the loop gets no message about that.
void RWindowSystem::EndModal(RNativeWindow& window, RModalValue result) {
    if (!window.descriptor->modalLoop) window.descriptor->modalLoop = std::make_shared<RModalLoop>();
    window.descriptor->modalLoop->End(result);
    WakeUp();
}
