#include "platform/RSystemThread.h"

#include <windows.h>

#include <memory>

using Work = std::function<int32_t()>;

static DWORD WINAPI Run(void* parameter) {
    const std::unique_ptr<Work> work(static_cast<Work*>(parameter));
    return static_cast<DWORD>((*work)());
}

bool RSystemThread::Create(Work work) {
    auto parameter = std::make_unique<Work>(std::move(work));
    handle = CreateThread(nullptr, 0, Run, parameter.get(), CREATE_SUSPENDED, nullptr);
    if (handle) parameter.release();
    return handle;
}

void RSystemThread::Resume() {
    ResumeThread(handle);
}

bool RSystemThread::Wait(int32_t timeoutMilliseconds) {
    return WaitForSingleObject(handle, static_cast<DWORD>(timeoutMilliseconds)) == WAIT_OBJECT_0;
}

bool RSystemThread::SetPriority(int32_t priority) {
    return SetThreadPriority(handle, priority);
}

int32_t RSystemThread::GetPriority() const {
    return GetThreadPriority(handle);
}

void RSystemThread::Terminate() {
    TerminateThread(handle, static_cast<DWORD>(-1));
}

void RSystemThread::Close() {
    if (handle) CloseHandle(handle);
    handle = nullptr;
}

namespace {

struct DetachedWork {
    std::function<void()> work;
    HMODULE library = nullptr;
};

DWORD WINAPI RunDetachedWork(void* parameter) {
    auto* const detached = static_cast<DetachedWork*>(parameter);
    detached->work();
    const HMODULE library = detached->library;
    delete detached;
    FreeLibraryAndExitThread(library, 0);
}

}  // namespace

bool RRunDetached(std::function<void()> work) {
    auto detached = std::make_unique<DetachedWork>(std::move(work));
    if (!GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS,
                            reinterpret_cast<const wchar_t*>(&RunDetachedWork), &detached->library))
        return false;
    const HANDLE thread = CreateThread(nullptr, 0, RunDetachedWork, detached.get(), 0, nullptr);
    if (!thread) {
        FreeLibrary(detached->library);
        return false;
    }
    detached.release();
    CloseHandle(thread);
    return true;
}

void RSleep(int32_t milliseconds) {
    Sleep(static_cast<DWORD>(milliseconds));
}

void RYield() {
    SwitchToThread();
}

uint64_t RGetThreadId() {
    return GetCurrentThreadId();
}
