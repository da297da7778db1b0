#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "dsp/filters/REqualizerParameters.h"
#include "dsp/filters/RFilter.h"
#include "dsp/filters/RPullPoint.h"
#include "platform/RLock.h"
#include "streams/xml/RXMLItem.h"
#include "values/REnumNames.h"
#include "values/RStoreContext.h"

// The slope in dB per octave.
enum class RLowPassType : int32_t { LP6, LP12, LP24, LP36, LP48, LP60, LP72, LP84, LP96, LP108, LP120 };
template <>
inline constexpr REnumTable<RLowPassType::LP120> REnumNames<RLowPassType>{
    {"LP 6", "LP 12", "LP 24", "LP 36", "LP 48", "LP 60", "LP 72", "LP 84", "LP 96", "LP 108", "LP 120"}};

enum class RHighPassType : int32_t { HP6, HP12, HP24, HP36, HP48, HP60, HP72, HP84, HP96, HP108, HP120 };
template <>
inline constexpr REnumTable<RHighPassType::HP120> REnumNames<RHighPassType>{
    {"HP 6", "HP 12", "HP 24", "HP 36", "HP 48", "HP 60", "HP 72", "HP 84", "HP 96", "HP 108", "HP 120"}};

// Converts the position of a Q control, 0 to 1, to the Q: from 20 at position 0 to 0.05 at position 1. High
// values of Q get less room on the control.
double RGetQAtPosition(double position) noexcept;
constexpr double RGetPositionOfQ(double q) noexcept {
    const double fraction = (20 - std::clamp(q, 0.05, 20.0)) / 19.95;
    return fraction * fraction * fraction * fraction;
}

// The interface through which an equalizer notifies its editor.
class REqualizerListener {
public:
    virtual void RefreshBand(int32_t band) = 0;  // refreshes everything that shows its settings
    virtual void RepaintCurve() = 0;

protected:
    ~REqualizerListener() = default;
};

// The settings of an equalizer: six bands that the user drags in a graph of frequency and gain, a high-pass
// and a low-pass, and what the user listens to in isolation meanwhile. REqualizerProcessor runs it on sound.
//
// Gains are in dB and frequencies in Hz; values/RLogFrequency.h explains log frequencies. Hold the lock while
// changing settings. Afterwards, call UpdateFilters, or the function that is meant for that change.
class REqualizerBase {
public:
    static constexpr int32_t bandCount = 6;
    static constexpr int32_t maximalHarmonicCount = 16;
    static constexpr double lowestLogFrequency = 1.3010299956639813;  // 20 Hz
    static constexpr double highestLogFrequency = 4.301029995663981;  // 20 kHz

    // In the graph, x is the log frequency of the band and y its gain, from -24 to 24.
    struct BandPoint : RPullPoint {
        BandPoint() { harmonicSwitches.fill(1); }

        void Store(const RStoreContext& context);

        double qPosition = RGetPositionOfQ(0.70710678);
        RFilterType type = RFilterType::Peak;  // one of the types up to Notch
        int32_t order = 0;                     // number of extra passes for types without gain, 0 to 9
        double dynamicGain = 0;                // in dB, -24 to 24; for owners that follow a level, not stored
        // These are only stored and have no effect: a band always filters all channels.
        bool left = true;
        bool right = true;

        // Types with gain can also filter the harmonics of their frequency.
        double harmonicsDepth = 0;  // gain of each harmonic relative to the previous one, -1 to 1
        int32_t harmonicsMaxCount = maximalHarmonicCount;
        double harmonicsSemitones = 12;  // interval from each harmonic to the next, 1 to 48
        bool harmonicsLinear = false;    // at multiples of the frequency: all of them with 12 semitones
        // 0 switches a harmonic off or, for types without gain, one of the extra passes.
        std::array<int8_t, maximalHarmonicCount> harmonicSwitches;
    };

    REqualizerBase();
    virtual ~REqualizerBase() = default;
    REqualizerBase(const REqualizerBase&) = delete;
    REqualizerBase& operator=(const REqualizerBase&) = delete;

    virtual void UpdateFilters() = 0;  // takes the lock

    // Both take the lock. Call UpdateFilters after ResetBands and after loading.
    void ResetBands();
    void Store(const RStoreContext& context);

    // Call this after the user has moved a band in the graph.
    void OnBandChanged(int32_t band);
    // Call this after the user has changed one or more settings of a band in its controls.
    void OnBandControlChanged(int32_t band, int32_t firstKind = 0,
                              int32_t lastKind = REqualizerParameters::kindCount - 1);
    // Call this after something other than the editor has changed the settings, such as a preset or the host.
    void UpdateControls();

    std::array<BandPoint, bandCount> bands;

    // Point to the log frequencies of the high-pass and the low-pass, which the owner holds. Null if the
    // equalizer has none.
    double* highPassLogFrequency = nullptr;
    double* lowPassLogFrequency = nullptr;
    RHighPassType highPassType = RHighPassType::HP12;
    RLowPassType lowPassType = RLowPassType::LP12;

    bool autoListenEnabled = false;   // solos a band while the user drags it
    int32_t autoListenBand = -1;      // the band that the user drags, or -1
    bool bandPassListen = false;      // solos a narrow frequency range instead
    double bandPassFrequency = 1000;  // in Hz
    double bandPassWidth = 0;         // a Q, as its position on a control

    // Named frequency ranges that the editor paints, in the form in which they are stored. Only the editor
    // interprets them.
    RXMLItem areas;

    REqualizerParameters automation{*this};
    REqualizerListener* listener = nullptr;  // null if no editor is open
    RSynchronizer* lock = nullptr;           // the owner's; null if there is only one thread

private:
    void SaveBands(RXMLItem& graph) const;
    void LoadBands(const RXMLItem& graph);
};
