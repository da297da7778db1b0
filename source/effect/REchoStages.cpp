#include "effect/REchoStages.h"

#include "vector/dispatch/Forwarding.h"

RVEC_OPERATION(5, RMixEchoes)
RVEC_OPERATION(4, RCrossfade)
RVEC_OPERATION(5, RFilterSignals)
RVEC_OPERATION(4, RClip)
RVEC_OPERATION(6, RMixClipped)
