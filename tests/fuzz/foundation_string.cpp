// Edits any text and reads numbers from it, and checks what must hold between these operations.
#include <cstdlib>

#include "foundation/texts/RString.h"
#include "foundation/texts/RStringList.h"
#include "foundation/texts/RWordSimilarity.h"

namespace {

void Expect(bool holds) {
    if (!holds) std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const RString text = RString::FromUTF8({reinterpret_cast<const char*>(data), size});
    text.ToDouble();
    text.ToInteger(16);

    const RString needle = text.SubString(text.Length() / 3, 2);
    RString edited = text;
    const int32_t places = edited.ReplaceNoCase(needle, "");
    Expect(edited.Length() == text.Length() - places * needle.Length());

    RStringList pieces;
    text.SplitAtText(needle, pieces);
    Expect(pieces.Join("") == edited);

    edited = text;
    edited.Trim();
    edited.Trim();
    Expect(edited.IsEmpty() || text.FindNoCase(edited) >= 0);
    Expect(edited.UpperCase().CompareNoCase(edited) == 0 && edited.UpperCase().GetHash() == edited.GetHash());
    if (size < 200) RWordSimilarity(text, edited);
    return 0;
}
