#include <gtest/gtest.h>

#include "ExpectNames.h"
#include "modulators/RModulation.h"

namespace {

TEST(StoredNames, OfModulatorsAreParsedBackToTheirEntries) {
    ExpectAllToReadBack<RRangeMode, RLFOMode, RLFOFollowerMode, RLFOEnvelopeMode, RMultiParameterMode,
                        RMultiParameterValueMode, RNoteControllerMode>();
    // Old files hold numbers instead of names, so the order must not change.
    EXPECT_EQ(RParseEnum<RRangeMode>("up only"), RRangeMode::UpOnly);
    EXPECT_EQ(RParseEnum<RNoteControllerMode>("ON/OFF (ALL OCTAVES)"), RNoteControllerMode::OnOffAllOctaves);
}

}  // namespace
