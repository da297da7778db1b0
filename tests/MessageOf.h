#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <string>

#include "foundation/RException.h"

// The message of what an action throws, which must be of that kind.
template <class Action>
std::string MessageOf(Action action, int32_t code = RException::General) {
    try {
        action();
    } catch (const RException& exception) {
        EXPECT_EQ(exception.GetCode(), code);
        return exception.GetMessageText().ConvertToUTF8();
    }
    return "nothing thrown";
}
