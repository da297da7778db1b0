# Compiler settings for all code in all builds.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)

set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/tools/compile)
find_program(CCACHE ccache)
if(CCACHE)
    # All checkouts and build folders share the cache. CCACHE_DEPEND makes the compiler alone read the sources:
    # if ccache read them first, and a header changed in between, the object would lack that header and all that it
    # includes among its dependencies. This mode passes full paths to the compiler, and -fmacro-prefix-map keeps
    # them out of the objects.
    list(APPEND CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR}
        CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_IGNOREOPTIONS=-fmacro-prefix-map=* ${CCACHE})
    add_compile_options(-fmacro-prefix-map=${CMAKE_SOURCE_DIR}=../..)
endif()
set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})

# Results must not depend on whether the compiler fuses a multiplication with an addition.
add_compile_options(-ffp-contract=off)

# For our own code only. Libraries that we build from source are compiled without these warnings.
add_library(varnelle_options INTERFACE)
target_include_directories(varnelle_options INTERFACE ${CMAKE_SOURCE_DIR}/source)
target_compile_options(varnelle_options INTERFACE
    -Wall -Wextra -Werror -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual -Wimplicit-fallthrough)

# g++ 12 wrongly warns of overlapping memory in every `"text" + std::string`.
target_compile_options(varnelle_options INTERFACE $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)

if(VARNELLE_SANITIZE)
    add_compile_options(-fsanitize=${VARNELLE_SANITIZE} -fno-omit-frame-pointer -fno-sanitize-recover=all)
    add_link_options(-fsanitize=${VARNELLE_SANITIZE})
endif()

# These settings halve the disk space of a build, since all test programs contain much of the same code.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qc --thin <TARGET> <OBJECTS>")
if(NOT WIN32)
    add_link_options(-Wl,--compress-debug-sections=zlib)
endif()
if(VARNELLE_SANITIZE MATCHES "address")
    add_link_options(-no-pie)
endif()

if(WIN32)
    # mingw's own printf functions, so that formats mean the same in both builds. Windows 7 and later.
    target_compile_definitions(varnelle_options INTERFACE
        __USE_MINGW_ANSI_STDIO=1 _WIN32_WINNT=0x0601 UNICODE _UNICODE NOMINMAX WIN32_LEAN_AND_MEAN)
    # Executables are stripped. The plug-in keeps its symbols in a separate file: see source/library.
    add_link_options(-static $<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:-s>)
endif()
