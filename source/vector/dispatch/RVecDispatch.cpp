#include "vector/dispatch/RVecDispatch.h"

#include <utility>

#include "vector/dispatch/RVecCpu.h"

int32_t RVecDispatchIndex = RVecVariantSse2;

namespace {

RVecCpuVariant BestVariant() {
    uint64_t features = 0;
    if (RVecGetCpuFeatures(&features, nullptr) != RVecStatusOk) return RVecVariantSse2;
    const uint64_t avx = RVecFeatureAvx | RVecFeatureOsAvx;
    if ((features & avx) == avx && RVecCheckCpuCode(0x46)) return RVecVariantAvx;
    if (features & RVecFeatureSse41) return RVecVariantSse41;
    if (features & RVecFeatureSsse3) return RVecVariantSsse3;
    if (features & RVecFeatureSse3) return RVecVariantSse3;
    return RVecVariantSse2;
}

// Objects that were created in one variant don't work in another, so the variant is selected before all other
// objects of the program are constructed. 101 is the earliest priority that a program may use.
[[gnu::constructor(101)]] void ChooseWhileLoading() {
    RVecDispatchInitAuto();
}

}  // namespace

RVecStatus RVecDispatchInitAuto() {
    RVecDispatchIndex = BestVariant();
    return RVecCpuidAvailable() && RVecIsKnownCpuVendor() ? RVecStatusOk : RVecStatusOtherCpuVendor;
}

RVecStatus RVecDispatchInitForCpu(int32_t cpuCode) {
    static constexpr std::pair<int32_t, RVecCpuVariant> variants[] = {
        {-1, RVecVariantSse2},    {0x00, RVecVariantSse2},  {0x60, RVecVariantSse2},
        {0x20, RVecVariantSse3},  {0x42, RVecVariantSse3},  {0x21, RVecVariantSsse3},
        {0x22, RVecVariantSsse3}, {0x24, RVecVariantSsse3}, {0x43, RVecVariantSsse3},
        {0x23, RVecVariantSse41}, {0x25, RVecVariantSse41}, {0x26, RVecVariantSse41},
        {0x44, RVecVariantSse41}, {0x45, RVecVariantSse41}, {0x46, RVecVariantAvx},
    };
    for (const auto& [code, variant] : variants) {
        if (code != cpuCode) continue;
        RVecDispatchIndex = variant;
        return RVecStatusOk;
    }
    return RVecStatusUnknownCpuCode;
}
