// Damages the file of the library's style, its pictures and fonts included. The style must load or throw, and
// then be able to paint. Each change has two bytes for the position, one for the kind of position and the
// number of bytes that follow, and then these bytes.
#include <cstring>
#include <string>

#include "PaintEveryControl.h"
#include "module/RModule.h"
#include "module/RModuleReference.h"
#include "streams/RMemoryStream.h"

namespace {

struct StyleFile {
    std::string bytes;
    size_t dataStart = 0;
    std::vector<size_t> resources;  // where each resource begins, counted from dataStart
};

StyleFile ReadBuiltIn() {
    const RModuleReference module;
    RMemoryStream copy;
    RGetModule()->GetResources().FindResource("rstyle").GetStream().CopyTo(copy);
    StyleFile file{*copy.GetBuffer()};
    int32_t tableSize = 0;
    std::memcpy(&tableSize, &file.bytes[4], sizeof tableSize);
    file.dataStart = 12 + static_cast<size_t>(tableSize);
    copy.Seek(0);
    RResourceTable table;
    table.Load(copy);
    for (const auto& item : table.GetTable().FindSubItem("resources")->GetSubItems())
        file.resources.push_back(static_cast<size_t>(item->GetAttribute("offset").ToInteger()));
    return file;
}

void Damage(std::string& bytes, const StyleFile& file, std::string_view input) {
    while (input.size() > 3) {
        const size_t high = static_cast<uint8_t>(input[0]), low = static_cast<uint8_t>(input[1]);
        const auto kind = static_cast<uint8_t>(input[2]);
        const size_t place = kind & 128 ? (high << 8 | low) % file.dataStart
                                        : file.dataStart + file.resources[high % file.resources.size()] + low;
        input.remove_prefix(3);
        const std::string_view change = input.substr(0, kind & 31);
        input.remove_prefix(change.size());
        if (place + change.size() <= bytes.size()) bytes.replace(place, change.size(), change);
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const StyleFile builtIn = ReadBuiltIn();
    std::string bytes = builtIn.bytes;
    Damage(bytes, builtIn, {reinterpret_cast<const char*>(data), size});
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    RMemoryStream file;
    file.AttachBuffer(bytes.data(), static_cast<int32_t>(bytes.size()));
    RTexturedStyle style;
    LoadAndPaint(style, [&] { style.LoadResources(file); });
    return 0;
}
