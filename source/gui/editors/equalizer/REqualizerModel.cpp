#include "gui/editors/equalizer/REqualizerModel.h"

#include <limits>

#include "foundation/threads/RSynchronizerLock.h"
#include "values/RLogFrequency.h"

namespace {

constexpr double lowest = REqualizerBase::lowestLogFrequency;
constexpr double range = REqualizerBase::highestLogFrequency - lowest;

void AddWidth(REqualizerBase::BandPoint& band, double width) {
    band.qPosition = std::clamp(band.qPosition + width, 0.0, 1.0);
}

}  // namespace

double REqualizerModel::ToPlace(double logFrequency) noexcept {
    return (logFrequency - lowest) / range;
}

double REqualizerModel::ToLogFrequency(double place) noexcept {
    return lowest + range * std::clamp(place, 0.0, 1.0);
}

REqualizerModel::Bands REqualizerModel::GetBands() const {
    const RSynchronizerLock guard(equalizer.lock);
    return equalizer.bands;
}

template <class Do>
void REqualizerModel::Change(int32_t band, const Do& change, bool isDrag) {
    {
        const RSynchronizerLock guard(equalizer.lock);
        change(equalizer.bands[static_cast<size_t>(band)]);
    }
    if (isDrag && options.announcesAtRelease)
        unannounced = band;
    else
        Announce(band);
}

void REqualizerModel::Announce(int32_t band) {
    equalizer.OnBandChanged(band);
    isChanged = true;
}

// --- Hit tests -------------------------------------------------------------------------------------------

// Enabled bands take precedence over disabled ones, and all bands over the lines beside them.
RGraphHandle REqualizerModel::Find(const RGraphPoint& at) {
    constexpr double lineLength = 50;
    const Bands bands = GetBands();
    RGraphHandle disabled, width, gain;
    for (int32_t index = 0; index < std::ssize(bands); ++index) {
        const BandPoint& band = bands[static_cast<size_t>(index)];
        const double x = ToPlace(band.x);
        if (at.GetDistance(x, band.y) <= pointRadius) {
            if (band.enabled) return {Band, index};
            disabled = {Band, index};
        }
        const bool isOnLine = at.GetDistance(at.x, band.y) <= pointRadius &&
                              at.GetDistance(x, at.y) <= pointRadius + lineLength;
        if (!width && isOnLine && band.enabled && RHasWidth(band.type))
            width = {Width, index, at.x < x ? -1 : 1};
        const bool isOnGain = at.GetDistance(x, at.y) <= pointRadius &&
                              at.GetDistance(at.x, band.y) <= pointRadius + lineLength &&
                              (at.y < band.y ? options.hasGainBelow : options.hasGainAbove);
        if (!gain && isOnGain && band.enabled && RHasGain(band.type)) gain = {DynamicGain, index};
    }
    if (disabled) return disabled;
    return width ? width : gain ? gain : RGraphHandle{Ground};
}

// --- The mouse -------------------------------------------------------------------------------------------

RGraphHandle REqualizerModel::Press(const RGraphPoint& at) {
    if (at.modifiers & (RSystemEvent::RightButton | RSystemEvent::MiddleButton)) return {};
    RGraphHandle held = Find(at);
    if (held.kind == Ground)
        held = PressGround(at);
    else if (at.isDoubleClick && held.kind != Band)
        Reset(held);
    else if (at.isDoubleClick)
        Change(held.index, [](BandPoint& band) { band.enabled = !band.enabled; });
    if (held && held.kind != Listening) ListenToBand(held.index);
    return held;
}

RPointF REqualizerModel::Grab(const RGraphHandle& held, const RGraphPoint& at) {
    if (held.kind != Band) return {at.x, at.y};
    const BandPoint band = GetBands()[static_cast<size_t>(held.index)];
    return {ToPlace(band.x), band.y};
}

RGraphHandle REqualizerModel::PressGround(const RGraphPoint& at) {
    if (at.isDoubleClick) return SwitchOnNearest(at);
    if (!equalizer.autoListenEnabled && !(at.modifiers & RSystemEvent::Shift)) return {};
    Listen(at);
    return {Listening};
}

