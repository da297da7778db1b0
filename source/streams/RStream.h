#pragma once

#include <cstdint>

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"

// A stream of bytes: a file, a block of memory, a connection, or another form of a second stream, which it
// then works on but does not own. Whoever reads or writes a format takes an RStream and works on them all.
// What a kind of stream cannot do throws "Service ... is not implemented.". Not for two threads at once.
class RStream : public RObject {
public:
    enum Origin : int32_t { FromStart, FromHere, FromEnd };
    enum LineStatus : int32_t { LineEnded, LineGoesOn, NoMoreLines };

    virtual RStream* GetSubStream();

    // All of it or an exception.
    virtual void Write(const void* data, int32_t count);
    virtual void WriteZeros(int32_t count);
    virtual void WriteText(const RString& text);  // as UTF-8
    virtual void WriteTextLine(const RString& text);

    // Gives the number of bytes read: fewer than asked for at the end, then 0.
    virtual int32_t Read(void* buffer, int32_t count);

    // Reads a line of 8-bit text, without its end and carriage returns, and puts a 0 behind it. One that does
    // not fit goes on with the next call.
    virtual LineStatus ReadLineToBuffer(char* buffer, int32_t size);

    // Streams that can only be read go forward only, and stop at their end.
    virtual void Seek(int64_t offset, int32_t origin = FromStart);
    virtual int64_t GetPosition();
    virtual int64_t GetSize();
    virtual bool IsEndOfStream();
    virtual void Flush();
    virtual void Truncate();  // at the position
    virtual bool IsOpen() { return true; }

    RString ReadLine();               // throws at the end
    bool TryReadLine(RString& line);  // false at the end
    RString ReadAllAsHex(bool fromStart);
    RString ReadAllAsText(bool fromStart);
    void CopyTo(RStream& target);  // the rest of this stream

    // For a record that must be there whole.
    void ReadExactly(void* buffer, int32_t count);
    [[noreturn]] static void ThrowReadError();
};
