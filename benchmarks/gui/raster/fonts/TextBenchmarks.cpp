#include <cairo/cairo.h>

#include "Compare.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "gui/raster/fonts/RFont.h"

namespace {

// A line of 40 letters, laid out and drawn.
void DrawText(benchmark::State& run) {
    static constexpr char text[] = "Feedback of the third band, parallel....";
    RBitmap bitmap({3840, 2160});
    RDrawerToRBitmap drawer(bitmap);
    RFont font;
    font.OpenFromFile("/usr/share/fonts/opentype/inter/Inter-Regular.otf");
    font.SetSize(16);

    cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 3840, 2160);
    cairo_t* const cairo = cairo_create(surface);
    cairo_select_font_face(cairo, "Inter", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(cairo, 16);
    cairo_set_source_rgba(cairo, 1, 0, 0, 0.5);

    Compare(
        run, "cairo",
        [&] {
            drawer.AlignedTextOut(font, {100, 100, 899, 119}, text, 0, {0, 0, 255, 128},
                                  RColorOp::Alphablend);
        },
        [&] {
            cairo_move_to(cairo, 100, 115);
            cairo_show_text(cairo, text);
        });
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}
BENCHMARK(DrawText)->Name("line of text");

}  // namespace
