#include "gui/dialogs/RLoadFileIcon.h"

#include <algorithm>
#include <array>

#include "gui/raster/RBitmap.h"
#include "platform/RShell.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

constexpr uint32_t largestSide = 1024;
constexpr int64_t largestFile = 8 << 20;

// Any folder that the user opens can contain such a file, from any source. So its sizes are checked before
// the picture is loaded.
RBitmap LoadSmallPNG(const RString& path) {
    RStdFileStream file(path, RFileMode::Read);
    if (file.GetSize() > largestFile) return {};
    std::array<uint8_t, 24> header{};  // ends with width and height
    file.ReadExactly(header.data(), static_cast<int32_t>(header.size()));
    const auto read = [&](size_t offset) {
        return uint32_t{header[offset]} << 24 | header[offset + 1] << 16 | header[offset + 2] << 8 |
               header[offset + 3];
    };
    RBitmap picture;
    if (std::max(read(16), read(20)) > largestSide) return picture;
    file.Seek(0);
    picture.LoadPNG(file);
    return picture;
}

RBitmap LoadFolderIcon(const RString& path) {
    for (RString folder = path; !folder.IsEmpty(); folder = RFile::GetDirectory(folder)) {
        const RString file = RFile::CombinePath(folder, ".directoryicon");
        if (!RFile::Exists(file)) continue;
        try {
            RBitmap picture = LoadSmallPNG(file);
            if (!picture.IsEmpty()) return picture;
        } catch (...) {  // the folder around it may have a better one
        }
    }
    return {};
}

RBitmap LoadShellIcon(const RString& path, int32_t size) {
    constexpr int32_t smallSize = 16;
    const RShell::Icon icon = RShell::LoadIcon(path.ToWide(), size > smallSize);
    RBitmap picture({icon.width, icon.height});
    for (size_t index = 0; index < icon.pixels.size(); ++index) {
        const uint32_t pixel = icon.pixels[index];
        *(picture.At(0, 0) + index) = {.blue = static_cast<uint8_t>(pixel),
                                       .green = static_cast<uint8_t>(pixel >> 8),
                                       .red = static_cast<uint8_t>(pixel >> 16),
                                       .alpha = static_cast<uint8_t>(pixel >> 24)};
    }
    return picture;
}

}  // namespace

std::shared_ptr<const RBitmap> RLoadFileIcon(const RString& path, int32_t size) {
    auto picture = std::make_shared<RBitmap>();
    if (RFile::DirectoryExists(path)) *picture = LoadFolderIcon(path);
    if (picture->IsEmpty()) *picture = LoadShellIcon(path, size);
    if (picture->IsEmpty()) return nullptr;
    if (picture->Height() != size) picture->Resample({picture->Width() * size / picture->Height(), size});
    return picture;
}
