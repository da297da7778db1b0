#pragma once

#include <atomic>
#include <string>

// A library of code that the system loads into this process.
class RSystemLibrary {
public:
    explicit RSystemLibrary(const std::u16string& path);
    ~RSystemLibrary();
    RSystemLibrary(const RSystemLibrary&) = delete;
    RSystemLibrary& operator=(const RSystemLibrary&) = delete;

    bool IsLoaded() const noexcept { return handle != nullptr; }
    void* Find(const char* function) const noexcept;  // null when the library exports none of that name

    // The file that this very code was loaded from: Varnelle.dll, or a test program.
    static std::u16string GetOwnPath();

    // Set while the system unloads this very code. From then on no thread can end properly, so none is waited
    // for without limit, and the system refuses many calls.
    static inline std::atomic<bool> isBeingUnloaded = false;

private:
    void* const handle;
};
