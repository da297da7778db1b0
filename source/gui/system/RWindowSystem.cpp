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
    // The monitor on which it was may be gone.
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
    const std::weak_ptr living = window.GetLife();
    if (!window.descriptor->modalLoop) window.descriptor->modalLoop = std::make_shared<RModalLoop>();
    const std::shared_ptr<const RModalLoop> loop = window.descriptor->modalLoop;
    HandleEvents(*loop);
    if (!living.expired() && window.descriptor) window.descriptor->modalLoop.reset();
    return loop->result;
}

// Somebody may close a dialog while it opens: then its loop ends as soon as it begins. One that waits for the
// next event has to be told: the system can call a window without giving the loop anything to do, as when
// its user turns to another program.
void RWindowSystem::EndModal(RNativeWindow& window, RModalValue result) {
    if (!window.descriptor->modalLoop) window.descriptor->modalLoop = std::make_shared<RModalLoop>();
    window.descriptor->modalLoop->End(result);
    WakeUp();
}
