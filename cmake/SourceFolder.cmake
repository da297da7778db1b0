option(VARNELLE_BENCHMARKS "Build the programs below benchmarks/" OFF)

# source_folder(<path> [USES <folders and libraries...>] [TEST_USES <more...>] [BENCHMARK_USES <more...>])
#
# Declares source/<path> as one static library, with its tests in tests/<path> and its benchmarks in
# benchmarks/<path>. Files are found by themselves; files in windows/ or posix/ belong to one build only.
# The library is named after the path with underscores: source/streams/xml is streams_xml, its test
# program streams_xml_tests. USES names all that the folder may include from; tools/check-includes
# holds the sources against it.
function(source_folder path)
    cmake_parse_arguments(ARG "" "" "USES;TEST_USES;BENCHMARK_USES" ${ARGN})
    string(REPLACE "/" "_" name ${path})
    set(system posix)
    if(WIN32)
        set(system windows)
    endif()

    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/source/${path}/*.cpp
        ${CMAKE_SOURCE_DIR}/source/${path}/${system}/*.cpp)
    set(kind PUBLIC)
    if(sources)
        add_library(${name} STATIC ${sources})
    else()
        add_library(${name} INTERFACE)
        set(kind INTERFACE)
    endif()
    target_link_libraries(${name} ${kind} varnelle_options ${ARG_USES})
    file(APPEND ${CMAKE_BINARY_DIR}/folders.txt "${path}: ${ARG_USES}\n")

    file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${path}/*.cpp)
    if(tests)
        add_executable(${name}_tests ${tests})
        target_include_directories(${name}_tests PRIVATE ${CMAKE_SOURCE_DIR}/tests)
        target_compile_definitions(${name}_tests PRIVATE
            TEST_FILES="${CMAKE_SOURCE_DIR}/tests/${path}/files")
        target_link_libraries(${name}_tests PRIVATE ${name} ${ARG_TEST_USES} gtest_main)
        add_test(NAME ${path} COMMAND ${name}_tests --gtest_brief=1)
    endif()

    file(GLOB benchmarks CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/benchmarks/${path}/*.cpp)
    if(benchmarks AND VARNELLE_BENCHMARKS)
        add_executable(${name}_benchmarks ${benchmarks})
        target_link_libraries(${name}_benchmarks PRIVATE ${name} ${ARG_BENCHMARK_USES} benchmark benchmark_main)
    endif()
endfunction()
file(WRITE ${CMAKE_BINARY_DIR}/folders.txt "")
