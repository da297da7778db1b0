// Uses any text as a format string, with arguments of every kind.
#include "foundation/RException.h"
#include "foundation/texts/RFormatter.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const RString format = RString::FromUTF8({reinterpret_cast<const char*>(data), size});
    try {
        RFormat(format, "text", 3.14159, -42, 1e300, RString("more"), uint64_t{1} << 63, -0.0, format);
    } catch (const RException&) {
    }
    return 0;
}
