#include "gui/system/RHostRoom.h"

RSize RGetHostRoom(const RNativeWindow&) {
    return {};
}
