#include "dsp/filters/REqualizerBase.h"

#include <cmath>

#include "dsp/RStoreLimited.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "values/RNumberText.h"

namespace {

std::array<REqualizerBase::BandPoint, REqualizerBase::bandCount> GetDefaultBands() {
    std::array<REqualizerBase::BandPoint, REqualizerBase::bandCount> bands;
    constexpr double distance = (REqualizerBase::highestLogFrequency - REqualizerBase::lowestLogFrequency) /
                                (REqualizerBase::bandCount + 1);
    double logFrequency = REqualizerBase::lowestLogFrequency;
    for (auto& band : bands) {
        band.x = logFrequency += distance;
        band.enabled = false;
    }
    bands.front().type = RFilterType::LowShelf;
    bands.back().type = RFilterType::HighShelf;
    bands[3].enabled = true;
    return bands;
}

// Stores the settings of a cut, if the equalizer has one. At `openEnd`, it cuts nothing.
template <class Type>
void StoreCut(const RStoreContext& context, const RString& name, double* logFrequency, double openEnd,
              Type& type) {
    if (!logFrequency) return;
    RStoreLimited(context, name + "F", *logFrequency, REqualizerBase::lowestLogFrequency,
                  REqualizerBase::highestLogFrequency, openEnd);
    context.Store(name + "Type", type);
}

}  // namespace

double RGetQAtPosition(double position) noexcept {
    return 20 - 19.95 * std::sqrt(std::sqrt(position));
}

void REqualizerBase::BandPoint::Store(const RStoreContext& context) {
    RPullPoint::Store(context);
    if (context.saving) {
        context.item->SetAttribute("q", RString::FromDouble(RGetQAtPosition(qPosition), 6));
    } else {
        x = std::clamp(x, lowestLogFrequency, highestLogFrequency);
        y = std::clamp(y, -24.0, 24.0);
        double q = 0;
        RTextToNumber(context.GetAttributeText("q"), q);
        qPosition = RGetPositionOfQ(q);
    }
    context.Store("type", type);
    if (type > RFilterType::Notch) type = RFilterType::Peak;
    RStoreLimited(context, "Order", order, 0, 9, 0);
    RStoreLimited(context, "Harmonics.Depth", harmonicsDepth, -1, 1, 0);
    RStoreLimited(context, "Harmonics.MaxCount", harmonicsMaxCount, 0, maximalHarmonicCount,
                  maximalHarmonicCount);
    RStoreLimited(context, "Harmonics.Semitones", harmonicsSemitones, 1, 48, 12);
    context.Store("Harmonics.Linear", harmonicsLinear, false);
    context.Store("L", left, true);
    context.Store("R", right, true);
    if (context.saving || context.item->FindSubItem("Harmonics"))
        context.GetSubItem("Harmonics").StoreByteArray(harmonicSwitches, "Item", 0, true);
}

REqualizerBase::REqualizerBase() : bands(GetDefaultBands()), areas("Areas") {
    areas.SetAttributeInt("MaximizeRows", 1);
}

void REqualizerBase::ResetBands() {
    const RSynchronizerLock guard(lock);
    bands = GetDefaultBands();
}

void REqualizerBase::Store(const RStoreContext& context) {
    const RStoreContext graph = context.GetSubItem("Graph");
    RXMLItem& areasItem = *context.GetSubItem("Areas").item;
    if (context.saving) SaveBands(*graph.item);
    const RSynchronizerLock guard(lock);
    if (context.saving) {
        areasItem = areas;
    } else {
        LoadBands(*graph.item);
        areas = areasItem;
    }
    context.Store("AutoListenEnabled", autoListenEnabled, false);
    StoreCut(context, "HighPass", highPassLogFrequency, lowestLogFrequency, highPassType);
    StoreCut(context, "LowPass", lowPassLogFrequency, highestLogFrequency, lowPassType);
}

void REqualizerBase::SaveBands(RXMLItem& graph) const {
    graph.DeleteSubItems();
    for (BandPoint& band : RCopyLocked(bands, lock))
        band.Store(RStoreContext::Save(*graph.AppendSubItem("point")));
}

void REqualizerBase::LoadBands(const RXMLItem& graph) {
    auto loaded = GetDefaultBands();
    for (BandPoint& band : loaded)
        band.enabled = false;  // unless the document has it
    auto band = loaded.begin();
    for (const auto& point : graph.GetSubItems())
        if (band != loaded.end() && point->GetName().EqualsNoCase("point"))
            (band++)->Store(RStoreContext::Load(*point));
    bands = loaded;
}

void REqualizerBase::OnBandChanged(int32_t band) {
    automation.SendChangedValues(band, 0, REqualizerParameters::kindCount - 1);
    UpdateFilters();
    if (listener) listener->RefreshBand(band);
}

void REqualizerBase::OnBandControlChanged(int32_t band, int32_t firstKind, int32_t lastKind) {
    automation.SendChangedValues(band, firstKind, lastKind);
    UpdateFilters();
    if (listener) listener->RepaintCurve();
}

void REqualizerBase::UpdateControls() {
    if (!listener) return;
    for (int32_t band = 0; band < bandCount; ++band)
        listener->RefreshBand(band);
    listener->RepaintCurve();
}
