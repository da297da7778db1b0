/*
 * Reads and writes a disk file through a C library FILE, and turns failures into exceptions that
 * mostly name the file. Open closes the previous file, opens the new one and notes its size. Read
 * and Write pass through SwitchTo, which puts a seek between the two directions. The other
 * operations on the contents first check that a file is open.
 */
#include "streams/RStdFileStream.h"

#include <utility>

#include "foundation/RThrow.h"
#include "platform/RDisk.h"

RStdFileStream::~RStdFileStream() {
    if (file) RDisk::Close(file);
}

void RStdFileStream::Open(const RString& path, RFileMode newMode) {
    // This can throw if the old file's data can't be written. `name` is then still the old one.
    Close();
    if (!path.IsEmpty()) name = path;
    const std::u16string systemPath = name.ToWide();
    if (newMode == RFileMode::Create) RDisk::Delete(systemPath);  // so that a read-only file can be replaced
    OpenSystemFile(systemPath, newMode);
}

void RStdFileStream::OpenSystemFile(const std::u16string& path, RFileMode newMode) {
    const char* const systemMode = newMode == RFileMode::Create   ? "w+b"
                                   : newMode == RFileMode::Update ? "r+b"
                                                                  : "rb";
    if (!path.empty()) file = RDisk::Open(path, systemMode);
    // Set before the check, because ThrowOpenError chooses its message by the mode. An empty path
    // opens nothing and so ends in the same error.
    mode = newMode;
    if (!file) ThrowOpenError();
    writing = false;
    sizeAtOpen = GetSize();
}

void RStdFileStream::Close() {
    // `file` is cleared before anything can throw, so the stream counts as closed even after an
    // error, and a second Close does nothing. A failure after mere reading is ignored, since no
    // data can be lost.
    std::FILE* const closing = std::exchange(file, nullptr);
    if (closing && !RDisk::Close(closing) && mode != RFileMode::Read) ThrowWriteError();
}

void RStdFileStream::CheckOpen() const {
    if (!file) RThrow(RException::NotInitialized, "File stream is not initialized.");
}

void RStdFileStream::ThrowOpenError() const {
    if (mode == RFileMode::Create)
        RThrow(RException::CannotOpen,
               "File \"{0}\" could not be created. Make sure there is no write-protected file already "
               "existing.",
               name);
    RThrow(RException::CannotOpen, "File \"{0}\" could not be open. Make sure it exists.", name);
}

void RStdFileStream::ThrowWriteError() const {
    RThrow(RException::InvalidData, "Error writing to file \"{0}\". Probably disk full.", name);
}

// The C library requires a seek between reading and writing.
void RStdFileStream::SwitchTo(bool write) {
    CheckOpen();
    // A seek by 0 keeps the position. `writing` changes only after it has succeeded, so a failed
    // switch is tried again by the next call.
    if (write != writing) Seek(0, FromCurrent);
    writing = write;
}

void RStdFileStream::Write(const void* data, int32_t count) {
    SwitchTo(true);
    if (count > 0 && RDisk::Write(file, data, static_cast<size_t>(count)) != static_cast<size_t>(count))
        ThrowWriteError();
}

int32_t RStdFileStream::Read(void* buffer, int32_t count) {
    SwitchTo(false);
    if (count <= 0) return 0;
    const size_t read = std::fread(buffer, 1, static_cast<size_t>(count), file);
    // fread returns a short count both at the end of the file and after an error. Only ferror
    // tells them apart.
    if (read < static_cast<size_t>(count) && std::ferror(file))
        RThrow(RException::InvalidData, "Error reading from file \"{0}\".", name);
    return static_cast<int32_t>(read);
}

void RStdFileStream::Seek(int64_t offset, int32_t origin) {
    CheckOpen();
    static constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    // The range checks must come first, because `origin` is the index into the table.
    if (origin < FromStart || origin > FromEnd || !RDisk::Seek(file, offset, origins[origin]))
        RThrow(RException::InvalidData, "Could not perform file seek.");
}

int64_t RStdFileStream::GetPosition() {
    CheckOpen();
    return RDisk::GetPosition(file);
}

int64_t RStdFileStream::GetSize() {
    // The size is found by seeking to the end, so the old position has to be restored afterwards.
    const int64_t position = GetPosition();
    Seek(0, FromEnd);
    const int64_t size = GetPosition();
    Seek(position);
    return size;
}

bool RStdFileStream::IsEndOfStream() {
    // This needs only the position, whereas GetSize would seek to the end and back for each test.
    return GetPosition() >= sizeAtOpen;
}

void RStdFileStream::Flush() {
    CheckOpen();
    if (!RDisk::Flush(file)) ThrowWriteError();
}

void RStdFileStream::Truncate() {
    CheckOpen();
    // Buffered data must reach the file before the cut. Otherwise it could be written later and
    // lengthen the file again.
    if (!RDisk::Flush(file) || !RDisk::Truncate(file, GetPosition())) ThrowWriteError();
}
