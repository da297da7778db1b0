#pragma once

#include "gui/styles/RTexturedStyle.h"

// The library's style, so many times as large as usual, for all windows that open from now on.
inline void UseStyleInSize(RTexturedStyle& style, double size) {
    style.LoadBuiltInResources();
    for (const char* const factor : {"ResizeX", "ResizeY"})
        style.GetDefinition().SetAttribute(RString::FromStaticText(factor), RString::FromDouble(size, 6));
    style.LoadDefinition();
    RStyle::SetDefault(&style);
}
