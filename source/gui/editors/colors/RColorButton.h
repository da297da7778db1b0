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

// Reads and writes the colour that a row shows.
struct RColorSetting {
    std::function<RColor()> get;
    std::function<void(RColor)> set;
};

// Adds a button that opens a colour dialog. While the dialog is open, the setting follows each change. Cancel
// restores the old colour.
//
//     RAddColor(panel, "background", "Background of editors",
//               {.get = [this] { return background; },
//                .set = [this](RColor color) { background = color; }});
RRow RAddColor(RControl& parent, const RString& name, const RString& label, const RColorSetting& setting);
