#pragma once

#include <string_view>

// The resource package that the build makes of look/module.xml. It is part of the library.
std::string_view RGetLinkedPackage() noexcept;
