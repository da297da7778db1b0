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

double REqualizerModel::ToPosition(double logFrequency) noexcept {
    return (logFrequency - lowest) / range;
}

double REqualizerModel::ToLogFrequency(double position) noexcept {
    return lowest + range * std::clamp(position, 0.0, 1.0);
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
    if (isDrag && options.notifiesOnRelease)
        pendingBand = band;
    else
        NotifyChange(band);
}

void REqualizerModel::NotifyChange(int32_t band) {
    equalizer.OnBandChanged(band);
    isChanged = true;
}

// --- Hit tests -------------------------------------------------------------------------------------------

// Enabled bands take precedence over disabled ones, and all bands over the lines beside them.
RGraphHandle REqualizerModel::Find(const RGraphPoint& mouse) {
    constexpr double lineLength = 50;
    const Bands bands = GetBands();
    RGraphHandle disabled, width, gain;
    for (int32_t index = 0; index < std::ssize(bands); ++index) {
        const BandPoint& band = bands[static_cast<size_t>(index)];
        const double x = ToPosition(band.x);
        if (mouse.GetDistance(x, band.y) <= pointRadius) {
            if (band.enabled) return {Band, index};
            disabled = {Band, index};
        }
        const bool isOnLine = mouse.GetDistance(mouse.x, band.y) <= pointRadius &&
                              mouse.GetDistance(x, mouse.y) <= pointRadius + lineLength;
        if (!width && isOnLine && band.enabled && RHasWidth(band.type))
            width = {Width, index, mouse.x < x ? -1 : 1};
        const bool isOnGain = mouse.GetDistance(x, mouse.y) <= pointRadius &&
                              mouse.GetDistance(mouse.x, band.y) <= pointRadius + lineLength &&
                              (mouse.y < band.y ? options.hasGainBelow : options.hasGainAbove);
        if (!gain && isOnGain && band.enabled && RHasGain(band.type)) gain = {DynamicGain, index};
    }
    if (disabled) return disabled;
    return width ? width : gain ? gain : RGraphHandle{Background};
}

// --- The mouse -------------------------------------------------------------------------------------------

RGraphHandle REqualizerModel::Press(const RGraphPoint& mouse) {
    if (mouse.modifiers & (RSystemEvent::RightButton | RSystemEvent::MiddleButton)) return {};
    RGraphHandle handle = Find(mouse);
    if (handle.kind == Background)
        handle = PressBackground(mouse);
    else if (mouse.isDoubleClick && handle.kind != Band)
        Reset(handle);
    else if (mouse.isDoubleClick)
        Change(handle.index, [](BandPoint& band) { band.enabled = !band.enabled; });
    if (handle && handle.kind != Listening) ListenToBand(handle.index);
    return handle;
}

RGraphHandle REqualizerModel::PressBackground(const RGraphPoint& mouse) {
    if (mouse.isDoubleClick) return SwitchOnNearest(mouse);
    if (!equalizer.autoListenEnabled && !(mouse.modifiers & RSystemEvent::Shift)) return {};
    Listen(mouse);
    return {Listening};
}

// Turns the nearest disabled band into a new band at the pointer, which the user can drag from there.
RGraphHandle REqualizerModel::SwitchOnNearest(const RGraphPoint& mouse) {
    const Bands bands = GetBands();
    double nearest = std::numeric_limits<double>::max();
    int32_t found = -1;
    for (int32_t index = 0; index < std::ssize(bands); ++index) {
        const BandPoint& band = bands[static_cast<size_t>(index)];
        const double distance =
            std::hypot((ToPosition(band.x) - mouse.x) / mouse.pixel.x, (band.y - mouse.y) / mouse.pixel.y);
        if (!band.enabled && distance < nearest) nearest = distance, found = index;
    }
    if (found < 0) return {};
    Change(found, [&](BandPoint& band) {
        const double dynamicGain = std::exchange(band, {}).dynamicGain;
        band.dynamicGain = dynamicGain;
        band.x = ToLogFrequency(mouse.x);
        band.y = std::clamp(mouse.y, -maximalGain, maximalGain);
    });
    return {Band, found};
}

RGraphHandle REqualizerModel::Move(const RGraphHandle& handle, const RGraphPoint& from,
                                   const RGraphPoint& to) {
    const bool isFine = to.modifiers & RSystemEvent::Control;
    const RPointF offset = to.GetOffsetFrom(from);
    if (handle.kind == Listening) {
        Listen(to);
    } else if (handle.kind == Width) {
        Change(
            handle.index,
            [&](BandPoint& band) { AddWidth(band, offset.x * handle.part * (isFine ? 0.0005 : 0.005)); },
            true);
    } else if (handle.kind == DynamicGain) {
        const double step = 2 * maximalGain * (isFine ? 0.0005 : 0.005);
        Change(
            handle.index,
            [&](BandPoint& band) {
                band.dynamicGain = std::clamp(band.dynamicGain + offset.y * step, -maximalGain, maximalGain);
            },
            true);
    } else {
        constexpr double fineStep = 0.0005;  // of the whole range, for each pixel
        const auto move = [&](BandPoint& band) {
            RPointF position{to.x, to.y};
            if (isFine)
                position = {ToPosition(band.x) + offset.x * fineStep,
                            band.y + offset.y * fineStep * 2 * maximalGain};
            if (!(to.modifiers & RSystemEvent::Shift)) band.x = ToLogFrequency(position.x);
            if (!(to.modifiers & RSystemEvent::Alt))
                band.y = std::clamp(position.y, -maximalGain, maximalGain);
        };
        Change(handle.index, move, true);
    }
    return handle;
}

void REqualizerModel::End(const RGraphHandle&, bool) {
    if (pendingBand >= 0) NotifyChange(std::exchange(pendingBand, -1));
    StopListening();
}

bool REqualizerModel::OnWheel(const RGraphPoint& mouse, int32_t wheelSteps) {
    const RGraphHandle found = Find(mouse);
    if (found.kind != Band || !RHasWidth(GetBands()[static_cast<size_t>(found.index)].type)) return false;
    const double step = mouse.modifiers & RSystemEvent::Control ? 0.0005 : 0.025;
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
void REqualizerModel::Listen(const RGraphPoint& mouse) {
    isListening = true;
    ChangeListening([&] {
        equalizer.bandPassListen = true;
        equalizer.bandPassFrequency = RFromLogFrequency(ToLogFrequency(mouse.x));
        equalizer.bandPassWidth = std::clamp((mouse.y + maximalGain) / (2 * maximalGain), 0.0, 1.0);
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
