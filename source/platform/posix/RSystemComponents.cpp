#include "platform/RSystemComponents.h"

// There are none here.
RSystemComponents::RSystemComponents() = default;
RSystemComponents::~RSystemComponents() = default;
