#pragma once

#include "gui/styles/RTexturedStyle.h"

// Scales the style of the library by `size`, for all windows that are opened afterwards.
inline void UseStyleInSize(RTexturedStyle& style, double size) {
    style.LoadBuiltInResources();
    for (const char* const factor : {"ResizeX", "ResizeY"})
        style.GetDefinition().SetAttribute(RString::FromStaticText(factor), RString::FromDouble(size, 6));
    style.LoadDefinition();
    RStyle::SetDefault(&style);
}
