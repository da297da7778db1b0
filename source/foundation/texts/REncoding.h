#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/texts/RString.h"

// Finds character encodings by the names that documents and servers use:
//   std::u16string text;
//   REncoding::GetCodec("iso-8859-2").Decode(bytes, text);
class REncoding {
public:
    // Converts bytes to UTF-16 and back. Codecs have no mutable state, so all threads share them.
    class Codec {
    public:
        virtual RString GetName() const = 0;

        // Both append to their output. Decoding stops at a 0. In UTF-8, an incomplete sequence is decoded as
        // U+0001, and a byte that can't begin a sequence is skipped. In a code page, an undefined byte is
        // decoded as U+FFFD, and characters that the code page doesn't have are skipped when encoding.
        virtual void Decode(std::string_view bytes, std::u16string& text) const = 0;
        virtual void Encode(std::u16string_view text, std::string& bytes) const = 0;

        virtual std::string_view GetHeader() const { return {}; }  // the bytes with which a file must begin
        virtual int32_t GetUnitSize() const { return 1; }          // bytes per code unit

    protected:
        ~Codec() = default;
    };

    // Returns the codec for UTF-8, UTF-16 (little-endian) or one of 28 code pages, or for ASCII if the name
    // is empty. Throws for any other name.
    static const Codec& GetCodec(const RString& name);
    static const Codec& GetUTF8() noexcept;
};
