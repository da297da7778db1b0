option(VARNELLE_BENCHMARKS "Build the programs below benchmarks/" OFF)

# source_folder(<path> [PARTS <subfolders...>] [USES <folders and libraries...>]
#               [TEST_USES <more...>] [BENCHMARK_USES <more...>])
#
# Declares source/<path> as a static library, with its tests in tests/<path> and its benchmarks in
# benchmarks/<path>. All .cpp files there belong to it; those in windows/ or posix/ are compiled in one of the
# builds only. The library is named after the path, with underscores: source/streams/xml is streams_xml, and
# its test program streams_xml_tests. USES lists the folders and libraries that it may include from, which
# tools/check-includes checks. PARTS lists subfolders that belong to the same library. Files in a subfolder
# kernels/ are compiled once for each kind of processor (cmake/Kernels.cmake).
function(source_folder path)
    cmake_parse_arguments(ARG "" "" "PARTS;USES;TEST_USES;BENCHMARK_USES" ${ARGN})
    string(REPLACE "/" "_" name ${path})
    set(system posix)
    if(WIN32)
        set(system windows)
    endif()

    foreach(folder . ${ARG_PARTS})
        file(GLOB found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/source/${path}/${folder}/*.cpp
            ${CMAKE_SOURCE_DIR}/source/${path}/${folder}/${system}/*.cpp)
        list(APPEND sources ${found})
        file(GLOB found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/source/${path}/${folder}/kernels/*.cpp)
        list(APPEND kernels ${found})
        file(GLOB found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${path}/${folder}/*.cpp
            ${CMAKE_SOURCE_DIR}/tests/${path}/${folder}/${system}/*.cpp)
        list(APPEND tests ${found})
        file(GLOB found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/benchmarks/${path}/${folder}/*.cpp)
        list(APPEND benchmarks ${found})
    endforeach()

    set(kind PUBLIC)
    if(sources)
        add_library(${name} STATIC ${sources})
    else()
        add_library(${name} INTERFACE)
        set(kind INTERFACE)
    endif()
    target_link_libraries(${name} ${kind} varnelle_options ${ARG_USES})
    set_target_properties(${name} PROPERTIES TEST_USES "${ARG_TEST_USES}")
    file(APPEND ${CMAKE_BINARY_DIR}/folders.txt "${path}: ${ARG_USES}\n")

    if(kernels)
        add_kernels(${name} ${kernels})
        check_kernels(${name})
    endif()

    if(tests)
        add_executable(${name}_tests ${tests})
        target_include_directories(${name}_tests PRIVATE ${CMAKE_SOURCE_DIR}/tests)
        if(EXISTS ${CMAKE_SOURCE_DIR}/tests/${path}/files)
            # The path is in a source file of its own. As a compiler definition it would differ between
            # checkouts, and each of them would have to compile all tests.
            set(files ${CMAKE_BINARY_DIR}/files/${name}.cpp)
            file(CONFIGURE OUTPUT ${files} CONTENT
                "extern const char testFiles[];\nconst char testFiles[] = R\"(@CMAKE_SOURCE_DIR@/tests/@path@/files)\";\n"
                @ONLY)
            target_sources(${name}_tests PRIVATE ${files})
        endif()
        target_link_libraries(${name}_tests PRIVATE ${name} ${ARG_TEST_USES} test_main)
        # Without optimization, because compiling takes longer than running. Kernels need it, though.
        if(VARNELLE_SANITIZE AND NOT kernels)
            target_compile_options(${name}_tests PRIVATE -O0)
        endif()
        add_test(NAME ${path} COMMAND ${name}_tests --gtest_brief=1)
        # Programs that open real windows run one after another: only one can have the keyboard.
        if(tests MATCHES "/tests/[^;]*/windows/")
            set_tests_properties(${path} PROPERTIES RESOURCE_LOCK screen)
        endif()
    endif()

    if(benchmarks AND VARNELLE_BENCHMARKS)
        add_executable(${name}_benchmarks ${benchmarks})
        target_include_directories(${name}_benchmarks PRIVATE ${CMAKE_SOURCE_DIR}/benchmarks)
        target_link_libraries(${name}_benchmarks PRIVATE ${name} ${ARG_BENCHMARK_USES} benchmark benchmark_main)
    endif()
endfunction()
file(WRITE ${CMAKE_BINARY_DIR}/folders.txt "")

add_library(test_main STATIC EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/TestMain.cpp)
target_link_libraries(test_main PUBLIC varnelle_options foundation gtest)

# For tests of code that must not allocate memory (tests/AllocationCount.h).
add_library(allocation_count STATIC EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/AllocationCount.cpp)
target_link_libraries(allocation_count PRIVATE varnelle_options)

# For tests of code that talks to web servers (tests/streams/net/TestServer.h).
add_library(test_server STATIC EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/streams/net/TestServer.cpp)
target_include_directories(test_server PRIVATE ${CMAKE_SOURCE_DIR}/tests)
target_link_libraries(test_server PRIVATE varnelle_options platform)
