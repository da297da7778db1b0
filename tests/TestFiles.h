#pragma once

#include <string>

// The folder files/ beside the tests of a source folder; cmake/SourceFolder.cmake writes its path.
extern const char testFiles[];

inline std::string GetTestFile(const std::string& name) {
    return testFiles + ("/" + name);
}
