#pragma once

#include <memory>

#include "dsp/envelopes/RADSR.h"
#include "dsp/generators/RSignalGenerator.h"
#include "plugin/parameters/RParameterRun.h"

// These functions turn the settings of signal generators and envelopes into host parameters. Songs refer to
// them by position, so the order must never change. The lock prevents changes during a block of sound. The
// prefix comes before the names: "LFO 1 - Shape".
using RParameterRunPointer = std::unique_ptr<RParameterRun>;

// For signal generators. After a change, the audio thread recomputes the table
// (RSignalGenerator::UpdateIfPending).
RParameterRunPointer RMakeShapeParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);
RParameterRunPointer RMakeStepValueParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);
RParameterRunPointer RMakeStepShapeParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);
RParameterRunPointer RMakeTransformationParameters(RSignalGenerator&, RSynchronizer& lock,
                                                   const RString& prefix);
RParameterRunPointer RMakeShapeHarmonicParameters(RSignalGenerator&, RSynchronizer& lock,
                                                  const RString& prefix);
RParameterRunPointer RMakeHarmonicParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);

// After a change, the audio thread recomputes the envelope (RADSR::UpdateIfPending).
RParameterRunPointer RMakeADSRParameters(RADSR&, RSynchronizer& lock, const RString& prefix);

// For the first five points. Code that uses the envelope learns of changes through onSet.
RParameterRunPointer RMakeEnvelopeParameters(REnvelope&, RSynchronizer& lock, const RString& prefix);
