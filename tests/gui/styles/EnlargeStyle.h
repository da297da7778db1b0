#pragma once

#include <memory>

#include "gui/styles/RTexturedStyle.h"
#include "streams/xml/RXMLItem.h"

// As a user does who has a screen with more pixels. For windows that open later.
inline void EnlargeStyle(double factor) {
    const std::unique_ptr<RTexturedStyle> style = RTexturedStyle::OpenForUser();
    RXMLItem settings;
    style->StoreSettings(settings);
    settings.SetAttributeDouble("ResizeX", factor);
    settings.SetAttributeDouble("ResizeY", factor);
    style->LoadSettings(settings);
    style->SaveForUser();
}
