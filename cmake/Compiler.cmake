# How everything is compiled, in every build.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)

set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/tools/compile)
find_program(CCACHE ccache)
if(CCACHE)
    # What one checkout or build folder has compiled serves all others. Each file is read once only, by the
    # compiler: a header that changed between two readings left objects that knew neither it nor what it includes.
    # That needs the compiler to hear the full paths, so it is told to keep them out of its objects.
    list(APPEND CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR}
        CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_IGNOREOPTIONS=-fmacro-prefix-map=* ${CCACHE})
    add_compile_options(-fmacro-prefix-map=${CMAKE_SOURCE_DIR}=../..)
endif()
set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})

# Results must not depend on whether the compiler finds a product and a sum that it can fuse.
add_compile_options(-ffp-contract=off)

# Our own code only: libraries that we build from source keep their warnings to themselves.
add_library(varnelle_options INTERFACE)
target_include_directories(varnelle_options INTERFACE ${CMAKE_SOURCE_DIR}/source)
target_compile_options(varnelle_options INTERFACE
    -Wall -Wextra -Werror -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual -Wimplicit-fallthrough)

# g++ 12 sees an overlap in every `"text" + std::string`.
target_compile_options(varnelle_options INTERFACE $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)

if(VARNELLE_SANITIZE)
    add_compile_options(-fsanitize=${VARNELLE_SANITIZE} -fno-omit-frame-pointer -fno-sanitize-recover=all)
    add_link_options(-fsanitize=${VARNELLE_SANITIZE})
endif()

# Every test program holds much of the same code, so builds would take twice as much of the disk without these.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qc --thin <TARGET> <OBJECTS>")
if(NOT WIN32)
    add_link_options(-Wl,--compress-debug-sections=zlib)
endif()
if(VARNELLE_SANITIZE MATCHES "address")
    add_link_options(-no-pie)
endif()

if(WIN32)
    # mingw's printf family, so that formats mean the same in both builds; Windows 7 and later.
    target_compile_definitions(varnelle_options INTERFACE
        __USE_MINGW_ANSI_STDIO=1 _WIN32_WINNT=0x0601 UNICODE _UNICODE NOMINMAX WIN32_LEAN_AND_MEAN)
    # The symbols of the plug-in go into a file beside it: see source/library.
    add_link_options(-static $<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:-s>)
endif()
