#include "vector/dispatch/RVecCpu.h"

#include <cpuid.h>

#include <algorithm>
#include <initializer_list>

int32_t RVecAvxDisable = 0;

namespace {

RVecCpuidRecord Cpuid(int32_t leaf, int32_t subleaf = 0) {
    RVecCpuidRecord record;
    RVecCpuid(&record, leaf, subleaf);
    return record;
}

// Returns `count` bits of a register, from bit `first` on.
constexpr int32_t Bits(int32_t word, int first, int count = 1) {
    return int32_t(uint32_t(word) >> first & ((1u << count) - 1));
}

}  // namespace

void RVecCpuid(RVecCpuidRecord* record, int32_t leaf, int32_t subleaf) {
    __cpuid_count(leaf, subleaf, record->eax, record->ebx, record->ecx, record->edx);
}

int32_t RVecCpuFeatureMask(uint64_t* out) {
    if (!RVecCpuidAvailable()) return 0;
    static const uint64_t mask = [] {
        const RVecCpuidRecord leaf = Cpuid(1);
        uint64_t features = 0;
        const auto add = [&](RVecCpuFeature feature, int32_t present) {
            features |= feature * uint64_t(present);
        };
        add(RVecFeatureMmx, Bits(leaf.edx, 23));
        add(RVecFeatureSse, Bits(leaf.edx, 25));
        add(RVecFeatureSse2, Bits(leaf.edx, 26));
        add(RVecFeatureSse3, Bits(leaf.ecx, 0));
        add(RVecFeatureSsse3, Bits(leaf.ecx, 9));
        add(RVecFeatureMovbe, Bits(leaf.ecx, 22));
        add(RVecFeatureSse41, Bits(leaf.ecx, 19));
        add(RVecFeatureSse42, Bits(leaf.ecx, 20));
        add(RVecFeatureAvx, Bits(leaf.ecx, 28));
        add(RVecFeatureOsAvx, RVecOsSupportsAvx());
        add(RVecFeatureAes, Bits(leaf.ecx, 25));
        add(RVecFeaturePclmul, Bits(leaf.ecx, 1));
        return features;
    }();
    *out = mask;
    return 1;
}

RVecStatus RVecGetCpuFeatures(uint64_t* mask, RVecCpuidRecord* record) {
    uint64_t features;
    if (!RVecCpuFeatureMask(&features)) return RVecStatusNoCpuInfo;
    if (!mask) return RVecStatusNullPointer;
    const bool asksForLeaf = *mask == RVecCpuFeatureRequest;
    *mask = features;
    if (record) *record = asksForLeaf ? Cpuid(record->eax, record->ecx) : Cpuid(1);
    return RVecStatusOk;
}

int32_t RVecCheckCpuCode(int32_t cpuCode) {
    return cpuCode == 0x46 && !RVecAvxDisable ? 36 : 0;
}

int32_t RVecCpuidAvailable() {
    return 1;  // as on every 64-bit processor
}
int32_t RVecCpuidMaxLeaf() {
    return Cpuid(0).eax;
}
int32_t RVecCpuHasTsc() {
    return Bits(Cpuid(1).edx, 4);
}
int32_t RVecCpuHasMmx() {
    return Bits(Cpuid(1).edx, 23);
}
int32_t RVecCpuHasSse() {
    return Bits(Cpuid(1).edx, 25);
}
int32_t RVecCpuHasSse2() {
    return Bits(Cpuid(1).edx, 26);
}
int32_t RVecCpuHasSse3() {
    return Bits(Cpuid(1).ecx, 0);
}
int32_t RVecCpuHasSsse3() {
    return Bits(Cpuid(1).ecx, 9);
}
int32_t RVecCpuHasSse41() {
    return Bits(Cpuid(1).ecx, 19);
}
int32_t RVecCpuHasSse42() {
    return Bits(Cpuid(1).ecx, 20);
}
int32_t RVecCpuHasMovbe() {
    return Bits(Cpuid(1).ecx, 22);
}

int32_t RVecIsKnownCpuVendor() {
    const RVecCpuidRecord vendor = Cpuid(0);
    return vendor.ebx == 0x756E6547 && vendor.edx == 0x49656E69 && vendor.ecx == 0x6C65746E;
}

int32_t RVecCpuHasHyperThreading() {
    const RVecCpuidRecord leaf = Cpuid(1);
    return Bits(leaf.edx, 28) && Bits(leaf.ebx, 16, 8) > 1;
}

int32_t RVecCpuHasLongMode() {
    const bool hasLeaf = uint32_t(Cpuid(int32_t(0x80000000)).eax) >= 0x80000001;
    return hasLeaf ? Bits(Cpuid(int32_t(0x80000001)).edx, 29) : 0;
}

int32_t RVecOsSupportsAvx() {
    if (Bits(Cpuid(1).ecx, 27, 2) != 3) return 0;
    uint32_t savedRegisters, high;
    asm volatile("xgetbv" : "=a"(savedRegisters), "=d"(high) : "c"(0));
    return (savedRegisters & 6) == 6;  // SSE and AVX
}

int32_t RVecCpuCoresPerPackage() {
    return RVecCpuidMaxLeaf() >= 4 ? Bits(Cpuid(4).eax, 26, 6) + 1 : 1;
}

uint64_t RVecReadTimeStamp() {
    return __builtin_ia32_rdtsc();
}

