#include "gui/system/RWindowSystem.h"

#include "gui/system/ROffscreenWindowSystem.h"

std::unique_ptr<RWindowSystem> RWindowSystem::Create() {
    return std::make_unique<ROffscreenWindowSystem>();
}
