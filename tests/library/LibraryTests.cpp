// A library with both doors as hosts load it. It must stand beside this program.
#include <gtest/gtest.h>
#include <windows.h>

#include "PluginLibrary.h"

namespace {

constexpr wchar_t name[] = L"StandIn.dll";

void PlayOneBlock(PluginHost& host) {
    std::vector<float> sound(64, 0.5f), result(64);
    host.Start(48000, 64);
    host.Process({sound.data(), sound.data()}, {result.data(), result.data()}, 64);
    host.Stop();
}

TEST(LibraryTests, ExportsWhatHostsLookFor) {
    const PluginLibrary library(name);
    EXPECT_TRUE(reinterpret_cast<bool (*)()>(library.Find("InitDll"))());
    EXPECT_EQ(library.Find("main"), library.Find("VSTPluginMain"));
    EXPECT_TRUE(reinterpret_cast<bool (*)()>(library.Find("ExitDll"))());
}

// So do hosts that look for plug-ins: nothing may stay behind, in memory or running.
TEST(LibraryTests, IsLoadedAndUnloadedAHundredTimes) {
    for (int32_t round = 0; round < 100; ++round) {
        {
            const PluginLibrary library(name);
            EXPECT_EQ(library.OpenVst3()->GetName(), RString("Varnelle"));
            if (round % 10 == 0) PlayOneBlock(*library.OpenVst2());
        }
        ASSERT_EQ(GetModuleHandleW(name), nullptr);
    }
}

TEST(LibraryTests, FormatsLiveSideBySide) {
    const PluginLibrary library(name);
    auto vst2 = library.OpenVst2();
    auto vst3 = library.OpenVst3();
    vst3->SetParameter(0, 0.25);
    EXPECT_TRUE(vst2->LoadState(vst3->SaveState()));
    EXPECT_NEAR(vst2->GetParameter(0), 0.25, 1e-6);
    vst3.reset();
    PlayOneBlock(*vst2);
    vst3 = library.OpenVst3();
    vst2.reset();
    PlayOneBlock(*vst3);
}

// The last test: the process ends with plug-ins alive and the library loaded.
TEST(LibraryTests, ZProcessMayEndWithLivePlugins) {
    const auto& library = *new PluginLibrary(name);
    PlayOneBlock(*library.OpenVst2().release());
    PlayOneBlock(*library.OpenVst3().release());
}

}  // namespace
