// Our own message loops, for dialogs and long operations. They run on the host's thread, and also receive
// messages of the host.
#include <windows.h>

#include "foundation/RException.h"
#include "foundation/events/REventProcessor.h"
#include "gui/system/RGUILock.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/RDeferredHostMessages.h"
#include "gui/system/windows/RWindowSystemMSWindows.h"

namespace {

// Keeps the library in memory while a loop of ours runs. Otherwise a host that deletes the plug-in meanwhile
// would unload the code that we return to. In that case, the library stays until the process ends.
class LibraryHold {
public:
    LibraryHold() {
        GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS,
                           reinterpret_cast<const wchar_t*>(&RWindowProc), &library);
    }
    ~LibraryHold() {
        if (library && RWindows::Exist() && !RWindows::Get().lastPlugin.expired()) FreeLibrary(library);
    }
    LibraryHold(const LibraryHold&) = delete;
    LibraryHold& operator=(const LibraryHold&) = delete;

private:
    HMODULE library = nullptr;
};

// Failures of events end here, because the code that runs the loop is not responsible for them.
void RunEvents() {
    RGuard("RMessageLoops", [] { REventProcessor::GetGlobal().ProcessEvents(); });
}

void Dispatch(const MSG& message) {
    const RGUILock::Pause pause;
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

}  // namespace

void RWindowSystem::AnswerOtherThreads() noexcept {
    MSG unused;
    MsgWaitForMultipleObjects(0, nullptr, FALSE, 1, QS_SENDMESSAGE);
    PeekMessageW(&unused, nullptr, 0, 0, PM_NOREMOVE | PM_QS_SENDMESSAGE);
}

int32_t RWindowSystemMSWindows::ProcessMessages() {
    constexpr int32_t maximalMessages = 1024;
    constexpr int32_t routineLimit = 10;  // a stream of repaints and timers must not hold the caller
    const LibraryHold hold;
    int32_t count = 0;
    {
        const CallGuard guard;
        RDeferredHostMessages hostMessages;
        MSG message;
        for (int32_t routine = 0; count < maximalMessages && routine <= routineLimit &&
                                  !hostMessages.ShouldQuit() &&
                                  PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) {
            if (hostMessages.Defer(message)) continue;
            ++count;
            const bool isRoutine = message.message == WM_PAINT || message.message == WM_TIMER ||
                                   message.message == wakeUpMessage;
            routine = isRoutine ? routine + 1 : 0;
            Dispatch(message);
        }
    }
    RunEvents();
    return count;
}

void RWindowSystemMSWindows::HandleEvents(const RModalLoop& loop) {
    const LibraryHold hold;
    RDeferredHostMessages hostMessages;
    const int32_t activeCalls = CallGuard::count.exchange(0);
    MSG message;
    while (!loop.hasEnded && !hostMessages.ShouldQuit()) {
        {
            const RGUILock::Pause pause;
            if (GetMessageW(&message, nullptr, 0, 0) < 0) break;
        }
        if (hostMessages.Defer(message)) continue;
        Dispatch(message);
        if (!loop.hasEnded) RunEvents();
    }
    CallGuard::count += activeCalls;  // calls of other threads may have ended
}
