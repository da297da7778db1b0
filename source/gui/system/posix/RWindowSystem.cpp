#include "gui/system/RWindowSystem.h"

#include "gui/system/ROffscreenWindowSystem.h"
#include "platform/RSystemThread.h"

std::unique_ptr<RWindowSystem> RWindowSystem::Create() {
    return std::make_unique<ROffscreenWindowSystem>();
}

void RWindowSystem::AnswerOtherThreads() noexcept {
    RSleep(1);
}
