// In a separate file, because the plug-in does without the standard library's streams, which are large.
#include <ostream>

#include "foundation/texts/RString.h"

std::ostream& operator<<(std::ostream& stream, const RString& text) {
    return stream << text.ConvertToUTF8();
}
