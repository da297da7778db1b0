#include "gui/presets/RExchangePresets.h"

#include "gui/dialogs/RProgressWindow.h"
#include "presets/RPresetExchange.h"

int32_t RExchangePresets(RControl& owner, const RPresetStore& store) {
    RProgressWindow progress(owner, {.end = RPresetExchange::stageCount, .canCancel = true});
    return progress.Run<int32_t>([store](const RProgressWindow::Reports& reports) {
        return RPresetExchange::ExchangeOnline(store, [&](const RString& text, int32_t stage) {
            reports.SetInfo(text);
            reports.SetValue(stage);
        });
    });
}
