#pragma once

#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"

// What users may say about themselves when they send a preset to the maker. All fields may be empty.
struct RPresetAuthor {
    RString name{};
    RString email{};
    RString website{};
    RString notes{};
};

// Sends settings to the maker's server, as a preset for all users, and waits until they have arrived.
// Exceptions have a message for the user.
void RSubmitPreset(const RString& productName, const RXMLItem& settings, const RPresetAuthor& author);
