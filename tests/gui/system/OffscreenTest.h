#pragma once

#include <gtest/gtest.h>

#include "BoxWindow.h"
#include "gui/system/ROffscreenWindowSystem.h"

// Gives each test its own window system off the screen.
class OffscreenTest : public testing::Test {
protected:
    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    ROffscreenWindowSystem& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
};
