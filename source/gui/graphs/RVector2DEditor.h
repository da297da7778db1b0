#pragma once

#include "gui/controls/RControl.h"

// Edits a direction as a 2D vector: the user points where it goes. The vector has the length 1, or is 0.
class RVector2DEditor : public RControl {
public:
    explicit RVector2DEditor(RControl& newParent, const RString& newName = {});

    RPointF GetValue() const noexcept { return *vector; }
    void SetValue(RPointF newValue);
    // Edits the given vector from now on, which must outlive the control. Null: the control edits a vector of
    // its own.
    void Bind(RPointF* newVector);
    bool isUpwards = false;  // y grows upwards on the screen

    const RControlUsage* GetUsage() const override;
    bool OnEvent(const RSystemEvent& event) override;
    void PaintContent(RDrawer& drawer) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    RPointF ownVector;
    RPointF* vector = &ownVector;
};
