# What packages are made of: a table may name pictures, texts and other tables.
file(GLOB look_files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/look/*.xml ${CMAKE_SOURCE_DIR}/look/pictures/*.svg
    ${CMAKE_SOURCE_DIR}/source/module/help/*.txt)

# pack_resources(<name>) makes <name>.rrf in the build folder of look/<name>.xml and the files that it names.
function(pack_resources name)
    set(tool ${CMAKE_SOURCE_DIR}/tools/pack-resources)
    set(package ${CMAKE_BINARY_DIR}/${name}.rrf)
    add_custom_command(OUTPUT ${package}
        COMMAND ${tool} --plain ${CMAKE_SOURCE_DIR}/look/${name}.xml ${package}
        DEPENDS ${tool} ${look_files} COMMENT "Packing ${name}.rrf" VERBATIM)
endfunction()

# link_package(<library> <file> <name>) makes the package a part of the library: the file includes it by the
# path PACKAGE.
function(link_package library file name)
    set(package ${CMAKE_BINARY_DIR}/${name}.rrf)
    target_sources(${library} PRIVATE ${package})
    set_source_files_properties(${CMAKE_SOURCE_DIR}/source/${file} PROPERTIES
        OBJECT_DEPENDS ${package} COMPILE_DEFINITIONS PACKAGE="${package}")
    # The assembler reads the package, so ccache would not know that it has changed.
    set_target_properties(${library} PROPERTIES CXX_COMPILER_LAUNCHER
        "${CMAKE_COMMAND};-E;env;CCACHE_EXTRAFILES=${package};${CMAKE_CXX_COMPILER_LAUNCHER}")
endfunction()
