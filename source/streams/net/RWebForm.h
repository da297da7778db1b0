#pragma once

#include "foundation/texts/RString.h"

// A note or a preset that a user sends to the maker:
//   RSubmitWebForm(RWebSettings::host + "/submitnoteprog.php",
//                  {.subject = "VARNELLE (PROG)", .token = RMakeFormRequestToken(), .text = note});
struct RWebForm {
    RString subject{};
    RString token{};
    RString text{};
    RString email{};           // may be empty
    RString attachmentName{};  // empty when nothing is attached
    RString attachment{};
    bool attachmentIsHex = false;
};

// Waits until the service has accepted the form. The message of what it throws is for the user: the answer of
// the service, when it gave one.
void RSubmitWebForm(const RString& url, const RWebForm& form);

// Shows the service that a form comes from here. It changes with the year.
RString RMakeFormRequestToken();
