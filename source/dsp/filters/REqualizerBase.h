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

// A control for the Q of a filter gives the narrow ones less room: its position 0 is a Q of 20, 1 one of
// 0.05.
double RGetQAtPosition(double position) noexcept;
constexpr double RGetPositionOfQ(double q) noexcept {
    const double fraction = (20 - std::clamp(q, 0.05, 20.0)) / 19.95;
    return fraction * fraction * fraction * fraction;
}

// The editor of an equalizer, as far as the equalizer knows it.
class REqualizerListener {
public:
    virtual void RefreshBand(int32_t band) = 0;  // whatever shows its settings
    virtual void RepaintCurve() = 0;

protected:
    ~REqualizerListener() = default;
};

// The settings of an equalizer: six bands that the user drags over a graph of frequency and gain, a cut at
// either end, and what he listens to alone meanwhile. REqualizerProcessor filters sound with them.
//
// Gains are in dB, frequencies in Hz; values/RLogFrequency.h tells what a log frequency is. Whoever changes
// settings holds the lock meanwhile, and afterwards calls UpdateFilters or the operation that fits what
// happened.
class REqualizerBase {
public:
    static constexpr int32_t bandCount = 6;
    static constexpr int32_t maximalHarmonicCount = 16;
    static constexpr double lowestLogFrequency = 1.3010299956639813;  // 20 Hz
    static constexpr double highestLogFrequency = 4.301029995663981;  // 20 kHz

    // In the graph it stands at its log frequency and its gain, which is from -24 to 24.
    struct BandPoint : RPullPoint {
        BandPoint() { harmonicSwitches.fill(1); }

        void Store(const RStoreContext& context);

        double qPosition = RGetPositionOfQ(0.70710678);
        RFilterType type = RFilterType::Peak;  // up to Notch
        int32_t order = 0;                     // how often a type without gain filters once more, up to 9
        double dynamicGain = 0;                // in dB, from -24 to 24, for owners that follow a level
        // Only stored: a band filters all channels.
        bool left = true;
        bool right = true;

        // A type with gain may filter once more at each harmonic of its frequency.
        double harmonicsDepth = 0;  // how much of the gain each keeps of the one before, -1 to 1
        int32_t harmonicsMaxCount = maximalHarmonicCount;
        double harmonicsSemitones = 12;  // from each to the next, 1 to 48
        bool harmonicsLinear = false;    // at multiples of the frequency; 12 semitones give each of them
        std::array<int8_t, maximalHarmonicCount> harmonicSwitches;
    };

    REqualizerBase();
    virtual ~REqualizerBase() = default;
    REqualizerBase(const REqualizerBase&) = delete;
    REqualizerBase& operator=(const REqualizerBase&) = delete;

    virtual void UpdateFilters() = 0;  // takes the lock

    // They take the lock. After a reset and after loading the filters want an update.
    void ResetBands();
    void Store(const RStoreContext& context);

    // The user moved a band in the graph.
    void OnBandChanged(int32_t band);
    // He changed one setting of a band in a control, or several.
    void OnBandControlChanged(int32_t band, int32_t firstKind = 0,
                              int32_t lastKind = REqualizerParameters::kindCount - 1);
    // The settings changed under the editor: a preset, the host.
    void UpdateControls();

    std::array<BandPoint, bandCount> bands;

    // Where the owner keeps the log frequencies of the cuts; null for an equalizer without them.
    double* highPassLogFrequency = nullptr;
    double* lowPassLogFrequency = nullptr;
    RHighPassType highPassType = RHighPassType::HP12;
    RLowPassType lowPassType = RLowPassType::LP12;

    bool autoListenEnabled = false;   // to a band while the user drags it
    int32_t autoListenBand = -1;      // the one he drags, or -1
    bool bandPassListen = false;      // to a narrow part of the sound instead
    double bandPassFrequency = 1000;  // in Hz
    double bandPassWidth = 0;         // a position of Q

    // Named ranges of frequency that the editor paints, as they are stored. Only it understands them.
    RXMLItem areas;

    REqualizerParameters automation{*this};
    REqualizerListener* listener = nullptr;  // while an editor is open
    RSynchronizer* lock = nullptr;           // the owner's; null when nobody else is there

private:
    void SaveBands(RXMLItem& graph) const;
    void LoadBands(const RXMLItem& graph);
};
