#include "gui/system/RHostClientSize.h"

RSize RGetHostClientSize(const RNativeWindow&) {
    return {};
}
