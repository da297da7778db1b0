#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <string>

#include "foundation/RException.h"

// Returns the message of the RException that an action throws, and expects the exception to have this code.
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
