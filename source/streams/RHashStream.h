#pragma once

#include <vector>

#include "streams/RStream.h"

// A write-only stream that computes a digest of its data. Call Write any number of times, then Finish, then
// GetDigestText. A subclass passes the size of its blocks to the constructor and processes them one by one.
class RHashStream : public RStream {
public:
    virtual void Initialize() { fill = 0; }  // starts a new digest
    virtual void Finish();
    virtual void WriteDigest(RStream& target) = 0;
    virtual int32_t GetDigestSize() = 0;
    RString GetDigestText();  // as hexadecimal digits

    void Write(const void* data, int32_t count) override;

protected:
    explicit RHashStream(int32_t blockSize = 0) : block(static_cast<size_t>(blockSize)) {}
    virtual void ProcessBlock(const uint8_t* /*block*/) {}

private:
    std::vector<uint8_t> block;
    size_t fill = 0;
};
