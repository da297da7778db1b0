#include "gui/presets/RExchangePresets.h"

#include "gui/dialogs/RProgressWindow.h"
#include "presets/RPresetExchange.h"
#include "presets/RPresetManager.h"

int32_t RExchangePresets(RControl& owner, RPresetManager& manager) {
    RProgressWindow progress(owner, {.end = RPresetExchange::stageCount, .canCancel = true});
    const auto count =
        progress.Run<int32_t>([store = manager.GetStore()](const RProgressWindow::Reports& reports) {
            return RPresetExchange::ExchangeOnline(store, [&](const RString& text, int32_t stage) {
                reports.SetInfo(text);
                reports.SetValue(stage);
            });
        });
    manager.exchanged.Post({&manager});
    return count;
}
