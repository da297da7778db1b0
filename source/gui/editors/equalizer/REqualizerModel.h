#pragma once

#include <functional>

#include "dsp/filters/REqualizerBase.h"
#include "gui/editors/equalizer/REqualizerTypes.h"
#include "gui/graphs/RGraphModel.h"

class RControl;

// Options for the graph of an equalizer.
struct REqualizerOptions {
    // Show a handle for the dynamic gain above or below each band. If both are on, it appears on the side
    // that matches the gain.
    bool hasGainAbove = false;
    bool hasGainBelow = false;
    bool announcesAtRelease = false;  // a drag is reported as one change at its end, not step by step
    std::function<RString(const REqualizerBase::BandPoint&)> toText = {};  // shown beside the dragged band
    // This control gets a column of settings for each band. It must not outlive the graph.
    RControl* bandList = nullptr;
    REqualizerBandButtons buttons = {};  // in the window of a band
};

// The handles in the graph of an equalizer: its bands, and the line beside each band, whose ends show and
// change the width. The x axis is RGraphAxis::OfFrequencies, from 20 Hz to 20 kHz, and the y axis is the gain
// in dB. A press outside the handles with Shift, or always with autoListenEnabled, isolates one frequency.
//
// Changes are written to the equalizer immediately, under its own lock.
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
    bool OnWheel(const RGraphPoint& at, int32_t wheelSteps) override;
    void Reset(const RGraphHandle& handle);  // for a width or a dynamic gain

    // Returns a copy of the present bands. For the GUI thread.
    using Bands = std::array<REqualizerBase::BandPoint, REqualizerBase::bandCount>;
    Bands GetBands() const;

    static double ToPlace(double logFrequency) noexcept;
    static double ToLogFrequency(double place) noexcept;
    const REqualizerOptions options;
    static constexpr double maximalGain = 24;
    static constexpr int32_t pointRadius = 9;  // in unscaled pixels, like all distances here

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
    int32_t unannounced = -1;  // band that the present drag has changed; -1: none
};
