# The fuzz targets. tools/fuzz builds them with the preset `fuzz`, and runs them.
#
# tests/fuzz/<folder>_<name>.cpp defines LLVMFuzzerTestOneInput and is linked with the library of <folder>: for
# example, streams_xml_document.cpp belongs to source/streams/xml. It may include what the tests of <folder> may.
# Two things are optional: initial inputs in the folder tests/fuzz/<folder>_<name>/, and keywords of the format
# in tests/fuzz/<folder>_<name>.dict.
if(NOT VARNELLE_SANITIZE MATCHES "fuzzer")
    return()
endif()

# This build uses clang, while the code is kept free of the warnings of g++ only.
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
        message(FATAL_ERROR "The name of tests/fuzz/${name}.cpp does not begin with a folder of source/")
    endif()
    add_executable(fuzz_${name} EXCLUDE_FROM_ALL ${file})
    target_include_directories(fuzz_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    get_target_property(testUses ${folder} TEST_USES)
    list(REMOVE_ITEM testUses allocation_count)  # the address sanitizer replaces the same memory functions
    target_link_libraries(fuzz_${name} PRIVATE ${folder} ${testUses})
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
    set_target_properties(fuzz_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/targets)
    add_dependencies(fuzz_targets fuzz_${name})
endforeach()
