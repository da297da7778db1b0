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

struct LoneWork {
    std::function<void()> work;
    HMODULE library = nullptr;
};

DWORD WINAPI RunAlone(void* parameter) {
    auto* const lone = static_cast<LoneWork*>(parameter);
    lone->work();
    const HMODULE library = lone->library;
    delete lone;
    FreeLibraryAndExitThread(library, 0);
}

}  // namespace

bool RRunDetached(std::function<void()> work) {
    auto lone = std::make_unique<LoneWork>(std::move(work));
    if (!GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS,
                            reinterpret_cast<const wchar_t*>(&RunAlone), &lone->library))
        return false;
    const HANDLE thread = CreateThread(nullptr, 0, RunAlone, lone.get(), 0, nullptr);
    if (!thread) {
        FreeLibrary(lone->library);
        return false;
    }
    lone.release();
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
