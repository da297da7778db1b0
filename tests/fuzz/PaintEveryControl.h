#pragma once

#include <new>

#include "foundation/RException.h"
#include "gui/controls/RWindow.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"

// Paints every kind of control in a style, with a caption if it can have one.
inline void PaintEveryControl(RStyle& style) {
    RStyle::SetDefault(&style);
    {
        RWindow window(nullptr, "window", "Window");
        window.fitsContents = false;
        window.SetSize({400, 300});
        for (int32_t type = 0; type < REnumCount<RControlType>; ++type) {
            RControl& control = window.Add<RControl>();
            control.SetControlType(static_cast<RControlType>(type));
            control.positionInParent = {type % 5 * 70, type / 5 * 50};
            control.SetSize({68, 48});
            control.SetCaption("Caption", static_cast<RCaptionType>(type % 4));
            control.SetHelp("Help");
        }
        window.ShowWindow();
        static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem()).TakeSnapshot(window);
    }
    RStyle::SetDefault(nullptr);
}

// Loads a damaged style, which may throw. If it does not, every control must be painted without a fault.
template <class Load>
void LoadAndPaint(RTexturedStyle& style, const Load& load) {
    try {
        load();
        style.LoadDefinition();
    } catch (const RException&) {
        return;
    } catch (const std::bad_alloc&) {
        return;
    }
    PaintEveryControl(style);
}
