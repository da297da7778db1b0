#pragma once

#include <functional>

class RControl;

// Hears of each field of a model that the user has changed, and with which control: hosts know some of them
// as parameters (RTellHost).
using ROnFieldEdit = std::function<void(RControl& control, const void* field)>;
