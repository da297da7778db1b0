#include "gui/raster/Scenes.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

namespace {

uint32_t GetChecksum(const RBitmap& picture) {
    uint32_t checksum = 2166136261;
    const auto add = [&](uint8_t value) { checksum = (checksum ^ value) * 16777619; };
    for (int32_t y = 0; y < picture.Height(); ++y) {
        for (int32_t x = 0; x < picture.Width(); ++x) {
            const RColor pixel = *picture.At(x, y);
            add(pixel.blue);
            add(pixel.green);
            add(pixel.red);
            add(pixel.alpha);
        }
    }
    return checksum;
}

}  // namespace

// Natively, as a Windows program, with and without optimisation: the pixels are the same. Whoever means to
// change them looks at the scenes (tools/paint) and then writes the new numbers here. A new FreeType may draw
// other letters, too.
TEST(Scenes, LookTheSameInEveryBuild) {
    const std::map<std::string, uint32_t> expected = {
        {"font-sizes", 859317436}, {"aligned-text", 3643516824}, {"operations", 292493049},
        {"shapes", 1262229924},    {"pictures", 4190116561},     {"waveforms", 1785406394},
    };
    for (const Scene& scene : GetScenes()) {
        const auto found = expected.find(scene.name);
        EXPECT_EQ(GetChecksum(scene.paint()), found == expected.end() ? 0 : found->second) << scene.name;
    }
}
