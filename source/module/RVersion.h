#pragma once

// The version of the product: for its user, hosts, Windows (library/Varnelle.rc) and stored settings.
#define VARNELLE_MAJOR 7
#define VARNELLE_MINOR 10
#define VARNELLE_TEXT(major, minor) #major "." #minor
#define VARNELLE_MAKE_TEXT(major, minor) VARNELLE_TEXT(major, minor)
#define VARNELLE_VERSION VARNELLE_MAKE_TEXT(VARNELLE_MAJOR, VARNELLE_MINOR)
