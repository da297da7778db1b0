#include "gui/raster/Scenes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <string>

#include "TestFiles.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

using Channels = std::array<int32_t, 4>;

Channels GetChannels(RColor color) {
    return {color.blue, color.green, color.red, color.alpha};
}

RColor MakeColor(const Channels& channels) {
    const auto get = [&](size_t index) { return static_cast<uint8_t>(channels[index]); };
    return {get(0), get(1), get(2), get(3)};
}

// Averages squares of pixels. This keeps the files small, and allows for letters by another version of
// FreeType.
RBitmap Shrink(const RBitmap& picture) {
    constexpr int32_t factor = 4;
    RBitmap small({picture.Width() / factor, picture.Height() / factor});
    for (int32_t y = 0; y < small.Height(); ++y)
        for (int32_t x = 0; x < small.Width(); ++x) {
            Channels mean{};
            for (int32_t place = 0; place < factor * factor; ++place) {
                const RColor* const pixel =
                    picture.At(x * factor + place % factor, y * factor + place / factor);
                for (size_t i = 0; i < mean.size(); ++i)
                    mean[i] += GetChannels(*pixel)[i];
            }
            for (int32_t& channel : mean)
                channel /= factor * factor;
            *small.At(x, y) = MakeColor(mean);
        }
    return small;
}

// Marks where the second picture is lighter or darker than the first, and returns the largest difference.
int32_t Compare(const RBitmap& expected, const RBitmap& painted, RBitmap& difference) {
    difference.SetSize(painted.Size());
    if (expected.Size() != painted.Size()) return 255;
    int32_t largest = 0;
    for (int32_t y = 0; y < painted.Height(); ++y)
        for (int32_t x = 0; x < painted.Width(); ++x) {
            const Channels before = GetChannels(*expected.At(x, y)), now = GetChannels(*painted.At(x, y));
            Channels shown{};
            for (size_t i = 0; i < shown.size(); ++i) {
                largest = std::max(largest, std::abs(now[i] - before[i]));
                shown[i] = std::clamp(128 + 4 * (now[i] - before[i]), 0, 255);
            }
            shown.back() = 255;
            *difference.At(x, y) = MakeColor(shown);
        }
    return largest;
}

void Save(const RBitmap& picture, const std::string& name) {
    RStdFileStream file(RString::FromUTF8(name), RFileMode::Create);
    picture.SavePNG(file);
}

}  // namespace

// This must hold in native and Windows builds, with and without optimization.
TEST(Scenes, LookLikeTheSavedPictures) {
    constexpr int32_t tolerance = 6;  // of 255
    for (const Scene& scene : GetScenes()) {
        const std::string name = scene.name, path = GetTestFile("scenes/" + name + ".png");
        RBitmap expected, difference;
        if (RFile::Exists(RString::FromUTF8(path))) {
            RStdFileStream file(RString::FromUTF8(path), RFileMode::Read);
            expected.LoadPNG(file);
        }
        const RBitmap painted = Shrink(scene.paint());
        const int32_t distance = Compare(expected, painted, difference);
        if (distance <= tolerance) continue;
        Save(painted, name + ".png");
        Save(difference, name + "-difference.png");
        ADD_FAILURE() << name << " has changed, by up to " << distance << " of 255. " << name
                      << "-difference.png in the folder of this program shows where. If that is meant, "
                      << name << ".png beside it becomes " << path;
    }
}
