#pragma once

#include <memory>

class RAlphaMask;
class RStyle;

// What is drawn on keys, and on the button that opens a keyboard on the screen, in the size of the style.
enum class RKeySymbol { Enter, Backspace, Keyboard };
std::shared_ptr<const RAlphaMask> RGetKeySymbol(RKeySymbol symbol, const RStyle& style);
