#pragma once

#include <string>

// The path of the folder files/ beside the tests of a source folder, written by cmake/SourceFolder.cmake.
extern const char testFiles[];

inline std::string GetTestFile(const std::string& name) {
    return testFiles + ("/" + name);
}
