#pragma once

#include <span>

#include "gui/controls/RControl.h"

// One page for each kind of control, in all its states.
struct Page {
    const char* name;
    void (*fill)(RControl& page);
};
std::span<const Page> GetPages();
