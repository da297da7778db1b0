#pragma once

#include <string_view>

// Returns the resource package that the build creates from look/module.xml and links into the library.
std::string_view RGetLinkedPackage() noexcept;
