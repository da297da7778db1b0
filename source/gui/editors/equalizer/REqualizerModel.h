#pragma once

#include <functional>

#include "dsp/filters/REqualizerBase.h"
#include "gui/editors/equalizer/REqualizerTypes.h"
#include "gui/graphs/RGraphModel.h"

class RControl;

// What the graph of an equalizer has when its owner wants it.
struct REqualizerOptions {
    // Handles for the dynamic gain of each band: where both are, the one that fits it.
    bool hasGainAbove = false;
    bool hasGainBelow = false;
    bool announcesAtRelease = false;  // one change for a whole drag; otherwise each step is one
    std::function<RString(const REqualizerBase::BandPoint&)> toText = {};  // beside a band that is dragged
    // Gets a column of settings for each band, and goes with the graph.
    RControl* bandList = nullptr;
    REqualizerBandButtons buttons = {};  // of that window
};

// What can be taken hold of in the graph of an equalizer: its bands, and the ends of the line beside each
// that shows how wide it is. The graph goes from 20 Hz to 20 kHz, as RGraphAxis::OfFrequencies, and its
// height is the gain in dB. Where nothing is, Shift lets one listen to a single frequency.
//
// Changes go to the equalizer at once, which has its own lock for them.
class REqualizerModel final : public RGraphModel {
public:
    enum Kind : int32_t { Band = 1, Width, Ground, Listening, DynamicGain };

    REqualizerModel(REqualizerBase& edited, REqualizerOptions itsOptions)
        : options(std::move(itsOptions)), equalizer(edited) {}
    ~REqualizerModel() override { StopListening(); }

    RGraphHandle Find(const RGraphPoint& at) override;
    RGraphHandle Press(const RGraphPoint& at) override;
    RPointF Grab(const RGraphHandle& held, const RGraphPoint& at) override;
    RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle& held, bool isReleased) override;
    bool Turn(const RGraphPoint& at, int32_t wheelSteps) override;
    void Reset(const RGraphHandle& handle);  // a width or a dynamic gain

    // As they are now, for the thread of the windows.
    using Bands = std::array<REqualizerBase::BandPoint, REqualizerBase::bandCount>;
    Bands GetBands() const;

    static double ToPlace(double logFrequency) noexcept;
    static double ToLogFrequency(double place) noexcept;
    const REqualizerOptions options;
    static constexpr double mostGain = 24;
    static constexpr int32_t pointRadius = 9;  // in pixels of a normal style, as all distances here

private:
    using BandPoint = REqualizerBase::BandPoint;

    template <class Do>
    void Change(int32_t band, const Do& change, bool isDrag = false);
    void Announce(int32_t band);
    RGraphHandle PressGround(const RGraphPoint& at);
    RGraphHandle SwitchOnNearest(const RGraphPoint& at);
    template <class Do>
    void ChangeListening(const Do& change);
    void Listen(const RGraphPoint& at);
    void ListenToBand(int32_t band);
    void StopListening();

    REqualizerBase& equalizer;
    bool isListening = false;
    int32_t unannounced = -1;  // the band that a drag has changed
};
