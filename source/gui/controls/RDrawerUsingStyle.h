#pragma once

#include "gui/controls/RControl.h"
#include "gui/controls/RStyle.h"
#include "gui/raster/drawing/RDrawer.h"

// Answers a drawer's queries for fonts, colours, icons and lengths from the style of a control. It can't
// draw: use it to measure contents, or pass it to the drawer that paints the control.
class RDrawerUsingStyle final : public RDrawer {
public:
    explicit RDrawerUsingStyle(const RControl& drawnControl)
        : control(drawnControl), style(drawnControl.GetStyle()), state(drawnControl.GetPaintState()) {}

    const RBitmap& GetIcon(RStdIcon icon) const override { return style.GetIcon(icon); }
    const RBitmap& GetBitmap(RStdBitmap bitmap) const override { return style.GetBitmap(bitmap); }
    RFont& GetFont(std::optional<RStdFont> font) const override {
        return style.GetFont(font.value_or(control.GetFont()));
    }
    RColor GetColor(RStdColor color) const override { return style.GetColor(color, &control, state); }
    int32_t GetStdSpace(RStdSpace space) const override { return style.GetStdSpace(space); }
    uint8_t GetStateAlpha() const override {
        const bool isEnabled = state & RPaintState::Enabled;
        return static_cast<uint8_t>(
            style.GetStdSpace(isEnabled ? RStdSpace::AlphaEnabled : RStdSpace::AlphaDisabled));
    }
    int32_t ScaleX(int32_t length) const override { return style.ScaleX(length); }
    int32_t ScaleY(int32_t length) const override { return style.ScaleY(length); }
    uint8_t GetState() const override { return state; }
    void SetState(uint8_t newState) override { state = newState; }

private:
    const RControl& control;
    RStyle& style;
    uint8_t state;
};
