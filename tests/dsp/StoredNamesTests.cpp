#include <gtest/gtest.h>

#include "ExpectNames.h"
#include "dsp/crossovers/RCrossover.h"
#include "dsp/envelopes/REnvelope.h"
#include "dsp/filters/REqualizerBase.h"
#include "dsp/filters/RFilter.h"
#include "dsp/followers/RDynamicsProcessorFollower.h"
#include "dsp/generators/RSignalGenerator.h"

namespace {

TEST(StoredNames, OfSoundSettingsAreParsedBackToTheirEntries) {
    ExpectAllToReadBack<RLowPassType, RHighPassType, RCrossoverGeneralizedType, RAttackReleaseMode,
                        RReleaseTimeMode, RSignalGeneratorMode, REnvelopeCurveType, REnvelopeSmoothingType>();
    ExpectNamesToReadBack<RFilterType>({"AllPass"});
    EXPECT_EQ(RParseEnum<RFilterType>("allpass"), RFilterType::AllPass);
    EXPECT_EQ(RParseEnum<RAttackReleaseMode>("faster"), RAttackReleaseMode::Fast);
}

}  // namespace
