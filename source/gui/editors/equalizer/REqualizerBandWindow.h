#pragma once

#include "dsp/filters/REqualizerBase.h"
#include "gui/controls/RWindow.h"
#include "gui/editors/equalizer/REqualizerTypes.h"
#include "gui/forms/RSetting.h"
#include "values/REditorMode.h"
#include "values/RValue.h"

class RPanel;
struct RRow;

// A window with all settings of one band of an equalizer. Changes take effect immediately and post onChange.
class REqualizerBandWindow final : public RWindow {
public:
    REqualizerBandWindow(RControl* newOwner, REqualizerBase& newEqualizer, int32_t newBand,
                         REqualizerBandButtons buttons = {});

private:
    using BandPoint = REqualizerBase::BandPoint;

    void AddTypes();
    void AddType(RControl& row, RFilterType type);
    void AddGeneralRows();
    void AddHarmonicsRows();
    void AddHarmonicSwitches(RPanel& panel);
    void BeginGrid(RPanel& panel) const;
    RRow AddNumber(RPanel& panel, const RString& rowName, const RString& label,
                   const std::shared_ptr<RValue>& value, const RSetting& setting) const;

    BandPoint GetBand() const;
    void Change(const std::function<void(BandPoint&)>& change);
    template <class Part, class T>
    RSetting Link(T Part::*field);  // a field of the band
    RXMLItem Store() const;
    void Apply(RXMLItem& item);
    void Copy() const;
    void Paste();
    void LoadFile();
    void SaveFile();

    REqualizerBase& equalizer;
    const int32_t band;
    const REditorMode mode;
};
