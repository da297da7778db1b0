#include "UserInput.h"

#include <windows.h>

#include <algorithm>
#include <cctype>
#include <utility>
#include <vector>

#include "foundation/RThrow.h"
#include "gui/raster/RBitmap.h"
#include "streams/RFile.h"

namespace {

void SendKey(WORD key, bool isDown) {
    INPUT input = {};
    input.type = INPUT_KEYBOARD;
    input.ki.wVk = key;
    input.ki.wScan = static_cast<WORD>(MapVirtualKeyW(key, MAPVK_VK_TO_VSC));
    input.ki.dwFlags = isDown ? 0 : KEYEVENTF_KEYUP;
    SendInput(1, &input, sizeof input);
}

// Held keys are sent again with each mouse event, as a keyboard repeats them, because Wine forgets them when
// the pointer enters another window.
std::vector<WORD> heldKeys;

void SendMouse(DWORD flags, int32_t data = 0, int32_t x = 0, int32_t y = 0) {
    INPUT input = {};
    input.type = INPUT_MOUSE;
    input.mi.dwFlags = flags;
    input.mi.mouseData = static_cast<DWORD>(data);
    input.mi.dx = x;
    input.mi.dy = y;
    for (const WORD key : heldKeys)
        SendKey(key, true);
    SendInput(1, &input, sizeof input);
}

void SendKeys(const std::vector<WORD>& keys) {
    for (const WORD key : keys)
        SendKey(key, true);
    for (auto key = keys.rbegin(); key != keys.rend(); ++key)
        SendKey(*key, false);
}

// Returns the keys that type a character; empty if the keyboard layout doesn't have it.
std::vector<WORD> FindKeys(char16_t character) {
    const SHORT found = VkKeyScanW(static_cast<wchar_t>(character));
    if (found == -1) return {};
    std::vector<WORD> keys;
    if (found & 0x100) keys.push_back(VK_SHIFT);
    if (found & 0x200) keys.push_back(VK_CONTROL);
    if (found & 0x400) keys.push_back(VK_MENU);
    keys.push_back(static_cast<WORD>(found & 0xff));
    return keys;
}

void SendCharacter(char16_t character) {
    INPUT input = {};
    input.type = INPUT_KEYBOARD;
    input.ki.wScan = character;
    for (const DWORD flags : {DWORD(KEYEVENTF_UNICODE), DWORD(KEYEVENTF_UNICODE | KEYEVENTF_KEYUP)}) {
        input.ki.dwFlags = flags;
        SendInput(1, &input, sizeof input);
    }
}

WORD FindNamedKey(std::string name) {
    for (char& letter : name)
        letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
    static const std::pair<const char*, WORD> names[] = {
        {"CTRL", VK_CONTROL},  {"SHIFT", VK_SHIFT}, {"ALT", VK_MENU},    {"RETURN", VK_RETURN},
        {"ESCAPE", VK_ESCAPE}, {"TAB", VK_TAB},     {"SPACE", VK_SPACE}, {"BACKSPACE", VK_BACK},
        {"DELETE", VK_DELETE}, {"HOME", VK_HOME},   {"END", VK_END},     {"PAGEUP", VK_PRIOR},
        {"PAGEDOWN", VK_NEXT}, {"LEFT", VK_LEFT},   {"RIGHT", VK_RIGHT}, {"UP", VK_UP},
        {"DOWN", VK_DOWN},
    };
    for (const auto& [known, key] : names)
        if (name == known) return key;
    if (name.size() == 1) return static_cast<WORD>(name[0]);  // letters and digits are their own keys
    if (name.size() >= 2 && name[0] == 'F' && std::isdigit(static_cast<unsigned char>(name[1])))
        return static_cast<WORD>(VK_F1 + std::stoi(name.substr(1)) - 1);
    RThrow("There is no key {0}.", RString::FromUTF8(name));
}

}  // namespace

void UserInput::Move(int32_t x, int32_t y) {
    // Windows takes positions in 65536ths of the screen, and rounds down.
    const auto scale = [](int32_t position, int32_t length) {
        return (position * 65536 + length - 1) / length;
    };
    SendMouse(MOUSEEVENTF_MOVE | MOUSEEVENTF_ABSOLUTE, 0, scale(x, GetSystemMetrics(SM_CXSCREEN)),
              scale(y, GetSystemMetrics(SM_CYSCREEN)));
}

void UserInput::MoveBy(int32_t x, int32_t y) {
    POINT position = {};
    GetCursorPos(&position);
    Move(position.x + x, position.y + y);
}

void UserInput::Press(Button button) {
    SendMouse(button == Button::Left ? MOUSEEVENTF_LEFTDOWN : MOUSEEVENTF_RIGHTDOWN);
}

void UserInput::Release(Button button) {
    SendMouse(button == Button::Left ? MOUSEEVENTF_LEFTUP : MOUSEEVENTF_RIGHTUP);
}

void UserInput::TurnWheel(int32_t notches) {
    SendMouse(MOUSEEVENTF_WHEEL, notches * WHEEL_DELTA);
}

void UserInput::Type(const RString& text) {
    for (int32_t i = 0; i < text.Length(); ++i) {
        const std::vector<WORD> keys = FindKeys(text[i]);
        keys.empty() ? SendCharacter(text[i]) : SendKeys(keys);
        Sleep(20);
    }
}

void UserInput::PressKey(const std::string& name) {
    std::vector<WORD> keys;
    for (size_t start = 0; start <= name.size();) {
        const size_t end = std::min(name.find('+', start), name.size());
        keys.push_back(FindNamedKey(name.substr(start, end - start)));
        start = end + 1;
    }
    SendKeys(keys);
}

void UserInput::HoldKey(const std::string& name, bool isDown) {
    const WORD key = FindNamedKey(name);
    std::erase(heldKeys, key);
    if (isDown) heldKeys.push_back(key);
    SendKey(key, isDown);
}

void UserInput::SaveScreen(const RString& path) {
    RBitmap picture({GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)});
    BITMAPINFO format = {};
    format.bmiHeader.biSize = sizeof format.bmiHeader;
    format.bmiHeader.biWidth = picture.Width();
    format.bmiHeader.biHeight = -picture.Height();  // the top row first
    format.bmiHeader.biPlanes = 1;
    format.bmiHeader.biBitCount = 32;
    const HDC screen = GetDC(nullptr);
    const HDC copy = CreateCompatibleDC(screen);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, picture.Width(), picture.Height());
    const HGDIOBJ before = SelectObject(copy, bitmap);
    BitBlt(copy, 0, 0, picture.Width(), picture.Height(), screen, 0, 0, SRCCOPY);
    SelectObject(copy, before);
    GetDIBits(copy, bitmap, 0, static_cast<UINT>(picture.Height()), picture.At(0, 0), &format,
              DIB_RGB_COLORS);
    DeleteObject(bitmap);
    DeleteDC(copy);
    ReleaseDC(nullptr, screen);
    for (int32_t y = 0; y < picture.Height(); ++y)
        for (int32_t x = 0; x < picture.Width(); ++x)
            picture.At(x, y)->alpha = 255;
    RFile::Save(path, [&](RStream& file) { picture.SavePNG(file); });
}
