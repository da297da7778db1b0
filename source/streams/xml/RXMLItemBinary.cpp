#include <memory>
#include <string>

#include "foundation/RException.h"
#include "streams/RHexaStream.h"
#include "streams/RMemoryStream.h"
#include "streams/RZLibStream.h"
#include "streams/xml/RXMLItem.h"

namespace {

// Reads the binary data that a text contains as hexadecimal digits.
class HexReader {
public:
    HexReader(const RString& text, bool isCompressed) : compressed(isCompressed) {
        digits.AttachSharedBuffer(std::make_shared<const std::string>(text.ConvertToNarrow()));
        if (compressed) unpacker.Open(&bytes, false);
    }

    RStream& GetStream() {
        if (compressed) return unpacker;
        return bytes;
    }

private:
    bool compressed;
    RMemoryStream digits;
    RHexaStream bytes{digits};
    RZLibStream unpacker;
};

}  // namespace

void RXMLItem::WriteBinaryValue(RStream& source, bool compressed) {
    RMemoryStream digits;
    RHexaStream bytes(digits);
    source.Seek(0);
    if (compressed) {
        RZLibStream packer;
        packer.Open(&bytes, true);
        source.CopyTo(packer);
        packer.Finish();
    } else {
        source.CopyTo(bytes);
    }
    text = RString::FromUTF8(*digits.GetBuffer());
}

void RXMLItem::ReadBinaryValue(RStream& target, bool compressed) const {
    const int64_t start = target.GetPosition();
    HexReader(text, compressed).GetStream().CopyTo(target);
    target.Seek(start);
}

void RXMLItem::SetBinaryValue(const void* data, int32_t count, bool compressed) {
    RMemoryStream bytes;
    bytes.AttachBuffer(data, count);
    WriteBinaryValue(bytes, compressed);
}

int32_t RXMLItem::ReadBinaryValue(void* buffer, int32_t count, bool compressed) const {
    return HexReader(text, compressed).GetStream().Read(buffer, count);
}

void RXMLItem::GetBinaryValue(void* buffer, int32_t count, bool compressed) const {
    const int32_t read = ReadBinaryValue(buffer, count, compressed);
    if (compressed && read != count) throw RException("Value doesn't have correct format.");
}

void RXMLItem::SetXMLValue(const RXMLItem& value, bool compressed) {
    RMemoryStream document;
    value.SaveToStream(document);
    WriteBinaryValue(document, compressed);
}
