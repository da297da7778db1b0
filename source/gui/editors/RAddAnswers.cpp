#include "gui/editors/RAddAnswers.h"

#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RRows.h"

void RAddAnswers(RWindow& window, std::function<void()> takeBack) {
    auto& bar = window.AddLayout<RLayoutBottom>();
    auto& ok = window.Add<RButton>("okbutton", RStdButton::Ok);
    bar.AddControl(ok);
    ok.SetAsDefault();
    if (!takeBack) return;
    auto& cancel = window.Add<RButton>("cancelbutton", RStdButton::Cancel);
    bar.AddControl(cancel);
    RBindPress(cancel, std::move(takeBack));
}
