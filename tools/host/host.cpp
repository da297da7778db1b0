// Loads Varnelle.dll, which stands beside this program, as a host would, and says what it finds.
#include <windows.h>

#include <cstdio>
#include <initializer_list>

int main() {
    const HMODULE library = LoadLibraryW(L"Varnelle.dll");
    if (!library) {
        std::fprintf(stderr, "Varnelle.dll cannot be loaded (Windows error %lu).\n", GetLastError());
        return 1;
    }
    for (const char* name : {"InitDll", "ExitDll"}) {
        const auto function = reinterpret_cast<bool (*)()>(reinterpret_cast<void*>(GetProcAddress(library, name)));
        if (!function || !function()) {
            std::fprintf(stderr, "Varnelle.dll: %s is missing or fails.\n", name);
            return 1;
        }
    }
    std::puts("Varnelle.dll is loaded and answers.");
    return FreeLibrary(library) ? 0 : 1;
}
