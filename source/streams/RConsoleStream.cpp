#include "streams/RConsoleStream.h"

#include <cstdio>

void RConsoleStream::Write(const void* data, int32_t count) {
    if (count > 0) std::fwrite(data, 1, static_cast<size_t>(count), stdout);
}

int32_t RConsoleStream::Read(void* buffer, int32_t count) {
    return count > 0 ? static_cast<int32_t>(std::fread(buffer, 1, static_cast<size_t>(count), stdin)) : 0;
}

bool RConsoleStream::IsEndOfStream() {
    return std::feof(stdin) != 0;
}

void RConsoleStream::Flush() {
    std::fflush(stdout);
}
