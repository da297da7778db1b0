#pragma once

#include <atomic>
#include <string>

// Loads a dynamic library into this process, and releases it in the destructor.
class RSystemLibrary {
public:
    explicit RSystemLibrary(const std::u16string& path);
    ~RSystemLibrary();
    RSystemLibrary(const RSystemLibrary&) = delete;
    RSystemLibrary& operator=(const RSystemLibrary&) = delete;

    bool IsLoaded() const noexcept { return handle != nullptr; }
    void* Find(const char* function) const noexcept;  // null if the library exports no function of that name

    // Returns the path of the binary that contains this code: Varnelle.dll or a test program.
    static std::u16string GetOwnPath();

    // True once the system has started to unload this library. From then on threads can't end normally, so
    // never wait for one without a timeout, and many system calls fail.
    static inline std::atomic<bool> isBeingUnloaded = false;

private:
    void* const handle;
};
