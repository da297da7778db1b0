// The first byte chooses the encoding, and the rest is decoded. Text that has been encoded and decoded once
// must not change when that is repeated.
#include <cstdlib>

#include "foundation/texts/RCodePage.h"
#include "foundation/texts/REncoding.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    constexpr size_t others = 3;
    const size_t choice = data[0] % (RCodePages.size() + others);
    const char* const names[others] = {"", "utf8", "utf16"};
    const auto& codec = REncoding::GetCodec(
        RString::FromStaticText(choice < others ? names[choice] : RCodePages[choice - others].names[0]));

    std::u16string text;
    codec.Decode({reinterpret_cast<const char*>(data + 1), size - 1}, text);
    std::string bytes;
    codec.Encode(text, bytes);
    std::u16string again;
    codec.Decode(bytes, again);
    std::string bytesAgain;
    codec.Encode(again, bytesAgain);
    if (bytes != bytesAgain) std::abort();
    return 0;
}
