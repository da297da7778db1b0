#pragma once

#include <cstdint>

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"

// Base class of all byte streams: files, memory, network connections, and streams that convert the data of
// another stream (which they don't own). Code for a file format takes an RStream, so it works with all of
// them. Unsupported operations throw "Service ... is not implemented.". Not thread-safe.
class RStream : public RObject {
public:
    enum Origin : int32_t { FromStart, FromCurrent, FromEnd };
    enum LineStatus : int32_t { LineEnded, LineGoesOn, NoMoreLines };

    virtual RStream* GetSubStream();  // the stream whose data this one converts

    // These write everything, or throw.
    virtual void Write(const void* data, int32_t count);
    virtual void WriteZeros(int32_t count);
    virtual void WriteText(const RString& text);  // as UTF-8
    virtual void WriteTextLine(const RString& text);

    // Returns the number of bytes read: fewer than requested at the end of the stream, then 0.
    virtual int32_t Read(void* buffer, int32_t count);

    // Reads a line of 8-bit text, without carriage returns and the line feed, and appends a 0. If the line
    // doesn't fit into the buffer, this returns LineGoesOn, and the next call continues the line.
    virtual LineStatus ReadLineToBuffer(char* buffer, int32_t size);

    // The default Seek reads and skips data, so it can only go forward, and stops at the end.
    virtual void Seek(int64_t offset, int32_t origin = FromStart);
    virtual int64_t GetPosition();
    virtual int64_t GetSize();
    virtual bool IsEndOfStream();
    virtual void Flush();
    virtual void Truncate();  // removes everything after the current position
    virtual bool IsOpen() { return true; }

    RString ReadLine();               // throws at the end
    bool TryReadLine(RString& line);  // false at the end
    RString ReadAllAsHex(bool fromStart);
    RString ReadAllAsText(bool fromStart);
    void CopyTo(RStream& target);  // copies the rest of this stream

    // Reads exactly `count` bytes, or throws.
    void ReadExactly(void* buffer, int32_t count);
    [[noreturn]] static void ThrowReadError();
};
