#pragma once

#include "streams/RStream.h"

// The standard input and output of the process.
class RConsoleStream final : public RStream {
public:
    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    bool IsEndOfStream() override;
    void Flush() override;
};
