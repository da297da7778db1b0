#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/texts/RString.h"

// Character encodings by the names that documents and servers give them:
//   std::u16string text;
//   REncoding::GetCodec("iso-8859-2").Decode(bytes, text);
class REncoding {
public:
    // Turns bytes into UTF-16 and back. A codec holds nothing that changes, so all threads share it.
    class Codec {
    public:
        virtual RString GetName() const = 0;

        // Both append. Decoding ends at a 0; a byte that means nothing becomes U+FFFD, a broken UTF-8
        // sequence U+0001. Encoding leaves out what the encoding has no byte for.
        virtual void Decode(std::string_view bytes, std::u16string& text) const = 0;
        virtual void Encode(std::u16string_view text, std::string& bytes) const = 0;

        virtual std::string_view GetHeader() const { return {}; }  // the bytes that begin a file
        virtual int32_t GetUnitSize() const { return 1; }          // bytes of a line feed

    protected:
        ~Codec() = default;
    };

    // ASCII for an empty name, UTF-8, UTF-16 (little-endian) or one of 28 code pages; throws for any other.
    static const Codec& GetCodec(const RString& name);
    static const Codec& GetUTF8() noexcept;
};
