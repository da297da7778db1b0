// The DLL itself: what Windows calls when a host loads it, and the two calls of hosts that greet a library
// by name. Everything else that the DLL exports stands in the folder of its subject.
#include <windows.h>

#include "module/RModuleUse.h"
#include "platform/RSystemLibrary.h"

// Of the compiler's libraries: frees the memory that exceptions have in reserve, and the calls for threads.
namespace __gnu_cxx {
void __freeres();
}
extern "C" const IMAGE_TLS_DIRECTORY _tls_used;

// Hosts load and unload a plug-in many times while they look for new ones. The compiler's libraries count on
// the end of the process, or of the thread at least, so for them the unloading thread ends here.
static void ReleaseWhatTheCompilerKeeps(HINSTANCE library) {
    const auto* const calls = reinterpret_cast<const PIMAGE_TLS_CALLBACK*>(_tls_used.AddressOfCallBacks);
    for (const DWORD reason : {DLL_THREAD_DETACH, DLL_PROCESS_DETACH})
        for (const auto* call = calls; *call; ++call)
            (*call)(library, reason, nullptr);
    __gnu_cxx::__freeres();
}

// Windows holds its loader lock here, so this does next to nothing: objects are made on the first host call.
extern "C" BOOL WINAPI DllMain(HINSTANCE library, DWORD reason, LPVOID processEnds) {
    if (reason != DLL_PROCESS_DETACH) return TRUE;
    RSystemLibrary::isBeingUnloaded = true;
    // When the process ends, all other threads are gone already, with whatever they held: nothing is touched.
    if (processEnds) return TRUE;
    RDestroyModuleInstance();
    ReleaseWhatTheCompilerKeeps(library);
    return TRUE;
}

extern "C" bool InitDll() {
    return true;
}
extern "C" bool ExitDll() {
    return true;
}
