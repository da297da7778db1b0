#include "platform/RComApartment.h"

// There are none here.
RComApartment::RComApartment() = default;
RComApartment::~RComApartment() = default;
