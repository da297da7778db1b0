#pragma once

#include <memory>

#include "gui/styles/RTexturedStyle.h"
#include "streams/xml/RXMLItem.h"

// Saves a larger style, as a user does on a screen with more pixels. It applies to editors that are opened
// later.
inline void EnlargeStyle(double factor) {
    const std::unique_ptr<RTexturedStyle> style = RTexturedStyle::OpenForUser();
    RXMLItem settings;
    style->StoreSettings(settings);
    settings.SetAttributeDouble("ResizeX", factor);
    settings.SetAttributeDouble("ResizeY", factor);
    style->LoadSettings(settings);
    style->SaveForUser();
}
