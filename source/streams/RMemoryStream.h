#pragma once

#include <memory>
#include <string>

#include "streams/RStream.h"

// Reference-counted bytes that several owners can read.
using RSharedBuffer = std::shared_ptr<const std::string>;

// A stream in memory, of less than 2 GiB, that grows when it is written to. It can also read the bytes of
// another owner without copying them. Seek stops at the start and at the end.
class RMemoryStream final : public RStream {
public:
    // Uses the caller's bytes in place, so they must stay valid as long as the stream uses them. Constant
    // bytes are copied before the first write, others only when a write needs more room than they have.
    void AttachBuffer(const void* bytes, int32_t byteCount);
    void AttachBuffer(void* bytes, int32_t byteCount);
    void AttachSharedBuffer(RSharedBuffer buffer);

    // Returns the current contents. They don't change when the stream is written to later.
    RSharedBuffer GetBuffer();

    void Clear();
    void Compact();  // frees the memory that is reserved for growing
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
    const char* Bytes() const noexcept { return external ? external : ownBytes.data(); }
    int32_t Size() const noexcept { return external ? externalSize : static_cast<int32_t>(ownBytes.size()); }
    void Attach(const char* bytes, int32_t byteCount, char* writableBytes);
    void CopyExternalBytes();

    std::string ownBytes;
    const char* external = nullptr;  // if set, the stream uses these bytes, not `ownBytes`
    char* writable = nullptr;        // the same bytes, if they may be changed in place
    int32_t externalSize = 0;
    int32_t position = 0;
    RSharedBuffer shared;  // keeps the external bytes alive if they are reference-counted
};
