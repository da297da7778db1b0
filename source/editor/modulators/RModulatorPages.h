#pragma once

#include "gui/editors/RFieldEdit.h"
#include "gui/forms/RParameterRows.h"
#include "modulators/RModulation.h"

// Fills the pages in the window of a modulator, one for each mode. This object must outlive the pages.
class RModulatorPages {
public:
    RModulatorPages(const RParameterRows& parameterRows, RModulation& newModulation, RLFO& editedModulator)
        : rows(parameterRows), modulation(newModulation), modulator(editedModulator) {}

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

    // Add controls that several modes have. `source` is what moves the targets in that mode, as the help
    // texts call it.
    void AddLFOAmount(RPanel& page, const RString& source, RLFOSettings::Name amount);
    void AddSideChain(RPanel& page);
    void AddProjection(RPanel& page, const RString& source, const RSetting& isOn, RLFOSettings::Name phase,
                       RLFOSettings::Name interval);

    RRow Add(RPanel& panel, const RString& name, const RString& label, RLFOSettings::Name setting,
             const RString& help) {
        return rows.Add(panel, name, label, modulator.settings[setting], help);
    }
    // Adds a setting whose RValue has another scale or wider limits than the host parameter.
    RRow Add(RPanel& panel, const RString& name, const RString& label, std::shared_ptr<RValue> value,
             RLFOSettings::Name setting, const RString& help);
    void ShowDetector(RControl& owner);
    ROnFieldEdit TellHost();

    const RParameterRows& rows;
    RModulation& modulation;
    RLFO& modulator;
    RWindowPointer<> detector;
};
