#pragma once

#include <memory>

#include "dsp/envelopes/RADSR.h"
#include "dsp/generators/RSignalGenerator.h"
#include "plugin/parameters/RSettingParameters.h"

// These functions turn the settings of signal generators and envelopes into host parameters. Songs refer to
// them by position, so the order must never change. The lock prevents changes during a block of sound. The
// prefix comes before the names: "LFO 1 - Shape".
using RSettingParametersPointer = std::unique_ptr<RSettingParameters>;

// For signal generators. After a change, the audio thread recomputes the table
// (RSignalGenerator::UpdateIfPending).
RSettingParametersPointer RMakeShapeParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);
RSettingParametersPointer RMakeStepValueParameters(RSignalGenerator&, RSynchronizer& lock,
                                                   const RString& prefix);
RSettingParametersPointer RMakeStepShapeParameters(RSignalGenerator&, RSynchronizer& lock,
                                                   const RString& prefix);
RSettingParametersPointer RMakeTransformationParameters(RSignalGenerator&, RSynchronizer& lock,
                                                        const RString& prefix);
RSettingParametersPointer RMakeShapeHarmonicParameters(RSignalGenerator&, RSynchronizer& lock,
                                                       const RString& prefix);
RSettingParametersPointer RMakeHarmonicParameters(RSignalGenerator&, RSynchronizer& lock,
                                                  const RString& prefix);

// After a change, the audio thread recomputes the envelope (RADSR::UpdateIfPending).
RSettingParametersPointer RMakeADSRParameters(RADSR&, RSynchronizer& lock, const RString& prefix);

// For the first five points. Code that uses the envelope learns of changes through onSet.
RSettingParametersPointer RMakeEnvelopeParameters(REnvelope&, RSynchronizer& lock, const RString& prefix);
