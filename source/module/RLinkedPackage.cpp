#include "module/RLinkedPackage.h"

#ifdef _WIN32
#define READ_ONLY_SECTION ".section .rdata,\"dr\"\n"
#else
#define READ_ONLY_SECTION ".section .rodata\n"
#endif

// clang-format off
asm(READ_ONLY_SECTION
    ".balign 16\n"
    ".globl RLinkedPackageBegin\n"
    "RLinkedPackageBegin: .incbin \"" PACKAGE "\"\n"
    ".globl RLinkedPackageEnd\n"
    "RLinkedPackageEnd: .byte 0\n"
    ".text\n");
// clang-format on

extern "C" const char RLinkedPackageBegin[];
extern "C" const char RLinkedPackageEnd[];

std::string_view RGetLinkedPackage() noexcept {
    return {RLinkedPackageBegin, static_cast<size_t>(RLinkedPackageEnd - RLinkedPackageBegin)};
}
