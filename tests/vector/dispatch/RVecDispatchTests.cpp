#include "vector/dispatch/RVecDispatch.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "vector/dispatch/RVecCpu.h"
#include "vector/dispatch/RVecMemory.h"

namespace {

// Returns the best variant for this processor according to the compiler's own library.
int32_t BestVariant() {
    if (__builtin_cpu_supports("avx")) return RVecVariantAvx;
    if (__builtin_cpu_supports("sse4.1")) return RVecVariantSse41;
    if (__builtin_cpu_supports("ssse3")) return RVecVariantSsse3;
    return __builtin_cpu_supports("sse3") ? RVecVariantSse3 : RVecVariantSse2;
}

const int32_t variantOfEarlyObjects = RVecDispatchIndex;

}  // namespace

TEST(RVecDispatch, ChoosesTheBestVariantOfThisProcessor) {
    EXPECT_EQ(BestVariant(), variantOfEarlyObjects);
    const bool known = __builtin_cpu_is("intel");
    EXPECT_EQ(known ? RVecStatusOk : RVecStatusOtherCpuVendor, RVecDispatchInitAuto());
    EXPECT_EQ(BestVariant(), RVecDispatchIndex);

    RVecAvxDisable = 1;
    RVecDispatchInitAuto();
    EXPECT_EQ(std::min<int32_t>(BestVariant(), RVecVariantSse41), RVecDispatchIndex);
    RVecAvxDisable = 0;
    RVecDispatchInitAuto();
}

TEST(RVecDispatch, TakesProcessorTypeCodes) {
    EXPECT_EQ(RVecStatusOk, RVecDispatchInitForCpu(0x24));
    EXPECT_EQ(RVecVariantSsse3, RVecDispatchIndex);
    EXPECT_EQ(RVecStatusUnknownCpuCode, RVecDispatchInitForCpu(0x47));
    EXPECT_EQ(RVecVariantSsse3, RVecDispatchIndex);
    EXPECT_EQ(RVecStatusOk, RVecDispatchInitForCpu(-1));
    EXPECT_EQ(RVecVariantSse2, RVecDispatchIndex);
    RVecDispatchInitAuto();
}

TEST(RVecCpu, AnswersForTheLeafThatWasAskedFor) {
    RVecCpuidRecord record{0, 0, 0, 0};
    uint64_t mask = RVecCpuFeatureRequest;
    EXPECT_EQ(RVecStatusOk, RVecGetCpuFeatures(&mask, &record));
    std::string vendor(12, ' ');
    std::memcpy(&vendor[0], &record.ebx, 4);
    std::memcpy(&vendor[4], &record.edx, 4);
    std::memcpy(&vendor[8], &record.ecx, 4);
    EXPECT_EQ(__builtin_cpu_is("amd") != 0, vendor == "AuthenticAMD") << vendor;
    EXPECT_EQ(__builtin_cpu_supports("aes") != 0, (mask & RVecFeatureAes) != 0);

    RVecCpuidRecord leaf1;
    RVecCpuid(&leaf1, 1, 0);
    EXPECT_EQ(RVecStatusOk, RVecGetCpuFeatures(&mask, &record));
    EXPECT_EQ(leaf1.eax, record.eax);
    EXPECT_EQ(RVecStatusNullPointer, RVecGetCpuFeatures(nullptr, &record));
}

TEST(RVecCpu, FindsTheLargestCacheAmongTheDescriptors) {
    const struct {
        RVecCpuidRecord leaf2;
        int32_t bytes;
    } cases[] = {
        {{0x00000001, 0, 0, 0x002C307D}, 2 << 20},
        {{0x00430001, 0, 0, 0x000000EB}, 18 << 20},
        {{0x00000001, int32_t(0x800000EB), 0, 0x00000041}, 128 << 10},  // EBX holds no descriptors
        {{0x00000001, 0, 0, 0x000000FF}, -1},
        {{0x00430002, 0, 0, 0}, -1},  // the processor would have to be asked twice
    };
    for (const auto& [leaf2, bytes] : cases)
        EXPECT_EQ(bytes, RVecCacheSizeFromDescriptors(leaf2));
}

TEST(RVecCpu, KnowsTheCacheOfTheKnownVendorOnly) {
    int32_t size = -1;
    const RVecStatus status = RVecGetCacheSize(&size);
    if (!RVecIsKnownCpuVendor()) {
        EXPECT_EQ(RVecStatusNoCpuInfo, status);
        EXPECT_EQ(0, RVecStreamingCacheSize());
    }
    EXPECT_EQ(status == RVecStatusOk, size > 0);
    EXPECT_EQ(RVecStatusNullPointer, RVecGetCacheSize(nullptr));
}

TEST(RVecCpu, DescribesTheProcessor) {
    RVecCpuInfo info{};
    info.reserved = 77;
    RVecCpuGetInfo(&info);
    EXPECT_EQ(77, info.reserved);
    EXPECT_EQ(1, info.sse2);
    EXPECT_EQ(1, info.longMode);
    EXPECT_EQ(__builtin_cpu_supports("ssse3") != 0, info.ssse3);
    EXPECT_LE(1, info.coresPerPackage);
    const uint64_t before = RVecReadTimeStamp();
    EXPECT_LT(before, RVecReadTimeStamp());
}

TEST(RVecMemory, AlignsBlocksAndReportsFailure) {
    EXPECT_EQ(nullptr, RVecAlloc(0));
    EXPECT_EQ(nullptr, RVecAlloc(-5));
    RVecFree(nullptr);
    for (int64_t bytes = 1; bytes < 100; ++bytes) {
        void* const block = RVecAlloc(bytes);
        EXPECT_EQ(0u, reinterpret_cast<uintptr_t>(block) % 32);
        std::memset(block, 1, size_t(bytes));
        RVecFree(block);
    }
    const RVecAllocatorHooks usual = RVecAllocator;
    RVecAllocator.allocate = [](size_t) -> void* { return nullptr; };
    EXPECT_EQ(nullptr, RVecAlloc(1));
    RVecAllocator = usual;
}
