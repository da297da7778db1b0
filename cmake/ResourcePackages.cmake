# The files that go into packages: a table names pictures, texts and other tables.
file(GLOB look_files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/look/*.xml ${CMAKE_SOURCE_DIR}/look/pictures/*.svg
    ${CMAKE_SOURCE_DIR}/source/module/help/*.txt)

# pack_resources(<name>) packs look/<name>.xml and the files that it names into <name>.rrf, in the build folder.
function(pack_resources name)
    set(tool ${CMAKE_SOURCE_DIR}/tools/pack-resources)
    set(package ${CMAKE_BINARY_DIR}/${name}.rrf)
    add_custom_command(OUTPUT ${package}
        COMMAND ${tool} --plain ${CMAKE_SOURCE_DIR}/look/${name}.xml ${package}
        DEPENDS ${tool} ${look_files} COMMENT "Packing ${name}.rrf" VERBATIM)
endfunction()

# link_package(<library> <file> <name>) makes the package <name>.rrf a part of the library. <file> is the source
# file that includes it, and finds its path in the macro PACKAGE.
function(link_package library file name)
    set(package ${CMAKE_BINARY_DIR}/${name}.rrf)
    target_sources(${library} PRIVATE ${package})
    set_source_files_properties(${CMAKE_SOURCE_DIR}/source/${file} PROPERTIES
        OBJECT_DEPENDS ${package} COMPILE_DEFINITIONS PACKAGE="${package}")
    # The assembler reads the package, so ccache wouldn't notice a change of it.
    set_target_properties(${library} PROPERTIES CXX_COMPILER_LAUNCHER
        "${CMAKE_COMMAND};-E;env;CCACHE_EXTRAFILES=${package};${CMAKE_CXX_COMPILER_LAUNCHER}")
endfunction()
