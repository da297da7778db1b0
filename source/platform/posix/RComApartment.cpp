#include "platform/RComApartment.h"

// COM exists on Windows only.
RComApartment::RComApartment() = default;
RComApartment::~RComApartment() = default;
