// This test program counts what it allocates, too.
#include "effect/AllocationCount.cpp"
