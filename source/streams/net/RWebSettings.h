#pragma once

#include "foundation/texts/RString.h"

// Where the maker's online services are. As they stand here no service is called: there is no host.
// Whoever releases the product enters his own values.
struct RWebSettings {
    inline static RString host;                // "www.example.com", perhaps with ":port"
    inline static RString contactAddress;      // for the user's mails
    inline static int32_t formMultiplier = 1;  // as the web form service on that host knows it

    // The user waits for the server, so it has this long for every answer, and for a whole exchange.
    inline static int32_t answerMilliseconds = 15'000;
    inline static int32_t exchangeMilliseconds = 120'000;
};
