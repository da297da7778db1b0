#pragma once

#include "gui/controls/buttons/RButton.h"
#include "gui/forms/RRows.h"
#include "gui/raster/RColor.h"

// A push button that shows a colour, without its opacity.
class RColorButton final : public RButton {
public:
    RColorButton(RControl& newParent, const RString& newName, RColor newColor = {})
        : RButton(newParent, newName), color(newColor) {}

    RColor GetColor() const noexcept { return color; }
    void SetColor(RColor newColor);

    RSize GetMinimalContentSize() override;
    void PaintContent(RDrawer& drawer) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    RColor color;
};

// What a row for a colour shows and changes.
struct RColorSetting {
    std::function<RColor()> get;
    std::function<void(RColor)> set;
};

// A button that opens a dialog for the colour. Until that is closed, the setting follows each change, and
// Cancel brings the old colour back.
//
//     RAddColor(panel, "background", "Background of editors",
//               {.get = [this] { return background; },
//                .set = [this](RColor color) { background = color; }});
RRow RAddColor(RControl& parent, const RString& name, const RString& label, const RColorSetting& setting);
