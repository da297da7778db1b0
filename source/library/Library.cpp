// The DLL itself: what Windows calls when a host loads it, and the two calls of hosts that greet a library
// by name. Everything else that the DLL exports stands in the folder of its subject.
#include <windows.h>

#include "foundation/RThread.h"

// Windows holds its loader lock here, so this does next to nothing: objects are made on the first host call.
extern "C" BOOL WINAPI DllMain(HINSTANCE, DWORD reason, LPVOID) {
    if (reason == DLL_PROCESS_DETACH) RLibraryDetaching = true;
    return TRUE;
}

extern "C" bool InitDll() { return true; }
extern "C" bool ExitDll() { return true; }
