/*
 * Reads and writes at a position in one of two places: the stream's own string, or external bytes
 * that it was given. Bytes and Size hide the difference from the reading methods. A write that
 * can't be done in place first copies external bytes into the own string, so constant and shared
 * buffers never change. The position stays between 0 and the size, which Write, Read and Seek rely
 * on.
 */
#include "streams/RMemoryStream.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "foundation/RThrow.h"

namespace {

[[noreturn]] void ThrowOutOfMemory() {
    RThrow("Out of memory.");
}

}  // namespace

void RMemoryStream::Attach(const char* bytes, int32_t byteCount, char* writableBytes) {
    Clear();
    external = bytes ? bytes : "";
    externalSize = bytes ? std::max(byteCount, 0) : 0;
    writable = writableBytes;
}

void RMemoryStream::AttachBuffer(const void* bytes, int32_t byteCount) {
    Attach(static_cast<const char*>(bytes), byteCount, nullptr);
}

void RMemoryStream::AttachBuffer(void* bytes, int32_t byteCount) {
    Attach(static_cast<const char*>(bytes), byteCount, static_cast<char*>(bytes));
}

void RMemoryStream::AttachSharedBuffer(RSharedBuffer buffer) {
    // Attach must run before the move: it reads from `buffer`, and its call of Clear would reset
    // `shared`.
    Attach(buffer->data(), static_cast<int32_t>(buffer->size()), nullptr);
    shared = std::move(buffer);
}

RSharedBuffer RMemoryStream::GetBuffer() {
    if (shared) return shared;
    const int32_t oldPosition = position;
    // The stream's own bytes are moved into the shared string, not copied. The stream then reads
    // that string as an external buffer, so a later write copies it first. Attaching sets the
    // position to 0, hence the saved value.
    CopyExternalBytes();
    RSharedBuffer buffer = std::make_shared<const std::string>(std::move(ownBytes));
    AttachSharedBuffer(buffer);
    position = oldPosition;
    return buffer;
}

void RMemoryStream::CopyExternalBytes() {
    if (!external) return;
    // The copy has to come before the reset of `shared`, which may free the bytes that `external`
    // points to.
    ownBytes.assign(external, static_cast<size_t>(externalSize));
    external = nullptr;
    writable = nullptr;
    shared.reset();
}

void RMemoryStream::Clear() {
    ownBytes = {};
    external = nullptr;
    writable = nullptr;
    shared.reset();
    position = 0;
}

void RMemoryStream::Compact() {
    ownBytes.shrink_to_fit();
}

void RMemoryStream::Write(const void* data, int32_t count) {
    if (count <= 0) return;
    if (count > INT32_MAX - position) ThrowOutOfMemory();
    // With 10 bytes, position 8 and a count of 5, 2 bytes are overwritten and the size grows to
    // 13. An attached buffer can't grow, so this case leaves it and continues in `ownBytes`.
    const int32_t overwritten = std::min(count, Size() - position);
    if (writable && overwritten == count) {
        std::memcpy(writable + position, data, static_cast<size_t>(count));
    } else {
        try {
            CopyExternalBytes();
            ownBytes.replace(static_cast<size_t>(position), static_cast<size_t>(overwritten),
                             static_cast<const char*>(data), static_cast<size_t>(count));
        } catch (const std::bad_alloc&) {
            ThrowOutOfMemory();
        }
    }
    position += count;
}

int32_t RMemoryStream::Read(void* buffer, int32_t count) {
    count = std::min(count, Size() - position);
    if (count <= 0) return 0;
    std::memcpy(buffer, GetCurrentPointer(), static_cast<size_t>(count));
    position += count;
    return count;
}

RStream::LineStatus RMemoryStream::ReadLineToBuffer(char* buffer, int32_t bufferSize) {
    LineStatus status = IsEndOfStream() ? NoMoreLines : bufferSize <= 1 ? LineGoesOn : LineEnded;
    while (status == LineEnded && !IsEndOfStream()) {
        const char byte = Bytes()[position++];
        if (byte == '\n') break;
        if (byte == '\r') continue;
        *buffer++ = byte;
        // The last place is kept for the 0. If a line just fills the buffer, the next call returns
        // an empty rest: with 4 bytes, "abc\n" gives "abc" and LineGoesOn, then "" and LineEnded.
        if (--bufferSize == 1) status = LineGoesOn;
    }
    *buffer = 0;
    return status;
}

void RMemoryStream::Seek(int64_t offset, int32_t origin) {
    if (origin < FromStart || origin > FromEnd)
        throw RException("Invalid seek origin.", RException::InvalidArgument);
    const int64_t base = origin == FromStart ? 0 : origin == FromCurrent ? position : Size();
    // Clamping the offset instead of the sum avoids an overflow for huge offsets. With 10 bytes
    // and position 4, an offset from the current position is limited to -4 to 6.
    position = static_cast<int32_t>(base + std::clamp(offset, -base, Size() - base));
}
