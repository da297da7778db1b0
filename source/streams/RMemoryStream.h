#pragma once

#include <memory>
#include <string>

#include "streams/RStream.h"

// Counted bytes that several holders read.
using RSharedBuffer = std::shared_ptr<const std::string>;

// Bytes in memory, less than 2 GiB, that grow as they are written. It also reads bytes that somebody else
// keeps, without copying them. Seeking stops at either end.
class RMemoryStream final : public RStream {
public:
    // Works in place on bytes that stay the caller's and must outlive their use here. Constant ones are
    // copied before the first write, others when a write needs more room than they have.
    void AttachBuffer(const void* bytes, int32_t byteCount);
    void AttachBuffer(void* bytes, int32_t byteCount);
    void AttachSharedBuffer(RSharedBuffer buffer);

    // The bytes for another holder, who keeps them as they are now.
    RSharedBuffer GetBuffer();

    void Clear();
    void Compact();  // gives back the room that was kept for growing
    const char* GetCurrentPointer() const noexcept { return Bytes() + position; }

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    LineStatus ReadLineToBuffer(char* buffer, int32_t bufferSize) override;  // a 0 byte does not end a line
    void Seek(int64_t offset, int32_t origin = FromStart) override;
    int64_t GetPosition() override { return position; }
    int64_t GetSize() override { return Size(); }
    bool IsEndOfStream() override { return position >= Size(); }
    void Flush() override {}

private:
    const char* Bytes() const noexcept { return foreign ? foreign : own.data(); }
    int32_t Size() const noexcept { return foreign ? foreignSize : static_cast<int32_t>(own.size()); }
    void Attach(const char* bytes, int32_t byteCount, char* writableBytes);
    void MakeOwn();

    std::string own;
    const char* foreign = nullptr;  // when set, the stream works on these bytes
    char* writable = nullptr;       // the same bytes, when they may be changed in place
    int32_t foreignSize = 0;
    int32_t position = 0;
    RSharedBuffer shared;  // keeps the foreign bytes alive when they are counted
};
