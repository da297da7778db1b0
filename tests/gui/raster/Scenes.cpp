#include "gui/raster/Scenes.h"

#include <cmath>
#include <vector>

#include "gui/raster/drawing/RAudioWaveform.h"
#include "gui/raster/drawing/RBitmapLayout.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/raster/fonts/RTextLayout.h"

namespace {

constexpr RColor panel = {44, 47, 48, 255};
constexpr RColor ivory = {226, 239, 242, 255};
constexpr RColor silver = {196, 205, 205, 255};
constexpr RColor ink = {32, 36, 38, 255};
constexpr RColor orange = {2, 160, 249, 255};
constexpr RColor green = {18, 227, 44, 255};
constexpr RColor grid = {110, 110, 110, 255};

RBitmap MakePicture(RSize size, RColor background) {
    RBitmap picture(size);
    RDrawerToRBitmap(picture).FillRectangle(picture.Bounds(), background, RColorOp::Copy);
    return picture;
}

struct Inter : RFont {
    explicit Inter(double height, bool bold = false) {
        OpenFromFile(bold ? RString("/usr/share/fonts/opentype/inter/Inter-SemiBold.otf")
                          : "/usr/share/fonts/opentype/inter/Inter-Regular.otf");
        SetSize(height);
    }
};

// All font sizes of the style, light on dark and dark on light.
RBitmap PaintFontSizes() {
    RBitmap picture = MakePicture({760, 360}, panel);
    RDrawerToRBitmap drawer(picture);
    drawer.FillRectangle({380, 0, 759, 359}, silver, RColorOp::Copy);
    int32_t y = 8;
    for (const int32_t size : {11, 13, 15, 18, 22, 28}) {
        for (const bool bold : {false, true}) {
            Inter font(size, bold);
            const RString text = RString::FromInteger(size) + " Feedback -7.50 dB, 30% left";
            drawer.AlignedTextOut(font, {10, y, 370, y}, text, 0, ivory, RColorOp::Alphablend);
            drawer.AlignedTextOut(font, {390, y, 750, y}, text, 0, ink, RColorOp::Alphablend);
            y += font.GetLineHeight() + 4;
        }
    }
    return picture;
}

// Text in every alignment, and text that wraps.
RBitmap PaintAlignedText() {
    RBitmap picture = MakePicture({760, 420}, panel);
    RDrawerToRBitmap drawer(picture);
    Inter font(13);
    const RString text = RString::FromUTF8(
        "An echo for each band: bass stays dry while the treble fades away slowly.\n"
        "\u00c9l\u00e8ve, Gr\u00fc\u00dfe, \u0141\u00f3d\u017a, \u0416\u0443\u043a, \u03b1\u03b2\u03b3");
    for (int32_t row = 0; row < 3; ++row) {
        for (int32_t column = 0; column < 4; ++column) {
            const RRect area = RRect::FromCorner({10 + column * 188, 10 + row * 136}, {176, 124});
            const uint8_t vertical[] = {0, RTextFlags::Middle, RTextFlags::Bottom};
            drawer.Rectangle(area, grid, RColorOp::Copy);
            drawer.SetTextShadowAlpha(column == 3 ? 100 : 0);
            drawer.AlignedTextOut(font, area, text, static_cast<uint8_t>(column | vertical[row]), ivory,
                                  RColorOp::Alphablend);
        }
    }
    return picture;
}

// Returns a grey gradient with some color in it, which shows what an operation does.
RBitmap MakeGround(RSize size) {
    RBitmap ground(size);
    RDrawerToRBitmap drawer(ground);
    drawer.FillRectangleGradient(ground.Bounds(), {20, 20, 20, 255}, {235, 235, 235, 255},
                                 RGradientDirection::LeftToRight, RColorOp::Copy);
    drawer.FillRectangle({0, size.height * 2 / 3, size.width - 1, size.height - 1}, {60, 90, 200, 128},
                         RColorOp::Alphablend);
    return ground;
}

RBitmap PaintOperations() {
    RBitmap picture = MakePicture({760, 330}, panel);
    RDrawerToRBitmap drawer(picture);
    Inter caption(11), large(28, true);
    const RBitmap ground = MakeGround({180, 60});
    for (int32_t i = 0; i < 16; ++i) {
        const auto op = static_cast<RColorOp>(i + 1);
        const RPoint corner = {8 + i % 4 * 188, 8 + i / 4 * 80};
        const RRect area = RRect::FromCorner(corner, ground.Size());
        drawer.BitBlt(area, ground, {}, 255, RColorOp::Copy);
        drawer.AlignedTextOut(large, {area.left + 6, area.top, area.left + 70, area.bottom}, "Abg",
                              RTextFlags::Middle, orange, op);
        drawer.FillCircle({area.left + 95, area.top + 30}, 24, orange, op);
        drawer.FillRoundRectangle({area.left + 128, area.top + 6, area.right - 6, area.bottom - 6}, 8,
                                  {2, 160, 249, 128}, op);
        drawer.AlignedTextOut(caption, area.Moved({0, 61}), RGetEnumName(op), 0, ivory, RColorOp::Alphablend);
    }
    return picture;
}

// Every shape, in the sizes that controls and graphs use.
RBitmap PaintShapes() {
    constexpr auto op = RColorOp::Alphablend;
    RBitmap picture = MakePicture({760, 320}, panel);
    RDrawerToRBitmap drawer(picture);
    // One star has lines between pixels, and the other one from pixel to pixel.
    for (RPoint ray : {RPoint{70, 0}, {68, 18}, {61, 35}, {50, 50}, {35, 61}, {18, 68}}) {
        for (int32_t quarter = 0; quarter < 4; ++quarter, ray = {-ray.y, ray.x}) {
            drawer.MoveToF({80.5 + ray.x / 5.0, 80.25 + ray.y / 5.0});
            drawer.LineToF({80.5 + ray.x, 80.25 + ray.y}, ivory, op);
            drawer.MoveTo({230 + ray.x / 5, 80 + ray.y / 5});
            drawer.LineTo(RPoint{230, 80} + ray, ivory, op);
        }
    }
    for (int32_t i = 0; i < 8; ++i) {
        const RPoint center = {330 + i * (i + 6) * 4, 30};
        drawer.Circle(center, 2 * i + 1, orange, op);
        drawer.FillCircle(center + RPoint{0, 36}, 2 * i + 1, orange, op);
        const RRect button = RRect::FromCorner({320 + 54 * i, 96}, {48, 22});
        drawer.RoundRectangle(button, 2 * i, green, op);
        drawer.FillRoundRectangle(button.Moved({0, 30}), 2 * i, {18, 227, 44, 128}, op);
        drawer.RoundRectangle(button.Moved({0, 30}), 2 * i, ivory, op);
    }

    drawer.MoveToF({10, 230});
    for (int32_t x = 0; x < 290; ++x) {
        const double phase = std::fmod(x * x / 20000.0, 2) - 1;  // oscillates faster and faster
        drawer.LineToF({10.0 + x, 230 + 200 * phase * (1 - std::abs(phase))}, orange, op);
    }
    drawer.FillPolygon({{320, 170}, {360, 210}, {400, 170}, {400, 250}, {360, 290}, {320, 250}}, green, op);
    drawer.PolyLine({{420, 170}, {460, 210}, {500, 170}, {500, 250}, {460, 290}, {420, 250}}, green, op);
    drawer.FillRectangleGradient({520, 170, 620, 225}, orange, green, RGradientDirection::LeftToRight, op);
    drawer.FillRectangleGradient({520, 235, 620, 290}, orange, {}, RGradientDirection::TopToBottom, op);
    RDrawerToRBitmap::TreeLineKernel(picture, {640, 170}, {640, 290}, ivory, panel);
    RDrawerToRBitmap::TreeLineKernel(picture, {640, 290}, {740, 290}, ivory, panel);
    return picture;
}

// A small button in many sizes and tints, and resampled.
RBitmap PaintPictures() {
    RBitmap picture = MakePicture({760, 260}, panel);
    RDrawerToRBitmap drawer(picture);
    RBitmap button({24, 24});
    RDrawerToRBitmap pen(button);
    pen.FillRoundRectangle(button.Bounds(), 7, {90, 90, 90, 255}, RColorOp::Overlay);
    pen.FillRoundRectangle({1, 1, 22, 22}, 6, {170, 170, 170, 255}, RColorOp::Overlay);
    pen.FillCircle({12, 12}, 3, {230, 230, 230, 255}, RColorOp::Overlay);

    int32_t y = 10;
    for (const RBitmapFill fill :
         {RBitmapFill::Stretch, RBitmapFill::HPattern, RBitmapFill::VPattern, RBitmapFill::Pattern}) {
        const RBitmapLayout layout = {{8, 8}, fill, fill, fill};
        int32_t x = 10;
        for (const int32_t width : {12, 24, 60, 200}) {
            const RRect area = RRect::FromCorner({x, y}, {width, 50});
            RProcessBitmapLayout(drawer, area, button, button.Bounds(), layout, 255, RColorOp::Alphablend);
            x += width + 10;
        }
        y += 60;
    }

    auto show = [&, x = 360, top = 10](const RBitmap& changed) mutable {
        drawer.BitBlt(RRect::FromCorner({x, top}, changed.Size()), changed, {}, 255, RColorOp::Alphablend);
        x += changed.Width() + 10;
    };
    for (const RSize size : {RSize{12, 12}, RSize{24, 24}, RSize{48, 48}, RSize{120, 80}}) {
        RBitmap changed = button;
        changed.Resample(size);
        show(changed);
    }
    const auto showTinted = [&](auto change) {
        RBitmap changed = button;
        change(changed);
        show(changed);
    };
    showTinted([](RBitmap& bitmap) { bitmap.ColorizeWithSaturation(green); });
    showTinted([](RBitmap& bitmap) { bitmap.ColorizeWithSaturation({2, 160, 249, 128}); });
    showTinted([](RBitmap& bitmap) { bitmap.ChangeContrastBrightness(400, -20); });
    return picture;
}

RBitmap PaintWaveforms() {
    std::vector<float> left(20'000), right(left.size());
    for (size_t i = 0; i < left.size(); ++i) {
        const double time = double(i) / double(left.size());
        left[i] = float(std::sin(time * 4000) * std::exp(-4 * time));
        right[i] = float(std::sin(time * 40) * 0.7 * time);
    }
    RBitmap picture = MakePicture({760, 420}, panel);
    RDrawerToRBitmap drawer(picture);
    const auto show = [&](RRect area, bool isVertical, int32_t frames, RWaveformValue value, float bottom) {
        RBitmap graph = MakePicture(area.Size(), {255, 255, 255, 0});
        const RAudioWaveform waveform = {
            {left.data(), right.data()},          0, frames - 1, isVertical, value, 1.0f, bottom,
            {{0, 0, 160, 200}, {160, 60, 0, 200}}};
        RRenderAudioWaveform(waveform, graph);
        drawer.FillRectangle(area, silver, RColorOp::Copy);
        drawer.BitBlt(area, graph, {}, 255, RColorOp::Alphablend);
    };
    show({10, 10, 599, 139}, false, 20'000, RWaveformValue::Linear, -1);
    show({10, 145, 599, 274}, false, 100, RWaveformValue::Linear, -1);
    show({10, 280, 599, 409}, false, 20'000, RWaveformValue::DB90, 0);
    show({610, 10, 749, 409}, true, 20'000, RWaveformValue::Linear, -1);
    return picture;
}

constexpr Scene scenes[] = {
    {"font-sizes", PaintFontSizes}, {"aligned-text", PaintAlignedText}, {"operations", PaintOperations},
    {"shapes", PaintShapes},        {"pictures", PaintPictures},        {"waveforms", PaintWaveforms},
};

}  // namespace

std::span<const Scene> GetScenes() {
    return scenes;
}
