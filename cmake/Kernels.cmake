# Kernels are loops that are compiled once for each kind of processor. They are in folders named `kernels`, in
# files that begin with vector/dispatch/Variant.h. The library contains all copies, and
# vector/dispatch/Forwarding.h selects one of them at run time. -fno-math-errno and -fno-trapping-math let the
# compiler vectorize plain loops; the results stay the same.
set(kernel_variants Sse2 Sse3 Ssse3 Sse41 Avx)
set(kernel_flags -msse2 -msse3 -mssse3 -msse4.1 -mavx)

function(add_kernels library)
    foreach(variant flag IN ZIP_LISTS kernel_variants kernel_flags)
        set(objects ${library}_${variant})
        add_library(${objects} OBJECT ${ARGN})
        target_link_libraries(${objects} PRIVATE varnelle_options)
        target_compile_definitions(${objects} PRIVATE
            RVEC_VARIANT=${variant} RVEC_CPU_VARIANT=RVecVariant${variant})
        target_compile_options(${objects} PRIVATE
            ${flag} -O3 -funroll-loops -fno-math-errno -fno-trapping-math $<TARGET_PROPERTY:${library},COMPILE_OPTIONS>)
        target_sources(${library} PRIVATE $<TARGET_OBJECTS:${objects}>)
    endforeach()
endfunction()

# Adds tests that the copies for different processors share no code.
function(check_kernels library)
    foreach(variant ${kernel_variants})
        add_test(NAME ${library}/symbols/${variant} COMMAND_EXPAND_LISTS COMMAND
            ${CMAKE_SOURCE_DIR}/tests/vector/check-symbols ${CMAKE_NM} ${variant} $<TARGET_OBJECTS:${library}_${variant}>)
    endforeach()
endfunction()
