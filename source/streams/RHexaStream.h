#pragma once

#include "streams/RStream.h"

// Writes every byte as two hexadecimal digits to another stream, and reads such digits back into bytes.
class RHexaStream final : public RStream {
public:
    explicit RHexaStream(RStream& digitStream) : digits(digitStream) {}

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;  // accepts either case; throws for other characters
    void Seek(int64_t offset, int32_t origin = FromStart) override { digits.Seek(2 * offset, origin); }
    int64_t GetPosition() override { return digits.GetPosition() / 2; }
    int64_t GetSize() override { return digits.GetSize() / 2; }
    bool IsEndOfStream() override { return digits.IsEndOfStream(); }
    void Flush() override { digits.Flush(); }

private:
    RStream& digits;
};
