#include "gui/editors/envelopes/REnvelopePresetPicture.h"

#include "dsp/envelopes/REnvelopeComputer.h"
#include "gui/editors/RCurvePicture.h"
#include "streams/xml/RXMLItem.h"

namespace {

// If the preset doesn't name this limit, it fits any envelope whose limit has no more than six decimals.
bool HasRange(const RXMLItem& settings, const RString& name, double range) {
    const auto toText = [](double value) { return RString::FromDouble(value, 6); };
    const RString* const text = settings.FindAttribute(name);
    return text ? toText(text->ToDouble()) == toText(range) : toText(range).ToDouble() == range;
}

}  // namespace

RContentImage RMakeEnvelopePresetPicture(const RXMLItem& settings, const REnvelope& envelope,
                                         const RControl& list) {
    if (!HasRange(settings, "minx", envelope.minX) || !HasRange(settings, "maxx", envelope.maxX) ||
        !HasRange(settings, "miny", envelope.minY) || !HasRange(settings, "maxy", envelope.maxY))
        return {};
    REnvelope preset;
    preset.minX = envelope.minX;
    preset.maxX = envelope.maxX;
    preset.minY = envelope.minY;
    preset.maxY = envelope.maxY;
    RXMLItem copy(settings);
    preset.Store(RStoreContext::Load(copy));
    REnvelopeComputer computer;
    computer.BuildFromPoints(preset);
    const auto getValue = [&](double position) {
        const double value = computer.GetValue(envelope.minX + position * (envelope.maxX - envelope.minX));
        return (value - envelope.minY) / (envelope.maxY - envelope.minY);
    };
    return RMakeCurvePicture(list, {48, 48}, getValue, 0, true);
}
