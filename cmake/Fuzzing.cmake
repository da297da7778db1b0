# Fuzz targets, built by the preset `fuzz` and run by tools/fuzz.
#
# tests/fuzz/<folder>_<what>.cpp defines LLVMFuzzerTestOneInput and is linked with the library of <folder>,
# so streams_xml_parser.cpp belongs to source/streams/xml. It may use what the tests of <folder> use. Inputs
# worth starting from may stand in tests/fuzz/<folder>_<what>/, and words of the format in
# tests/fuzz/<folder>_<what>.dict.
if(NOT VARNELLE_SANITIZE MATCHES "fuzzer")
    return()
endif()

# Another compiler than the one that the project holds its warnings against.
target_compile_options(varnelle_options INTERFACE -w)

add_custom_target(fuzz_targets)
file(GLOB files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/fuzz/*.cpp)
foreach(file ${files})
    get_filename_component(name ${file} NAME_WE)
    string(REPLACE "_" ";" words ${name})
    set(folder ${name})
    while(words AND NOT TARGET "${folder}")
        list(POP_BACK words)
        list(JOIN words "_" folder)
    endwhile()
    if(NOT words)
        message(FATAL_ERROR "tests/fuzz/${name}.cpp is named after no folder of source/")
    endif()
    add_executable(fuzz_${name} EXCLUDE_FROM_ALL ${file})
    target_include_directories(fuzz_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    get_target_property(testUses ${folder} TEST_USES)
    list(REMOVE_ITEM testUses allocation_count)  # the sanitizer has its own memory functions
    target_link_libraries(fuzz_${name} PRIVATE ${folder} ${testUses})
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
    set_target_properties(fuzz_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/targets)
    add_dependencies(fuzz_targets fuzz_${name})
endforeach()
