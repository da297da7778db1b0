// The entry points of the DLL itself: DllMain, which Windows calls, and InitDll and ExitDll, which some hosts
// call. All other exported functions are in the folders to which they belong.
#include <windows.h>

#include "module/RModuleReference.h"
#include "platform/RSystemLibrary.h"

// From the run-time libraries: frees the memory reserved for exceptions, and lists the callbacks for threads.
namespace __gnu_cxx {
void __freeres();
}
extern "C" const IMAGE_TLS_DIRECTORY _tls_used;

// Hosts load and unload a plug-in many times while they scan for new ones. The compiler's run-time libraries
// only free their memory when the process or at least the thread ends, so this tells them that both end now.
static void FreeRuntimeLibraryMemory(HINSTANCE library) {
    const auto* const calls = reinterpret_cast<const PIMAGE_TLS_CALLBACK*>(_tls_used.AddressOfCallBacks);
    for (const DWORD reason : {DLL_THREAD_DETACH, DLL_PROCESS_DETACH})
        for (const auto* call = calls; *call; ++call)
            (*call)(library, reason, nullptr);
    __gnu_cxx::__freeres();
}

// Windows holds its loader lock here, so loading the library creates nothing. The first call of a host does.
extern "C" BOOL WINAPI DllMain(HINSTANCE library, DWORD reason, LPVOID processEnds) {
    if (reason != DLL_PROCESS_DETACH) return TRUE;
    RSystemLibrary::isBeingUnloaded = true;
    // When the process ends, Windows has killed all other threads, and their locks stay locked. Touch
    // nothing.
    if (processEnds) return TRUE;
    RDestroyModuleInstance();
    FreeRuntimeLibraryMemory(library);
    return TRUE;
}

extern "C" bool InitDll() {
    return true;
}
extern "C" bool ExitDll() {
    return true;
}
