// Loads any text as the description of a window. It must either be refused, or the window must open in any
// size, and its state must be saved and restored. The user only turns the wheel over everything, because
// there may be buttons that delete files.
#include "foundation/RException.h"
#include "gui/controls/PlainStyle.h"
#include "gui/descriptions/RWindowDescription.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "platform/RDisk.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RDisk::UseForTests(u"/nowhere");  // so that windows do not remember each other's state
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    PlainStyle style;
    RMemoryStream file;
    file.AttachBuffer(data, static_cast<int32_t>(size));
    std::unique_ptr<RWindow> window;
    try {
        RXMLItem description;
        if (!description.LoadFromStream(file)) return 0;
        RDescriptionRemarks remarks;
        window = RMakeDescribedWindow(nullptr, description, remarks);
    } catch (const RException&) {
        return 0;
    }
    auto& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    window->ShowWindow();
    user.TakeSnapshot(*window);
    for (int32_t y = 0; y < 1080; y += 45)
        for (int32_t x = 0; x < 1920; x += 160) {
            user.Move({x, y});
            user.Wheel(x % 320 ? 1 : -1);
        }
    window->SetSize({300, 200});
    RXMLItem state;
    window->SaveState(state);
    window->LoadState(state);
    user.TakeSnapshot(*window);
    return 0;
}
