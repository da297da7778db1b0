#pragma once

#include "foundation/texts/RString.h"

// A note or a preset that a user sends to the maker of this product:
//   RSubmitWebForm(RWebSettings::host + "/submitnoteprog.php",
//                  {.subject = "VARNELLE (PROG)", .token = RMakeFormRequestToken(), .text = note});
struct RWebForm {
    RString subject{};
    RString token{};
    RString text{};
    RString email{};           // may be empty
    RString attachmentName{};  // empty: nothing is attached
    RString attachment{};
    bool attachmentIsHex = false;
};

// Sends the form and waits until the service has accepted it. If this throws, the message is meant for the
// user: it is the answer of the service, if there was one.
void RSubmitWebForm(const RString& url, const RWebForm& form);

// Returns the token by which the service recognises forms from this product. It changes every year.
RString RMakeFormRequestToken();
