#include "platform/RSystemError.h"

#include <cerrno>
#include <system_error>

std::u16string RGetSystemErrorText() {
    const std::string text = std::generic_category().message(errno);
    return {text.begin(), text.end()};
}
