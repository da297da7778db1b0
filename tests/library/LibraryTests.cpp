// Tests Varnelle.dll as hosts load it. The DLL must be in the same folder as this program.
#include <gtest/gtest.h>
#include <windows.h>

#include <tlhelp32.h>

#include <array>
#include <cstdlib>
#include <functional>
#include <thread>

#include "PluginLibrary.h"
#include "gui/system/windows/HostWindow.h"
#include "module/RDynamicLibrary.h"

namespace {

constexpr wchar_t name[] = L"Varnelle.dll";

// The system resources that this process holds.
struct Holdings {
    int64_t bytes = 0;  // allocated in all heaps
    int64_t threads = 0;
    intptr_t nextHandle = 0;  // grows when handles are not closed

    static Holdings Count() {
        Holdings found;
        std::array<HANDLE, 64> heaps;
        const DWORD heapCount = GetProcessHeaps(static_cast<DWORD>(heaps.size()), heaps.data());
        for (size_t heap = 0; heap < heapCount; ++heap) {
            PROCESS_HEAP_ENTRY block{};
            while (HeapWalk(heaps[heap], &block))
                if (block.wFlags & PROCESS_HEAP_ENTRY_BUSY) found.bytes += block.cbData;
        }

        const HANDLE threads = CreateToolhelp32Snapshot(TH32CS_SNAPTHREAD, 0);
        THREADENTRY32 thread{};
        thread.dwSize = sizeof thread;
        for (BOOL isThere = Thread32First(threads, &thread); isThere;
             isThere = Thread32Next(threads, &thread))
            found.threads += thread.th32OwnerProcessID == GetCurrentProcessId();
        CloseHandle(threads);

        const HANDLE fresh = CreateEventW(nullptr, FALSE, FALSE, nullptr);
        found.nextHandle = reinterpret_cast<intptr_t>(fresh);
        CloseHandle(fresh);
        return found;
    }
};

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

TEST(LibraryTests, OffersServicesToOtherLibraries) {
    const RDynamicLibrary library("Varnelle.dll");
    EXPECT_EQ(library.CallService("rregisterallplugins"), 0);
    EXPECT_EQ(library.CallService("RNoSuchService"), -1);
}

// Loads and unloads the library again and again, as hosts do when they scan for plug-ins.
void LoadAndUnload(int32_t times) {
    for (int32_t time = 0; time < times; ++time) {
        {
            const PluginLibrary library(name);
            EXPECT_EQ(library.OpenVst3()->GetName(), RString("Varnelle"));
            if (time % 10 == 0) {
                const auto host = library.OpenVst2();
                PlayOneBlock(*host);
                const HWND window = CreateWindowW(L"STATIC", L"", WS_POPUP, 0, 0, 700, 400, nullptr, nullptr,
                                                  nullptr, nullptr);
                EXPECT_TRUE(host->OpenEditor(window));
                host->CloseEditor();
                DestroyWindow(window);
            }
        }
        ASSERT_EQ(GetModuleHandleW(name), nullptr);
    }
}

TEST(LibraryTests, UnloadingFreesMemoryThreadsAndHandles) {
    LoadAndUnload(10);  // the first loads allocate what the system then keeps
    const Holdings before = Holdings::Count();
    LoadAndUnload(100);
    const Holdings after = Holdings::Count();
    EXPECT_EQ(after.threads, before.threads);
    EXPECT_EQ(after.nextHandle, before.nextHandle);
    EXPECT_LT(after.bytes - before.bytes, 100 * 2000) << "the compiler's libraries keep 1 KB each time";
}

TEST(LibraryTests, OpeningTheEditorAgainLeaksNothing) {
    const HostWindow frame(700, 400);
    const PluginLibrary library(name);
    const auto host = library.OpenVst2();
    const auto openAndClose = [&](int32_t times) {
        for (int32_t time = 0; time < times; ++time) {
            host->OpenEditor(frame.handle);
            UpdateWindow(GetWindow(frame.handle, GW_CHILD));
            host->CloseEditor();
        }
        HostWindow::RunFor(50);
        return Holdings::Count();
    };
    const Holdings before = openAndClose(20);
    const Holdings after = openAndClose(100);
    EXPECT_EQ(after.threads, before.threads);
    EXPECT_EQ(after.nextHandle, before.nextHandle);
    EXPECT_LT(after.bytes - before.bytes, 100 * 100);
}

TEST(LibraryTests, Vst2AndVst3PluginsShareTheLibrary) {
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

// Some hosts don't close the editor, or delete the plug-in on another thread while the GUI thread waits for
// that. A window that is left over must not need the library after that.
TEST(LibraryTests, MayBeUnloadedWithoutClosingTheEditor) {
    const HostWindow frame;
    const std::function<void(std::unique_ptr<PluginHost>)> endings[] = {
        [](std::unique_ptr<PluginHost> host) { host.reset(); },
        [](std::unique_ptr<PluginHost> host) { std::thread([&] { host.reset(); }).join(); }};
    for (const auto& end : endings) {
        for (const bool isVst3 : {false, true}) {
            {
                const PluginLibrary library(name);
                std::unique_ptr<PluginHost> host;
                if (isVst3)
                    host = library.OpenVst3();
                else
                    host = library.OpenVst2();
                EXPECT_TRUE(host->OpenEditor(frame.handle));
                HostWindow::RunFor(50);
                end(std::move(host));
            }
            ASSERT_EQ(GetModuleHandleW(name), nullptr);
            EXPECT_TRUE(HostWindow::RunUntil([&] { return !GetWindow(frame.handle, GW_CHILD); }));
        }
    }
}

// Some hosts send requests before an editor is open, and some keep a view longer than its plug-in.
TEST(LibraryTests, EditorRequestsMayComeInAnyOrder) {
    const HostWindow frame;
    const PluginLibrary library(name);
    const auto vst2 = library.OpenVst2();
    for (const int32_t request : {Vst2::effEditClose, Vst2::effEditIdle, Vst2::effEditKeyDown,
                                  Vst2::effEditGetRect, Vst2::effEditOpen})
        EXPECT_EQ(vst2->Ask(request), 0) << request;
    EXPECT_TRUE(vst2->OpenEditor(frame.handle));

    auto vst3 = library.OpenVst3();
    const auto view = vst3->MakeView();
    EXPECT_EQ(view->removed(), Vst3::kResultTrue);
    EXPECT_EQ(view->attached(frame.handle, "HWND"), Vst3::kResultTrue);
    vst3.reset();
    EXPECT_EQ(view->removed(), Vst3::kResultTrue);
}

TEST(LibraryDeathTest, AProcessMayEndWithLivePlugins) {
    const auto playAndEnd = [] {
        const auto& library = *new PluginLibrary(name);
        const auto& frame = *new HostWindow;
        for (PluginHost* const host :
             std::initializer_list<PluginHost*>{library.OpenVst2().release(), library.OpenVst3().release()}) {
            PlayOneBlock(*host);
            if (!host->OpenEditor(frame.handle)) std::exit(1);
        }
        std::exit(0);
    };
    EXPECT_EXIT(playAndEnd(), testing::ExitedWithCode(0), "");
}

}  // namespace
