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

bool RHasRangesOf(const RXMLItem& settings, const REnvelope& edited) {
    return HasRange(settings, "minx", edited.minX) && HasRange(settings, "maxx", edited.maxX) &&
           HasRange(settings, "miny", edited.minY) && HasRange(settings, "maxy", edited.maxY);
}

RContentImage RMakeEnvelopePresetPicture(const RXMLItem& settings, const REnvelope& edited,
                                         const RControl& list) {
    REnvelope preset;
    preset.minX = edited.minX;
    preset.maxX = edited.maxX;
    preset.minY = edited.minY;
    preset.maxY = edited.maxY;
    RXMLItem copy(settings);
    preset.Store(RStoreContext::Load(copy));
    REnvelopeComputer computer;
    computer.BuildFromPoints(preset);
    const auto getValue = [&](double place) {
        const double value = computer.GetValue(edited.minX + place * (edited.maxX - edited.minX));
        return (value - edited.minY) / (edited.maxY - edited.minY);
    };
    return RMakeCurvePicture(list, {48, 48}, getValue, 0, true);
}
