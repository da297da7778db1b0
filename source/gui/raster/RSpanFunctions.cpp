#include "gui/raster/RSpanFunctions.h"

#include <array>
#include <cstring>

#include "gui/raster/Channels.h"

// In the rules, d is the target's colour, s the source's colour, and w the weight: how much the source
// changes the target, computed from the source's alpha and the coverage or opacity.
namespace {

// Divides by 256 instead of 255: full weight turns 255 into 254, and weight 0 still subtracts 1. So a blend
// must not be replaced by a copy because the colour is opaque, nor skipped because the weight is tiny.
Channels Blend(Channels x, Channels d, Channels w) {
    return (x * w + d * (255 - w)) >> 8;
}

Channels Gain(Channels s, Channels w) {
    return (s + 1) * w >> 8;
}
Channels Loss(Channels s, Channels w) {
    return (256 - s) * w >> 8;
}

// Scales the distance from middle grey by strength / 255.
Channels Contrast(Channels d, Channels strength) {
    const Channels distance = Max(d, 127) - Min(d, 127);
    // A product that exceeds 16 bits is far beyond black or white, too.
    const Channels product = Select(UpperProduct(distance, strength) == 0, distance * strength, 0xFFFF);
    const Channels stretched = UpperProduct(product, 0x8081) >> 7;  // product / 255
    return Select(d < 127, Reduce(127, stretched), Min(127 + stretched, 255));
}

// Changes the brightness and keeps the hue.
Channels Rescale(Channels d, Channels brightness) {
    return Select(Brightest(d) == 0, brightness, d * brightness / Brightest(d));
}

// Returns how much each channel lacks in the pure colour of this hue: 0 if it is full, 255 if it is absent.
Channels MissingFromHue(Channels s) {
    const Channels blue = Blue(s), green = Green(s), red = Red(s), lead = Brightest(s);
    const Channels start = Select(red == lead, 0, Select(green == lead, 85, 170));
    const Channels turn = Select(red == lead, green - blue, Select(green == lead, blue - red, red - green));
    const Channels angle = Max(turn, 0 - turn) * 255 / ((lead - Darkest(s)) * 6);
    const Channels hue = Select(turn < 0, start - angle, start + angle) & 255;
    // The hue circle has six sectors of 256 steps. Red is absent in the third and fourth; for blue and green,
    // the circle is shifted by one third and two thirds.
    const Channels turned = hue * 6 + Channels(Lanes{512, 0, 512, 0, 512, 0, 512, 0}, Lanes{} + 1024);
    const Channels position = Select(turned < 1536, turned, turned - 1536);
    return Min(Min(Reduce(position, 256), Reduce(1279, position)), 255);
}

// Each rule returns the new colours of four pixels. The alpha of its result is ignored.
struct Rules {
    using C = Channels;
    static C Alphablend(C d, C s, C w) { return Blend(s, d, w); }
    static C Modulate(C d, C s, C w) { return Blend((d + 1) * s >> 8, d, w); }
    static C Copy(C, C s, C) { return s; }
    static C Overlay(C d, C s, C w) { return Select(Alpha(d) == 0, s, Blend(s, d, w)); }
    static C Color(C d, C s, C w) {
        const C value = Brightest(d), saturation = (value - Darkest(d)) * 255 / value;
        const C missing = (saturation + 1) * MissingFromHue(s) >> 8;
        return Blend((255 - missing) * (value + 1) >> 8, d, w);
    }
    static C Invert(C d, C, C w) { return Blend(255 - d, d, w); }
    static C Add(C d, C s, C w) { return Min(d + Gain(s, w), 255); }
    static C Subtract(C d, C s, C w) { return Reduce(d, Gain(s, w)); }
    static C Lighten(C d, C s, C w) { return Rescale(d, Min(Brightest(d) + Gain(Brightest(s), w), 255)); }
    static C Darken(C d, C s, C w) { return Rescale(d, Reduce(Brightest(d), Loss(Brightest(s), w))); }
    static C Difference(C d, C s, C w) { return Blend(Reduce(s, d), d, w); }
    static C IncContrast(C d, C s, C w) { return Blend(Contrast(d, 4335 - 16 * s), d, w); }
    static C DecContrast(C d, C s, C w) { return Blend(Contrast(d, s), d, w); }
    static C LightenByContrast(C d, C s, C w) {
        return Select(Gain(s, w) == 255, 255, Min(d * 255 / (255 - Gain(s, w)), 255));
    }
    static C DarkenByContrast(C d, C s, C w) { return Reduce(d, Loss(s, w)) * 255 / (255 - Loss(s, w)); }
    static C AddAndOverflow(C d, C s, C) { return (d + s) & 255; }
};

// `isWhole` means that the coverage is 255, so that the weight is simply the source's alpha. It makes blits a
// quarter faster.
template <auto rule>
Pixels BlendPixels(Pixels target, Pixels source, Channels coverage, bool isWhole) {
    const Channels d(target), s(source);
    const Channels w = isWhole ? Alpha(s) : (Alpha(s) + 1) * coverage >> 8;
    const Channels alpha = rule == Rules::Copy ? w : rule == Rules::Overlay ? Min(d + w, 255) : d;
    return (Pixels(rule(d, s, w)) & 0x00FFFFFF) | (Pixels(alpha) & 0xFF000000);
}

Pixels Load(const RColor* from, int32_t count) {
    Pixels pixels = {};
    std::memcpy(&pixels, from, static_cast<size_t>(count) * sizeof(RColor));
    return pixels;
}

void Store(RColor* to, Pixels pixels, int32_t count) {
    std::memcpy(static_cast<void*>(to), &pixels, static_cast<size_t>(count) * sizeof(RColor));
}

Channels LoadCoverage(const uint8_t* from, int32_t count) {
    int32_t bytes = 0;
    std::memcpy(&bytes, from, static_cast<size_t>(count));
    const __m128i four = _mm_unpacklo_epi8(_mm_cvtsi32_si128(bytes), __m128i{});
    return Channels(Lanes(_mm_unpacklo_epi16(four, four)));
}

// Stores the pixels that draw(i, size) returns, where i is the first pixel of a block. Callers are marked
// [[gnu::flatten]], and `draw` is passed by reference: otherwise, values that are the same for all blocks are
// computed again for each block.
template <class Draw>
void ForEachBlock(RColor* row, int32_t count, const Draw& draw) {
    if (count < 4) {
        for (int32_t i = 0; i < count; ++i)
            Store(row + i, draw(i, 1), 1);
        return;
    }
    // The last block overlaps the one before it, so it is computed first, from the unchanged pixels.
    const Pixels last = draw(count - 4, 4);
#pragma GCC unroll 2  // otherwise the speed depends on the loop's position in memory
    for (int32_t i = 0; i < count - 4; i += 4)
        Store(row + i, draw(i, 4), 4);
    Store(row + count - 4, last, 4);
}

template <auto rule>
[[gnu::flatten]] void BlendSolid(RColor* row, int32_t count, RColor color, uint8_t coverage) {
    const Pixels source = Pixels{} + Load(&color, 1)[0];
    const auto blend = [&](int32_t i, int32_t size) {
        return BlendPixels<rule>(Load(row + i, size), source, coverage, false);
    };
    ForEachBlock(row, count, blend);
}

template <auto rule>
[[gnu::flatten]] void BlendMask(RColor* row, int32_t rowStep, RSize area, RColor color, const uint8_t* mask,
                                int32_t maskStep, bool skipUncovered) {
    const Pixels source = Pixels{} + Load(&color, 1)[0];
    const auto blendPixels = [&](Pixels target, Channels coverage) {
        const Pixels blended = BlendPixels<rule>(target, source, coverage, false);
        if (!skipUncovered) return blended;
        return Pixels(coverage.even) == 0 ? target : blended;
    };
    // The four pixels around a point of an antialiased line. They are loaded and stored one by one, because
    // the next point is drawn over some of them and would otherwise have to wait for the stores.
    if (area == RSize{2, 2}) {
        RColor* const below = row + rowStep;
        const uint8_t coverage[] = {mask[0], mask[1], mask[maskStep], mask[maskStep + 1]};
        const Pixels target = {Load(row, 1)[0], Load(row + 1, 1)[0], Load(below, 1)[0],
                               Load(below + 1, 1)[0]};
        const Pixels blended = blendPixels(target, LoadCoverage(coverage, 4));
        Store(row, Pixels{blended[0]}, 1);
        Store(row + 1, Pixels{blended[1]}, 1);
        Store(below, Pixels{blended[2]}, 1);
        Store(below + 1, Pixels{blended[3]}, 1);
        return;
    }
    const auto blend = [&](int32_t i, int32_t size) {
        return blendPixels(Load(row + i, size), LoadCoverage(mask + i, size));
    };
    for (int32_t y = 0; y < area.height; ++y, row += rowStep, mask += maskStep)
        ForEachBlock(row, area.width, blend);
}

// The picture of a dial is surrounded by transparent pixels. Blending them would darken the target by 1,
// which shows as a faint square.
template <auto rule>
constexpr bool skipsTransparent = rule != Rules::Copy&& rule != Rules::AddAndOverflow;

template <auto rule>
[[gnu::flatten]] void BlendRow(RColor* row, int32_t count, const RColor* source, uint8_t opacity) {
    const auto blend = [&](int32_t i, int32_t size) {
        const Pixels target = Load(row + i, size), from = Load(source + i, size);
        const Pixels blended = BlendPixels<rule>(target, from, opacity, opacity == 255);
        return skipsTransparent<rule> ? (from >> 24 == 0 ? target : blended) : blended;
    };
    ForEachBlock(row, count, blend);
}

template <auto rule>
constexpr RSpanFunctions spans = {BlendSolid<rule>, BlendMask<rule>, BlendRow<rule>};

// In the order of RColorOp.
constexpr auto spanFunctions = std::to_array<RSpanFunctions>({
    {[](auto...) {}, [](auto...) {}, [](auto...) {}},
    spans<Rules::Alphablend>,
    spans<Rules::Modulate>,
    spans<Rules::Copy>,
    spans<Rules::Overlay>,
    spans<Rules::Color>,
    spans<Rules::Invert>,
    spans<Rules::Add>,
    spans<Rules::Subtract>,
    spans<Rules::Lighten>,
    spans<Rules::Darken>,
    spans<Rules::Difference>,
    spans<Rules::IncContrast>,
    spans<Rules::DecContrast>,
    spans<Rules::LightenByContrast>,
    spans<Rules::DarkenByContrast>,
    spans<Rules::AddAndOverflow>,
});
static_assert(spanFunctions.size() == REnumCount<RColorOp>);

}  // namespace

const RSpanFunctions& RGetSpanFunctions(RColorOp op) noexcept {
    const auto index = static_cast<uint32_t>(op);
    return spanFunctions[index < spanFunctions.size() ? index : 0];
}

[[gnu::flatten]] void RMixRows(RColor* mixed, int32_t count, const RColor* first, const RColor* second,
                               const uint8_t* weights) noexcept {
    const auto mix = [&](int32_t i, int32_t size) {
        const Channels a(Load(first + i, size)), b(Load(second + i, size));
        return Pixels(Blend(b, a, LoadCoverage(weights + i, size)));
    };
    ForEachBlock(mixed, count, mix);
}
