#pragma once

#include <memory>

#include "dsp/envelopes/RADSR.h"
#include "dsp/generators/RSignalGenerator.h"
#include "plugin/parameters/RParameterRun.h"

// The settings of signal generators and envelopes as parameters of the host. Songs know each by its place, so
// the order never changes. The lock keeps changes away from a block of sound; the prefix comes before the
// names: "LFO 1 - Shape".
using RParameterRunPointer = std::unique_ptr<RParameterRun>;

// Of a signal generator. The audio thread computes its table anew (RSignalGenerator::UpdateIfPending).
RParameterRunPointer RMakeShapeParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);
RParameterRunPointer RMakeStepValueParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);
RParameterRunPointer RMakeStepShapeParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);
RParameterRunPointer RMakeTransformationParameters(RSignalGenerator&, RSynchronizer& lock,
                                                   const RString& prefix);
RParameterRunPointer RMakeShapeHarmonicParameters(RSignalGenerator&, RSynchronizer& lock,
                                                  const RString& prefix);
RParameterRunPointer RMakeHarmonicParameters(RSignalGenerator&, RSynchronizer& lock, const RString& prefix);

// The audio thread computes the envelope anew (RADSR::UpdateIfPending).
RParameterRunPointer RMakeADSRParameters(RADSR&, RSynchronizer& lock, const RString& prefix);

// The first five points. Whoever uses the envelope hears of changes through onSet.
RParameterRunPointer RMakeEnvelopeParameters(REnvelope&, RSynchronizer& lock, const RString& prefix);
