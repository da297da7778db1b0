#include "gui/system/RWindowSystem.h"

#include "gui/raster/RBitmap.h"
#include "gui/system/RNativeWindow.h"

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

// Somebody may close a dialog while it opens: then its loop ends as soon as it begins.
void RWindowSystem::EndModal(RNativeWindow& window, RModalValue result) {
    if (!window.descriptor->modalLoop) window.descriptor->modalLoop = std::make_shared<RModalLoop>();
    window.descriptor->modalLoop->End(result);
}
