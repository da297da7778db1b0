// Loads any bytes as a resource package, and reads each of its resources to the end.
#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/resources/RResourceTable.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    for (const bool inPlace : {false, true}) {
        RMemoryStream package;
        package.AttachBuffer(data, static_cast<int32_t>(size));
        RResourceTable table;
        try {
            if (inPlace)
                table.LoadFromMemory(package);
            else
                table.Load(package);
            const RXMLItem* const resources = table.GetTable().FindSubItem("resources");
            if (!resources) continue;
            for (const auto& item : resources->GetSubItems())
                table.FindResource(item->GetAttribute("id")).GetStream().ReadAllAsHex(false);
        } catch (const RException&) {
        }
    }
    return 0;
}
