#pragma once

#include "foundation/texts/RString.h"

// The addresses of the maker's online services. By default there is no host, and no service is called.
// Whoever releases the product enters the real values here.
struct RWebSettings {
    inline static RString host;                // "www.example.com", perhaps with ":port"
    inline static RString contactAddress;      // for e-mails from users
    inline static int32_t formMultiplier = 1;  // the same number as in the web form service on the host

    // Time limits for each answer of the server, and for a whole exchange, because the user waits for them.
    inline static int32_t answerMilliseconds = 15'000;
    inline static int32_t exchangeMilliseconds = 120'000;
};
