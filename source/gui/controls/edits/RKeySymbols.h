#pragma once

#include <memory>

class RAlphaMask;

// What is drawn on keys, and on the button that opens a keyboard on the screen.
enum class RKeySymbol { Enter, Backspace, Keyboard };
std::shared_ptr<const RAlphaMask> RGetKeySymbol(RKeySymbol symbol);
