# The public libraries that Varnelle uses. Natively they are Debian's; for Windows they are built once,
# from Debian's sources, into a cache that survives the build folder.
if(WIN32)
    execute_process(COMMAND ${CMAKE_SOURCE_DIR}/tools/windows-libraries
        OUTPUT_VARIABLE windowsLibraries OUTPUT_STRIP_TRAILING_WHITESPACE RESULT_VARIABLE failed)
    if(failed)
        message(FATAL_ERROR "The libraries for Windows are missing; the line above says why.")
    endif()
    list(APPEND CMAKE_FIND_ROOT_PATH ${windowsLibraries})
    set(CMAKE_FIND_LIBRARY_SUFFIXES .a)
endif()

# public_library(<name> HEADER <h> LIBRARIES <names...>) makes the target <name>.
function(public_library name)
    cmake_parse_arguments(ARG "" "HEADER" "LIBRARIES" ${ARGN})
    add_library(${name} INTERFACE IMPORTED GLOBAL)
    find_path(${name}_include ${ARG_HEADER} PATH_SUFFIXES freetype2 REQUIRED)
    target_include_directories(${name} INTERFACE ${${name}_include})
    foreach(library ${ARG_LIBRARIES})
        find_library(${name}_${library} NAMES ${library} lib${library} REQUIRED)
        target_link_libraries(${name} INTERFACE ${${name}_${library}})
    endforeach()
endfunction()

public_library(zlib HEADER zlib.h LIBRARIES z)
public_library(png HEADER png.h LIBRARIES png16)
public_library(freetype HEADER ft2build.h LIBRARIES freetype)
public_library(flac HEADER FLAC/stream_decoder.h LIBRARIES FLAC)
public_library(mpg123 HEADER mpg123.h LIBRARIES mpg123)
target_link_libraries(png INTERFACE zlib)
target_link_libraries(freetype INTERFACE png)
if(WIN32)
    target_compile_definitions(flac INTERFACE FLAC__NO_DLL)
    target_link_libraries(mpg123 INTERFACE shlwapi)
endif()

# Google's test library comes as source and is compiled like our own code, sanitizers included.
set(gtest_force_shared_crt ON)
set(INSTALL_GTEST OFF)
add_subdirectory(/usr/src/googletest ${CMAKE_BINARY_DIR}/googletest EXCLUDE_FROM_ALL SYSTEM)

# What benchmarks compare with.
if(VARNELLE_BENCHMARKS)
    find_package(LibXml2 REQUIRED)
endif()
