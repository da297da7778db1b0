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
    bool notifiesOnRelease = false;  // a drag is reported as one change at its end, not step by step
    std::function<RString(const REqualizerBase::BandPoint&)> toText = {};  // shown beside the dragged band
    // This control gets a column of settings for each band. It must not outlive the graph.
    RControl* bandList = nullptr;
    REqualizerBandButtons buttons = {};  // in the window of a band
};

// The handles in the graph of an equalizer: its bands, and the line beside each band, whose ends show and
// change the width. The x axis is RGraphAxis::ForFrequencies, from 20 Hz to 20 kHz, and the y axis is the
// gain in dB. A press outside the handles with Shift, or always with autoListenEnabled, isolates one
// frequency.
//
// Changes are written to the equalizer immediately, under its own lock.
class REqualizerModel final : public RGraphModel {
public:
    enum Kind : int32_t { Band = 1, Width, Background, Listening, DynamicGain };

    REqualizerModel(REqualizerBase& editedEqualizer, REqualizerOptions newOptions)
        : options(std::move(newOptions)), equalizer(editedEqualizer) {}
    ~REqualizerModel() override { StopListening(); }

    RGraphHandle Find(const RGraphPoint& mouse) override;
    RGraphHandle Press(const RGraphPoint& mouse) override;
    RGraphHandle Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle& handle, bool isReleased) override;
    bool OnWheel(const RGraphPoint& mouse, int32_t wheelSteps) override;
    void Reset(const RGraphHandle& handle);  // for a width or a dynamic gain

    // Returns a copy of the current bands. For the GUI thread.
    using Bands = std::array<REqualizerBase::BandPoint, REqualizerBase::bandCount>;
    Bands GetBands() const;

    static double ToPosition(double logFrequency) noexcept;
    static double ToLogFrequency(double position) noexcept;
    const REqualizerOptions options;
    static constexpr double maximalGain = 24;
    static constexpr int32_t pointRadius = 9;  // in unscaled pixels, like all distances here

private:
    using BandPoint = REqualizerBase::BandPoint;

    template <class Do>
    void Change(int32_t band, const Do& change, bool isDrag = false);
    void NotifyChange(int32_t band);
    RGraphHandle PressBackground(const RGraphPoint& mouse);
    RGraphHandle SwitchOnNearest(const RGraphPoint& mouse);
    template <class Do>
    void ChangeListening(const Do& change);
    void Listen(const RGraphPoint& mouse);
    void ListenToBand(int32_t band);
    void StopListening();

    REqualizerBase& equalizer;
    bool isListening = false;
    int32_t pendingBand = -1;  // band that the current drag has changed; -1: none
};
