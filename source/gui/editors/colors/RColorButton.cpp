#include "gui/editors/colors/RColorButton.h"

#include "gui/controls/RStyle.h"
#include "gui/editors/colors/RColorDialog.h"
#include "streams/xml/RXMLItem.h"

void RColorButton::SetColor(RColor newColor) {
    if (std::exchange(color, newColor) != newColor) Invalidate();
}

RSize RColorButton::GetMinimalContentSize() {
    return {GetStyle().ScaleX(32), GetStyle().ScaleY(16)};
}

void RColorButton::PaintContent(RDrawer& drawer) {
    const RRect frame = GetRect().Shrunk({drawer.ScaleX(4), drawer.ScaleY(4)});
    const RColor ink = drawer.GetColor(RStdColor::Shape);
    RColor fillColor = color;
    fillColor.alpha = ink.alpha;  // lower while the button is disabled
    drawer.Rectangle(frame, ink, RColorOp::Alphablend);
    drawer.FillRectangle(frame.Shrunk({1, 1}), fillColor, RColorOp::Alphablend);
}

bool RColorButton::SaveState(RXMLItem& item) const {
    RButton::SaveState(item);
    item.SetAttribute("color", color.ToHexText());
    return true;
}

void RColorButton::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RButton::LoadState(item);
    const RString* const saved = item.FindAttribute("color");
    if (self && saved) SetColor(RColor::FromHexText(*saved));
}

RRow RAddColor(RControl& parent, const RString& name, const RString& label, const RColorSetting& setting) {
    auto& button = parent.Add<RColorButton>(name);
    button.savesState = false;
    RPlaceInLayout(button, label);
    RUpdateOnRefresh(button, [&button, setting] { button.SetColor(setting.get()); });
    return RBindPress(button, [&button, setting] {
        const auto show = [&button, setting](RColor color) {
            setting.set(color);
            button.GetWindow().Refresh();
        };
        if (const auto chosen = RAskColor(button, setting.get(), show)) setting.set(*chosen);
    });
}
