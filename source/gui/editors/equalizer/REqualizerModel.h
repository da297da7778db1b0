#pragma once

#include "dsp/filters/REqualizerBase.h"
#include "gui/graphs/RGraphModel.h"

// What can be taken hold of in the graph of an equalizer: its bands, and the ends of the line beside each
// that shows how wide it is. The graph goes from 20 Hz to 20 kHz, as RGraphAxis::OfFrequencies, and its
// height is the gain in dB. Where nothing is, Shift lets one listen to a single frequency.
//
// Changes go to the equalizer at once, which has its own lock for them.
class REqualizerModel final : public RGraphModel {
public:
    enum Kind : int32_t { Band = 1, Width, Ground, Listening };

    explicit REqualizerModel(REqualizerBase& edited) : equalizer(edited) {}
    ~REqualizerModel() override { StopListening(); }

    RGraphHandle Find(const RGraphPoint& at) override;
    RGraphHandle Press(const RGraphPoint& at) override;
    RPointF Grab(const RGraphHandle& held, const RGraphPoint& at) override;
    RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle& held, bool isReleased) override;
    bool Turn(const RGraphPoint& at, int32_t wheelSteps) override;
    void ResetWidth(int32_t band);

    // As they are now, for the thread of the windows.
    using Bands = std::array<REqualizerBase::BandPoint, REqualizerBase::bandCount>;
    Bands GetBands() const;

    static double ToPlace(double logFrequency) noexcept;
    static double ToLogFrequency(double place) noexcept;
    static constexpr int32_t pointRadius = 9;  // in pixels of a normal style, as all distances here

private:
    using BandPoint = REqualizerBase::BandPoint;

    template <class Do>
    void Change(int32_t band, const Do& change);
    RGraphHandle PressGround(const RGraphPoint& at);
    RGraphHandle SwitchOnNearest(const RGraphPoint& at);
    template <class Do>
    void ChangeListening(const Do& change);
    void Listen(const RGraphPoint& at);
    void ListenToBand(int32_t band);
    void StopListening();

    REqualizerBase& equalizer;
    bool isListening = false;
};
