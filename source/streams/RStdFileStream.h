#pragma once

#include <cstdio>

#include "streams/RStream.h"

enum class RFileMode : uint8_t {
    Read = 1,    // an existing file
    Update = 2,  // an existing file, for reading and writing
    Create = 6,  // a new file that replaces any old one, for writing and reading
};

// A file on disk. To save the user's data, use RFile::Save, which never damages the old file.
class RStdFileStream final : public RStream {
public:
    RStdFileStream() = default;
    RStdFileStream(const RString& path, RFileMode newMode) : RStdFileStream() { Open(path, newMode); }
    ~RStdFileStream() override;
    RStdFileStream(const RStdFileStream&) = delete;
    RStdFileStream& operator=(const RStdFileStream&) = delete;

    void Open(const RString& path, RFileMode newMode);  // an empty path opens the last file again

    // Throws if some data has not reached the file. The destructor closes it too, but can't report errors.
    void Close();

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    void Seek(int64_t offset, int32_t origin = FromStart) override;
    int64_t GetPosition() override;
    int64_t GetSize() override;
    bool IsEndOfStream() override;  // compares with the size that the file had when it was opened
    void Flush() override;
    void Truncate() override;
    bool IsOpen() override { return file != nullptr; }

private:
    friend class RFile;

    void OpenSystemFile(const std::u16string& path, RFileMode newMode);
    void CheckOpen() const;
    void SwitchTo(bool write);
    [[noreturn]] void ThrowOpenError() const;
    [[noreturn]] void ThrowWriteError() const;

    RString name;
    std::FILE* file = nullptr;
    int64_t sizeAtOpen = 0;
    RFileMode mode = RFileMode::Read;
    bool writing = false;  // the last operation was a write
};
