// In a file of its own: the plug-in does without the streams of the compiler's library, which are large.
#include <ostream>

#include "foundation/texts/RString.h"

std::ostream& operator<<(std::ostream& stream, const RString& text) {
    return stream << text.ConvertToUTF8();
}
