#pragma once
#include "vector/RVecTypes.h"

// Functions that query the processor. They do this anew on each call, except for the feature mask and the
// cache sizes, which are cached because a virtual machine answers slowly.

struct RVecCpuidRecord {
    int32_t eax, ebx, ecx, edx;
};
void RVecCpuid(RVecCpuidRecord* record, int32_t leaf, int32_t subleaf);

enum RVecCpuFeature : uint64_t {
    RVecFeatureMmx = 1 << 0,
    RVecFeatureSse = 1 << 1,
    RVecFeatureSse2 = 1 << 2,
    RVecFeatureSse3 = 1 << 3,
    RVecFeatureSsse3 = 1 << 4,
    RVecFeatureMovbe = 1 << 5,
    RVecFeatureSse41 = 1 << 6,
    RVecFeatureSse42 = 1 << 7,
    RVecFeatureAvx = 1 << 8,    // the processor has AVX...
    RVecFeatureOsAvx = 1 << 9,  // ...and the operating system saves its registers
    RVecFeatureAes = 1 << 10,
    RVecFeaturePclmul = 1 << 11,
};
int32_t RVecCpuFeatureMask(uint64_t* out);  // returns 1, or 0 if CPUID is not available

// Stores the feature mask in *mask, and the result of CPUID leaf 1 in *record (which may be null). If
// *mask equals RVecCpuFeatureRequest before the call, the result is that of the leaf in record->eax and
// the subleaf in record->ecx.
RVecStatus RVecGetCpuFeatures(uint64_t* mask, RVecCpuidRecord* record);
constexpr uint64_t RVecCpuFeatureRequest = 0x736661656C757063;  // "cpuleafs"

// Returns 0 if the variant for this processor-type code may not be used. The code is always 0x46 (AVX).
int32_t RVecCheckCpuCode(int32_t cpuCode);
extern int32_t RVecAvxDisable;  // if not 0, RVecDispatchInitAuto doesn't use AVX

// Gets the size of the largest data cache in bytes. Returns 36 for processors of other vendors, and 37 if the
// processor describes no cache.
RVecStatus RVecGetCacheSize(int32_t* size);

// Returns the size of the largest cache among the descriptors of CPUID leaf 2, or -1.
int32_t RVecCacheSizeFromDescriptors(const RVecCpuidRecord& leaf2);

// Returns the cache size in bytes that decides whether a large copy or fill bypasses the cache. Returns 0 if
// this size is unknown or below 512 KB.
int32_t RVecStreamingCacheSize();

int32_t RVecCpuidAvailable();
int32_t RVecCpuidMaxLeaf();
int32_t RVecIsKnownCpuVendor();
int32_t RVecOsSupportsAvx();
int32_t RVecCpuHasTsc();
int32_t RVecCpuHasMmx();
int32_t RVecCpuHasSse();
int32_t RVecCpuHasSse2();
int32_t RVecCpuHasHyperThreading();
int32_t RVecCpuHasSse3();
int32_t RVecCpuHasLongMode();
int32_t RVecCpuHasSsse3();
int32_t RVecCpuHasSse41();
int32_t RVecCpuHasSse42();
int32_t RVecCpuHasMovbe();
int32_t RVecCpuCoresPerPackage();
uint64_t RVecReadTimeStamp();

// Flags are 1 or 0.
struct RVecCpuInfo {
    int32_t family, stepping, model, type;
    int32_t features;  // EDX of leaf 1
    int32_t leaf2Eax, leaf2Edx;
    int32_t mmx;
    int32_t reserved;  // left as it is
    int32_t sse, sse2, hyperThreading, sse3, longMode, ssse3;
    int32_t coresPerPackage;
    int32_t sse41, sse42;
    int32_t extendedFamily, extendedModel;
    int32_t movbe, avx, osxsave;
};
void RVecCpuGetInfo(RVecCpuInfo* info);