// Turns the nearest disabled band into a new band at the pointer, which the user can drag from there.
RGraphHandle REqualizerModel::SwitchOnNearest(const RGraphPoint& at) {
    const Bands bands = GetBands();
    double nearest = std::numeric_limits<double>::max();
    int32_t found = -1;
    for (int32_t index = 0; index < std::ssize(bands); ++index) {
        const BandPoint& band = bands[static_cast<size_t>(index)];
        const double distance =
            std::hypot((ToPlace(band.x) - at.x) / at.pixel.x, (band.y - at.y) / at.pixel.y);
        if (!band.enabled && distance < nearest) nearest = distance, found = index;
    }
    if (found < 0) return {};
    Change(found, [&](BandPoint& band) {
        const double dynamicGain = std::exchange(band, {}).dynamicGain;
        band.dynamicGain = dynamicGain;
        band.x = ToLogFrequency(at.x);
        band.y = std::clamp(at.y, -maximalGain, maximalGain);
    });
    return {Band, found};
}

RGraphHandle REqualizerModel::Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) {
    const bool isFine = to.modifiers & RSystemEvent::Control;
    const RPointF way = to.GetOffsetFrom(from);
    if (held.kind == Listening) {
        Listen(to);
    } else if (held.kind == Width) {
        Change(
            held.index,
            [&](BandPoint& band) { AddWidth(band, way.x * held.part * (isFine ? 0.0005 : 0.005)); }, true);
    } else if (held.kind == DynamicGain) {
        const double step = 2 * maximalGain * (isFine ? 0.0005 : 0.005);
        Change(
            held.index,
            [&](BandPoint& band) {
                band.dynamicGain = std::clamp(band.dynamicGain + way.y * step, -maximalGain, maximalGain);
            },
            true);
    } else {
        constexpr double finePart = 0.0005;  // of the whole range, for each pixel
        const auto move = [&](BandPoint& band) {
            RPointF place{to.x, to.y};
            if (isFine)
                place = {ToPlace(band.x) + way.x * finePart, band.y + way.y * finePart * 2 * maximalGain};
            if (!(to.modifiers & RSystemEvent::Shift)) band.x = ToLogFrequency(place.x);
            if (!(to.modifiers & RSystemEvent::Alt)) band.y = std::clamp(place.y, -maximalGain, maximalGain);
        };
        Change(held.index, move, true);
    }
    return held;
}

void REqualizerModel::End(const RGraphHandle&, bool) {
    if (unannounced >= 0) Announce(std::exchange(unannounced, -1));
    StopListening();
}

bool REqualizerModel::OnWheel(const RGraphPoint& at, int32_t wheelSteps) {
    const RGraphHandle found = Find(at);
    if (found.kind != Band || !RHasWidth(GetBands()[static_cast<size_t>(found.index)].type)) return false;
    const double step = at.modifiers & RSystemEvent::Control ? 0.0005 : 0.025;
    Change(found.index, [&](BandPoint& band) { AddWidth(band, wheelSteps * step); });
    return true;
}

void REqualizerModel::Reset(const RGraphHandle& handle) {
    const auto field = handle.kind == Width ? &BandPoint::qPosition : &BandPoint::dynamicGain;
    Change(handle.index, [field](BandPoint& band) { band.*field = BandPoint().*field; });
}

// --- Listening -------------------------------------------------------------------------------------------

template <class Do>
void REqualizerModel::ChangeListening(const Do& change) {
    {
        const RSynchronizerLock guard(equalizer.lock);
        change();
    }
    equalizer.UpdateFilters();
    isChanged = true;
}

// Solos a single frequency. The higher the pointer, the wider the range that is heard around it.
void REqualizerModel::Listen(const RGraphPoint& at) {
    isListening = true;
    ChangeListening([&] {
        equalizer.bandPassListen = true;
        equalizer.bandPassFrequency = RFromLogFrequency(ToLogFrequency(at.x));
        equalizer.bandPassWidth = std::clamp((at.y + maximalGain) / (2 * maximalGain), 0.0, 1.0);
    });
}

// Solos the dragged band if the user has enabled that.
void REqualizerModel::ListenToBand(int32_t band) {
    if (!equalizer.autoListenEnabled) return;
    isListening = true;
    ChangeListening([&] { equalizer.autoListenBand = band; });
}

void REqualizerModel::StopListening() {
    if (!std::exchange(isListening, false)) return;
    ChangeListening([&] {
        equalizer.bandPassListen = false;
        equalizer.autoListenBand = -1;
    });
}
