# The public libraries that Varnelle uses. The native build takes Debian's packages. For Windows, they are built
# once from Debian's sources, into a cache outside the build folder.
if(WIN32)
    execute_process(COMMAND ${CMAKE_SOURCE_DIR}/tools/windows-libraries
        OUTPUT_VARIABLE windowsLibraries OUTPUT_STRIP_TRAILING_WHITESPACE RESULT_VARIABLE failed)
    if(failed)
        message(FATAL_ERROR "The libraries for Windows are missing; the line above says why.")
    endif()
    list(APPEND CMAKE_FIND_ROOT_PATH ${windowsLibraries})
    set(CMAKE_FIND_LIBRARY_SUFFIXES .a)

    # The licences of the libraries and fonts in the plug-in, which have to be distributed with it.
    file(COPY ${windowsLibraries}/notices DESTINATION ${CMAKE_BINARY_DIR}/release)
    foreach(package libz-mingw-w64-dev mingw-w64-x86-64-dev fonts-inter)
        configure_file(/usr/share/doc/${package}/copyright
            ${CMAKE_BINARY_DIR}/release/notices/${package}.txt COPYONLY)
    endforeach()
endif()

# public_library(<name> HEADER <h> LIBRARY <l>) makes the target <name>. Link it with the libraries that it needs.
# Each run of CMake looks for the library again, because a newer version may have been installed.
function(public_library name)
    cmake_parse_arguments(ARG "" "HEADER;LIBRARY" "" ${ARGN})
    find_path(headers ${ARG_HEADER} PATH_SUFFIXES freetype2 REQUIRED NO_CACHE)
    find_library(library NAMES ${ARG_LIBRARY} lib${ARG_LIBRARY} REQUIRED NO_CACHE)
    add_library(${name} UNKNOWN IMPORTED GLOBAL)
    set_target_properties(${name} PROPERTIES IMPORTED_LOCATION ${library})
    target_include_directories(${name} INTERFACE ${headers})
endfunction()

public_library(zlib HEADER zlib.h LIBRARY z)
public_library(png HEADER png.h LIBRARY png16)
public_library(freetype HEADER ft2build.h LIBRARY freetype)
public_library(flac HEADER FLAC/stream_decoder.h LIBRARY FLAC)
public_library(mpg123 HEADER mpg123.h LIBRARY mpg123)
target_link_libraries(png INTERFACE zlib)
target_link_libraries(freetype INTERFACE png)
if(WIN32)
    target_compile_definitions(flac INTERFACE FLAC__NO_DLL)
    target_link_libraries(mpg123 INTERFACE shlwapi)
endif()

# GoogleTest is installed as source code, and compiled like our own code, with the sanitizers.
set(gtest_force_shared_crt ON)
set(INSTALL_GTEST OFF)
add_subdirectory(/usr/src/googletest ${CMAKE_BINARY_DIR}/googletest EXCLUDE_FROM_ALL SYSTEM)

# Libraries that the benchmarks compare with ours.
if(VARNELLE_BENCHMARKS)
    find_package(LibXml2 REQUIRED)
    public_library(cairo HEADER cairo/cairo.h LIBRARY cairo)
endif()
