#pragma once

#include "gui/controls/RControl.h"

// Two numbers at once: a direction, which the user points at. The vector has the length 1, or is 0.
class RVector2DEditor : public RControl {
public:
    explicit RVector2DEditor(RControl& newParent, const RString& newName = {});

    RPointF GetValue() const noexcept { return *vector; }
    void SetValue(RPointF newValue);
    // It edits this vector from now on, which stays as long as the control. Null: its own.
    void Bind(RPointF* edited);
    bool isUpwards = false;  // y grows upwards on the screen

    const RControlUsage* GetUsage() const override;
    bool OnEvent(const RSystemEvent& event) override;
    void PaintContent(RDrawer& drawer) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    RPointF own;
    RPointF* vector = &own;
};
