// Loads any text as mark-up, which help and messages use. It must either be refused, or be laid out and
// painted in any width.
#include "foundation/RException.h"
#include "gui/controls/PlainStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    PlainStyle style;
    const RString text = RString::FromUTF8({reinterpret_cast<const char*>(data), size});
    for (const bool isSingleLine : {false, true}) {
        std::shared_ptr<RSTML> markup;
        try {
            markup = std::make_shared<RSTML>(text, isSingleLine);
        } catch (const RException&) {
            continue;
        }
        RWindow window(nullptr, "window", {});
        auto& label = window.Add<RStatic>("label", RContentDataRef({.object = markup}), true);
        window.SetClientControl(&label);
        for (const int32_t width : {0, 7, 300}) {
            window.fitsContents = width == 0;
            window.SetSize({width, 200});
            window.ShowWindow();
            static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem()).TakeSnapshot(window);
        }
    }
    return 0;
}