void RVecCpuGetInfo(RVecCpuInfo* info) {
    const RVecCpuidRecord leaf1 = Cpuid(1), leaf2 = Cpuid(2);
    *info = {.family = Bits(leaf1.eax, 8, 4),
             .stepping = Bits(leaf1.eax, 0, 4),
             .model = Bits(leaf1.eax, 4, 4),
             .type = Bits(leaf1.eax, 12, 2),
             .features = leaf1.edx,
             .leaf2Eax = leaf2.eax,
             .leaf2Edx = leaf2.edx,
             .mmx = RVecCpuHasMmx(),
             .reserved = info->reserved,
             .sse = RVecCpuHasSse(),
             .sse2 = RVecCpuHasSse2(),
             .hyperThreading = RVecCpuHasHyperThreading(),
             .sse3 = RVecCpuHasSse3(),
             .longMode = RVecCpuHasLongMode(),
             .ssse3 = RVecCpuHasSsse3(),
             .coresPerPackage = RVecCpuCoresPerPackage(),
             .sse41 = RVecCpuHasSse41(),
             .sse42 = RVecCpuHasSse42(),
             .extendedFamily = Bits(leaf1.eax, 20, 8),
             .extendedModel = Bits(leaf1.eax, 16, 4),
             .movbe = RVecCpuHasMovbe(),
             .avx = Bits(leaf1.ecx, 28),
             .osxsave = Bits(leaf1.ecx, 27)};
}

int32_t RVecCacheSizeFromDescriptors(const RVecCpuidRecord& leaf2) {
    struct CacheSize {
        int32_t kilobytes;
        std::initializer_list<uint8_t> descriptors;
    };
    static const CacheSize secondAndThirdLevelCaches[] = {
        {24576, {0xEC}},
        {18432, {0xEB}},
        {16384, {0x4D}},
        {12288, {0xEA, 0x4C}},
        {8192, {0xE4, 0xDE, 0x4B, 0x47}},
        {6144, {0x4E, 0x4A}},
        {4096, {0xE3, 0xDD, 0xD8, 0x49, 0x29, 0x46}},
        {3072, {0x48}},
        {2048, {0xE2, 0xDC, 0xD7, 0xD2, 0x25, 0x7D, 0x85, 0x45}},
        {1024, {0xD6, 0xD1, 0x23, 0x87, 0x7C, 0x78, 0x84, 0x44}},
        {512, {0xD0, 0x22, 0x7B, 0x80, 0x86, 0x3E, 0x7F, 0x83, 0x43}},
        {384, {0x3D}},
        {256, {0x21, 0x7A, 0x82, 0x3C, 0x3F, 0x42}},
        {192, {0x3A}},
        {128, {0x79, 0x39, 0x3B, 0x41}},
    };
    if ((leaf2.eax & 0xFF) != 1) return -1;  // the low byte says how often leaf 2 must be read
    const auto reports = [&](uint8_t descriptor) {
        for (const int32_t word : {leaf2.eax & ~0xFF, leaf2.ebx, leaf2.ecx, leaf2.edx}) {
            if (word < 0) continue;  // contains no descriptors
            for (int byte = 0; byte < 4; ++byte) {
                if (Bits(word, 8 * byte, 8) == descriptor) return true;
            }
        }
        return false;
    };
    for (const CacheSize& cache : secondAndThirdLevelCaches) {
        if (std::any_of(cache.descriptors.begin(), cache.descriptors.end(), reports)) {
            return cache.kilobytes * 1024;
        }
    }
    return -1;
}

namespace {

int32_t LargestDataCache() {
    int32_t largest = 0;
    for (int32_t index = 0; index < 32; ++index) {
        const RVecCpuidRecord cache = Cpuid(4, index);
        const int32_t type = Bits(cache.eax, 0, 5);
        if (type == 0) break;
        if (type == 2) continue;  // an instruction cache
        const int64_t ways = Bits(cache.ebx, 22, 10) + 1, partitions = Bits(cache.ebx, 12, 10) + 1;
        const int64_t lineBytes = Bits(cache.ebx, 0, 12) + 1, sets = int64_t(uint32_t(cache.ecx)) + 1;
        largest = int32_t(std::clamp<int64_t>(ways * partitions * lineBytes * sets, largest, INT32_MAX));
    }
    return largest;
}

}  // namespace

RVecStatus RVecGetCacheSize(int32_t* size) {
    if (!size) return RVecStatusNullPointer;
    struct Answer {
        RVecStatus status;
        int32_t bytes;
    };
    static const Answer answer = []() -> Answer {
        if (!RVecCpuidAvailable() || RVecCpuidMaxLeaf() < 2 || !RVecIsKnownCpuVendor()) {
            return {RVecStatusNoCpuInfo, 0};
        }
        const int32_t bytes =
            RVecCpuidMaxLeaf() < 4 ? RVecCacheSizeFromDescriptors(Cpuid(2)) : LargestDataCache();
        return bytes > 0 ? Answer{RVecStatusOk, bytes} : Answer{RVecStatusCacheSizeUnknown, 0};
    }();
    *size = answer.bytes;
    return answer.status;
}

int32_t RVecStreamingCacheSize() {
    static const int32_t size = [] {
        const int32_t bytes = RVecIsKnownCpuVendor() ? RVecCacheSizeFromDescriptors(Cpuid(2)) : 0;
        return bytes >= 512 * 1024 ? bytes : 0;
    }();
    return size;
}
