#include "gui/forms/ROkCancelButtons.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RRows.h"

RButton& RAddOk(RWindow& window) {
    auto& ok = window.Add<RButton>("okbutton", RStdButton::Ok);
    window.AddLayout<RLayoutBottom>().AddControl(ok);
    ok.SetAsDefault();
    return ok;
}

RButton& RAddOkAndCancel(RWindow& window, const ROkCancelActions& answers) {
    RButton& ok = RAddOk(window);
    if (answers.accept) {
        ok.modalValue = RModalValue::None;
        RBindPress(ok, answers.accept);
    } else {
        ok.SetHelp(
            RTranslate("<name><img icon=ok> button</name> accepts the settings and closes the window."));
    }
    auto& cancel = window.Add<RButton>("cancelbutton", RStdButton::Cancel);
    cancel.SetHelp(RTranslate("<name><img icon=cancel> button</name> cancels any changes."));
    window.GetLayouts().back()->AddControl(cancel);
    if (answers.cancel) RBindPress(cancel, answers.cancel);
    return ok;
}
