// Loads any bytes as a picture of each format.
#include "foundation/RException.h"
#include "gui/raster/RBitmap.h"
#include "streams/RMemoryStream.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const auto load = [&](auto read) {
        RMemoryStream file;
        file.AttachBuffer(data, static_cast<int32_t>(size));
        try {
            read(file);
        } catch (const RException&) {
        }
    };
    load([](RStream& file) { RBitmap().LoadTGA(file); });
    load([](RStream& file) { RBitmap().LoadPNG(file); });
    load([](RStream& file) { RAlphaMask().Load(file); });
    return 0;
}
