// Reads any bytes as text in any encoding. The result must not depend on how many bytes arrive at a time.
#include <cstdlib>
#include <string>

#include "foundation/RException.h"
#include "foundation/texts/RCodePage.h"
#include "streams/RMemoryStream.h"
#include "streams/RStreamTextReader.h"

namespace {

std::u16string ReadLines(const uint8_t* data, size_t size, const RString& encoding, int32_t bufferSize) {
    RMemoryStream source;
    source.AttachBuffer(data, static_cast<int32_t>(size));
    std::u16string all;
    try {
        RStreamTextReader reader(source, encoding, bufferSize);
        for (std::u16string line; reader.ReadLine(line);)
            all += line + u'\n';
    } catch (const RException&) {  // the header is invalid
    }
    return all;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const size_t choice = data[0] % (RCodePages.size() + 3);
    const RString encoding = choice == 0   ? RString()
                             : choice == 1 ? RString("utf-8")
                             : choice == 2 ? RString("utf-16")
                                           : RString::FromCText(RCodePages[choice - 3].names[0]);
    if (ReadLines(data + 1, size - 1, encoding, 1) != ReadLines(data + 1, size - 1, encoding, 4096))
        std::abort();
    return 0;
}
