#pragma once

#include <stdexcept>

#include "editor/frame/RBandPanel.h"
#include "gui/controls/RWindow.h"

// Returns the panel of the first band among all descendants of a control, or null if there is none.
inline RBandPanel* FindBandPanel(const RControl& parent) {
    for (RControl* const child : parent.GetChildren()) {
        if (auto* const panel = dynamic_cast<RBandPanel*>(child)) return panel;
        if (RBandPanel* const panel = FindBandPanel(*child)) return panel;
    }
    return nullptr;
}

// Returns the panel of the first band in the editor that was opened first.
inline RBandPanel& GetBandPanel() {
    if (RBandPanel* const panel = FindBandPanel(*RWindow::GetAll().front())) return *panel;
    throw std::runtime_error("no such panel");
}
