# pack_resources(<name>) makes <name>.rrf in the build folder of look/<name>.xml and the pictures that it names.
file(GLOB look_pictures CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/look/pictures/*.svg)

function(pack_resources name)
    set(tool ${CMAKE_SOURCE_DIR}/tools/pack-resources)
    set(table ${CMAKE_SOURCE_DIR}/look/${name}.xml)
    set(package ${CMAKE_BINARY_DIR}/${name}.rrf)
    add_custom_command(OUTPUT ${package} COMMAND ${tool} --plain ${table} ${package}
        DEPENDS ${tool} ${table} ${look_pictures} COMMENT "Packing ${name}.rrf" VERBATIM)
endfunction()

# link_package(<library> <file> <name>) makes the package a part of the library: the file includes it by the
# path PACKAGE.
function(link_package library file name)
    set(package ${CMAKE_BINARY_DIR}/${name}.rrf)
    target_sources(${library} PRIVATE ${package})
    set_source_files_properties(${CMAKE_SOURCE_DIR}/source/${file} PROPERTIES
        OBJECT_DEPENDS ${package} COMPILE_DEFINITIONS PACKAGE="${package}")
endfunction()
