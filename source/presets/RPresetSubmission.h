#pragma once

#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"

// What a user may tell about himself when he sends a preset to the maker. Anything may be empty.
struct RPresetAuthor {
    RString name{};
    RString email{};
    RString website{};
    RString notes{};
};

// Offers settings of the plug-in as a preset for everybody, and waits until the maker's server has them. The
// message of what it throws is for the user.
void RSubmitPreset(const RString& productName, const RXMLItem& settings, const RPresetAuthor& author);
