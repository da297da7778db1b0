// The shapes that windows draw most often, compared with cairo on an image of the same size.
#include <cairo/cairo.h>

#include "Compare.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

constexpr RSize screen = {3840, 2160};
constexpr RColor halfRed = {0, 0, 255, 128};

struct Cairo {
    Cairo() {
        cairo_surface_t* const image =
            cairo_image_surface_create(CAIRO_FORMAT_ARGB32, screen.width, screen.height);
        context = cairo_create(image);
        cairo_surface_destroy(image);
        cairo_set_source_rgba(context, 1, 0, 0, 0.5);
    }
    ~Cairo() { cairo_destroy(context); }

    // Makes cairo paint with a half-transparent picture from now on.
    void UsePicture(RSize size, double scale) {
        cairo_surface_t* const image =
            cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size.width, size.height);
        cairo_t* const painter = cairo_create(image);
        cairo_set_source_rgba(painter, 0, 0, 1, 0.5);
        cairo_paint(painter);
        cairo_destroy(painter);
        cairo_scale(context, scale, scale);
        cairo_set_source_surface(context, image, 0, 0);
        cairo_surface_destroy(image);
    }

    cairo_t* context;
};

RBitmap MakePicture(RSize size) {
    RBitmap picture(size);
    RDrawerToRBitmap(picture).FillRectangle(picture.Bounds(), halfRed, RColorOp::Copy);
    return picture;
}

template <class Ours, class Theirs>
void CompareWithCairo(benchmark::State& run, Cairo& cairo, Ours ours, Theirs theirs) {
    RBitmap bitmap(screen);
    RDrawerToRBitmap drawer(bitmap);
    drawer.FillRectangle(bitmap.Bounds(), {90, 90, 90, 255}, RColorOp::Copy);
    Compare(
        run, "cairo", [&] { ours(drawer); }, [&] { theirs(cairo.context); });
}

void FillRectangle(benchmark::State& run) {
    Cairo cairo;
    CompareWithCairo(
        run, cairo,
        [](RDrawerToRBitmap& drawer) {
            drawer.FillRectangle({0, 0, screen.width - 1, screen.height - 1}, halfRed, RColorOp::Alphablend);
        },
        cairo_paint);
}
BENCHMARK(FillRectangle)->Name("fill 3,840 x 2,160, half transparent");

void FillCircle(benchmark::State& run) {
    Cairo cairo;
    cairo_arc(cairo.context, 500, 500, 300, 0, 2 * M_PI);
    CompareWithCairo(
        run, cairo,
        [](RDrawerToRBitmap& drawer) {
            drawer.FillCircle({500, 500}, 300, halfRed, RColorOp::Alphablend);
        },
        cairo_fill_preserve);
}
BENCHMARK(FillCircle)->Name("disc of radius 300");

void DrawLine(benchmark::State& run) {
    Cairo cairo;
    cairo_move_to(cairo.context, 100, 100);
    cairo_line_to(cairo.context, 900, 700);
    cairo_set_line_width(cairo.context, 1);
    CompareWithCairo(
        run, cairo,
        [](RDrawerToRBitmap& drawer) {
            drawer.MoveToF({100, 100});
            drawer.LineToF({900, 700}, halfRed, RColorOp::Alphablend);
        },
        cairo_stroke_preserve);
}
BENCHMARK(DrawLine)->Name("line of 1,000 pixels");

void Blit(benchmark::State& run) {
    Cairo cairo;
    cairo.UsePicture({1000, 1000}, 1);
    cairo_rectangle(cairo.context, 0, 0, 1000, 1000);
    const RBitmap picture = MakePicture({1000, 1000});
    CompareWithCairo(
        run, cairo,
        [&](RDrawerToRBitmap& drawer) {
            drawer.BitBlt(picture.Bounds(), picture, {}, 255, RColorOp::Alphablend);
        },
        cairo_fill_preserve);
}
BENCHMARK(Blit)->Name("alpha blit of 1,000 x 1,000");

void Stretch(benchmark::State& run) {
    Cairo cairo;
    cairo.UsePicture({500, 500}, 2);
    cairo_rectangle(cairo.context, 0, 0, 500, 500);
    const RBitmap picture = MakePicture({500, 500});
    CompareWithCairo(
        run, cairo,
        [&](RDrawerToRBitmap& drawer) {
            drawer.StretchBlt({0, 0, 999, 999}, picture, picture.Bounds(), 255, RColorOp::Alphablend);
        },
        cairo_fill_preserve);
}
BENCHMARK(Stretch)->Name("stretch 500 to 1,000");

}  // namespace
