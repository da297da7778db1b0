#pragma once

#include "gui/editors/RFieldEdit.h"
#include "gui/forms/RParameterRows.h"
#include "modulators/RModulation.h"

// Fills the pages that the window of a modulator has for its modes, and stays as long as these.
class RModulatorPages {
public:
    RModulatorPages(const RParameterRows& parameterRows, RModulation& itsModulation, RLFO& edited)
        : rows(parameterRows), modulation(itsModulation), modulator(edited) {}

    void FillNormal(RPanel& page);
    void FillFollower(RPanel& page);
    void FillEnvelope(RPanel& page);
    void FillRandom(RPanel& page);
    void FillPitch(RPanel& page);

private:
    void AddFrequency(RPanel& page);
    void AddLevelTreatment(RPanel& page);
    void AddBandPass(RPanel& page);
    void AddDetector(RPanel& page);
    void AddShift(RPanel& page);
    void AddAutoTune(RPanel& page);

    // The same in several modes. The source is what moves the targets there, as texts name it.
    void AddWave(RPanel& page, const RString& source, RLFOSettings::Name share);
    void AddSideChain(RPanel& page);
    void AddProjection(RPanel& page, const RString& source, const RSetting& isOn, RLFOSettings::Name phase,
                       RLFOSettings::Name interval);

    RRow Add(RPanel& panel, const RString& name, const RString& label, RLFOSettings::Name setting,
             const RString& help) {
        return rows.Add(panel, name, label, modulator.settings[setting], help);
    }
    // With a scale of its own, or wider limits than hosts know.
    RRow Add(RPanel& panel, const RString& name, const RString& label, std::shared_ptr<RValue> value,
             RLFOSettings::Name setting, const RString& help);
    void ShowDetector(RControl& owner);
    ROnFieldEdit TellHost();

    const RParameterRows& rows;
    RModulation& modulation;
    RLFO& modulator;
    RWindowPointer<> detector;
};
