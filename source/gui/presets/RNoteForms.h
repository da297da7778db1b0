#pragma once

class RControl;
class RString;
class RXMLItem;

// Forms in which a user writes to the maker, for as long as they are open. What he has written stays there
// until the maker's server has it, so he can try again.

void RWriteNote(RControl& owner, const RString& productName);

// Offers settings of the plug-in as a preset for everybody.
void ROfferPreset(RControl& owner, const RString& productName, const RXMLItem& settings);
