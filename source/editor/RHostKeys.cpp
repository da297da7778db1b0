#include "editor/RHostKeys.h"

#include <string_view>

#include "gui/controls/RWindow.h"
#include "gui/system/RDuplicateKeys.h"
#include "gui/system/RWindows.h"
#include "platform/RClock.h"

namespace {

bool IsIn(char16_t character, char16_t first, char16_t last) {
    return character >= first && character <= last;
}

// Hosts report the key itself, not the character that it types together with Shift.
char16_t Shift(char16_t character) {
    constexpr std::u16string_view aboveDigits = u")!@#$%^&*(";
    if (IsIn(character, u'a', u'z')) return static_cast<char16_t>(character - u'a' + u'A');
    return IsIn(character, u'0', u'9') ? aboveDigits[static_cast<size_t>(character - u'0')] : character;
}

// Returns the code of the key that types a character, or 0 if no control uses that key.
int32_t GetKeyCode(char16_t character) {
    if (IsIn(character, u'a', u'z')) return character - u'a' + u'A';
    return IsIn(character, u'A', u'Z') || IsIn(character, u'0', u'9') ? character : 0;
}

bool TakesText(const RNativeWindow& window) {
    return window.TakesText();
}

}  // namespace

// Returns the window that gets the keys, or null if they belong to the host.
RWindow* RHostKeys::GetTarget() {
    if (RWindow* const dialog = window.FindActiveWindow()) return dialog;
    return TakesText(window) ? &window : nullptr;
}

bool RHostKeys::Handle(const Key& key) {
    constexpr int32_t timeoutMilliseconds = 20;
    RWindow* const target = GetTarget();
    if (!target) return false;
    RWindowSystem& system = RWindows::GetSystem();
    // Don't wait for the system if no window of ours is in the foreground, because it sends no keys then. Its
    // events are only better than the host's for typed text.
    if (!system.GetForegroundWindow() || !TakesText(*target)) return Deliver(*target, key);
    waiting.push_back({key, RClock::GetMilliseconds() + timeoutMilliseconds, system.GetKeyCount()});
    return true;
}

void RHostKeys::DeliverWaiting() {
    const RControlPointer<RWindow> alive(&window);
    while (alive && !waiting.empty() && waiting.front().due <= RClock::GetMilliseconds()) {
        const Waiting next = waiting.front();
        waiting.pop_front();
        const bool hasArrived = next.keyCount != RWindows::GetSystem().GetKeyCount();
        RWindow* const target = hasArrived ? nullptr : GetTarget();
        if (target) Deliver(*target, next.key);
    }
}

// Delivers space only as a character, and keys without a character only as keys, whatever else the host
// reports.
bool RHostKeys::Deliver(RWindow& target, const Key& key) {
    const RControlPointer<RWindow> alive(&target);
    const bool isSpace = key.code == RKey::Space;
    const char16_t character = isSpace ? u' ' : key.code != 0 ? u'\0' : key.character;
    RSystemEvent event = target.MakeEvent(RSystemEvent::Character);
    // Ctrl and Alt together (AltGr) type the third character on a key, so they aren't a shortcut.
    const int32_t held = event.modifiers & (RSystemEvent::Control | RSystemEvent::Alt);
    const bool isShortcut = held == RSystemEvent::Control || held == RSystemEvent::Alt;

    const auto send = [&] {
        if (!target.RouteEvent(event)) return false;
        RDuplicateKeys::Note(event);
        return true;
    };

    bool isConsumed = false;
    if (character >= u' ' && key.isDown && !isShortcut) {
        event.character = event.modifiers & RSystemEvent::Shift ? Shift(character) : character;
        isConsumed = send();
    }
    const int32_t code = character != 0 ? GetKeyCode(character) : key.code;
    if (!alive || code == 0) return isConsumed;
    event.type = key.isDown ? RSystemEvent::KeyDown : RSystemEvent::KeyUp;
    event.character = 0;
    event.keyCode = code;
    return send() || isConsumed;
}
