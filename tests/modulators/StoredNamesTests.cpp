#include <gtest/gtest.h>

#include "ExpectNames.h"
#include "modulators/RModulation.h"

namespace {

TEST(StoredNames, OfModulatorsReadBack) {
    ExpectAllToReadBack<RRangeMode, RLFOMode, RLFOFollowerMode, RLFOEnvelopeMode, RMultiParameterMode,
                        RMultiParameterValueMode, RNoteControllerMode>();
    // Old files hold the order.
    EXPECT_EQ(RParseEnum<RRangeMode>("up only"), RRangeMode::UpOnly);
    EXPECT_EQ(RParseEnum<RNoteControllerMode>("ON/OFF (ALL OCTAVES)"), RNoteControllerMode::OnOffAllOctaves);
}

}  // namespace
