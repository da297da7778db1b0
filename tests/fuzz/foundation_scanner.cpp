// The first line is the pattern, and the rest is the text that it scans.
#include "foundation/RException.h"
#include "foundation/texts/RTextScanner.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const RString input = RString::FromUTF8({reinterpret_cast<const char*>(data), size});
    const int32_t lineEnd = input.FindChar('\n');
    try {
        RTextScanner scanner(input.SubString(0, lineEnd), input.SubString(lineEnd + 1));
        int64_t int64 = 0;
        int32_t int32 = 0;
        int16_t int16 = 0;
        uint8_t byte = 0;
        double number = 0.0;
        float single = 0.0f;
        for (int round = 0; round < 8; ++round)
            scanner.GetDouble(number).GetInt64(int64).GetFloat(single).GetInt32(int32).GetByte(byte).GetInt16(
                int16);
    } catch (const RException&) {
    }
    return 0;
}
