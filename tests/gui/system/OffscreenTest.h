#pragma once

#include <gtest/gtest.h>

#include "BoxWindow.h"
#include "gui/system/ROffscreenWindowSystem.h"

// Windows that nobody sees, for one test.
class OffscreenTest : public testing::Test {
protected:
    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    ROffscreenWindowSystem& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
};
