# The precompiled headers of cmake/precompiled/. CMake's own are named by an absolute path, which defeats the compiler
# cache. For ours, the cache reads the .sum file in place of the content.

set(QEL_GOOGLETEST /usr/src/googletest)
file(MAKE_DIRECTORY ${PROJECT_BINARY_DIR}/pch)
# An upgraded package's headers keep the date when it was made, which is often older than this build. So Ninja looks at
# dpkg's lists of the packages' files instead, which each upgrade writes anew.
file(GLOB QEL_PACKAGE_LISTS CONFIGURE_DEPENDS
     /var/lib/dpkg/info/*-dev.list /var/lib/dpkg/info/*-dev:*.list /var/lib/dpkg/info/googletest.list)

# Precompiles `header`.h with the flags of `kind`. With CODE_USES, an unoptimised build also compiles the header's
# inline functions once, into the library pch_<header>_<kind>_code, and not again in every file that calls them.
function(_qel_precompile header kind)
  cmake_parse_arguments(PARSE_ARGV 2 arg "" "" "CODE_USES;FLAGS")
  set(name ${header}_${kind})
  file(RELATIVE_PATH root ${PROJECT_BINARY_DIR} ${PROJECT_SOURCE_DIR})
  set(compiler ${CMAKE_CXX_COMPILER} ${QEL_LANGUAGE_FLAGS} ${QEL_FLAGS_${kind}})
  set(source -I${root}/src ${arg_FLAGS} -x c++-header ${root}/cmake/precompiled/${header}.h)
  if(arg_CODE_USES AND "-O0" IN_LIST QEL_FLAGS_${kind})
    set(codegen -fpch-codegen)
    add_custom_command(
      OUTPUT ${PROJECT_BINARY_DIR}/pch/${name}.o
      COMMAND ${compiler} -O1 -w -c pch/${name}.pch -o pch/${name}.o
      # A private constructor of std::filesystem::path, which nobody calls, names a function that libstdc++ hides.
      COMMAND ${CMAKE_OBJCOPY} --weaken-symbol=_ZNSt10filesystem7__cxx114path5_List4typeENS1_5_TypeE pch/${name}.o
      DEPENDS ${PROJECT_BINARY_DIR}/pch/${name}.pch
      COMMENT "Compiling the inline functions of ${header}.h")
    add_library(pch_${name}_code SHARED EXCLUDE_FROM_ALL ${PROJECT_BINARY_DIR}/pch/${name}.o)
    set_target_properties(pch_${name}_code PROPERTIES LINKER_LANGUAGE CXX)
    target_link_libraries(pch_${name}_code PUBLIC ${arg_CODE_USES})
    add_dependencies(pch_${name}_code pch_${name})
  endif()
  add_custom_command(
    OUTPUT ${PROJECT_BINARY_DIR}/pch/${name}.pch
    COMMAND ${compiler} ${source} ${codegen} -Xclang -fno-pch-timestamp -fpch-instantiate-templates
            -MD -MF pch/${name}.d -o pch/${name}.pch
    COMMAND ${compiler} ${source} -E -dD | sha256sum > pch/${name}.pch.sum
    DEPENDS ${QEL_PACKAGE_LISTS}
    DEPFILE ${PROJECT_BINARY_DIR}/pch/${name}.d
    COMMENT "Precompiling ${header}.h (${kind})")
  add_custom_target(pch_${name} DEPENDS ${PROJECT_BINARY_DIR}/pch/${name}.pch)
endfunction()

_qel_precompile(Standard PLAIN)
_qel_precompile(Standard OPTIMIZED)
_qel_precompile(Kernel PLAIN CODE_USES engine_scene engine_task)
_qel_precompile(Kernel OPTIMIZED)
_qel_precompile(Test PLAIN CODE_USES engine_scene engine_task googletest
                FLAGS -isystem ${QEL_GOOGLETEST}/googletest/include -isystem ${QEL_GOOGLETEST}/googlemock/include)

# Gives `target` its flags. `kind` is PLAIN, OPTIMIZED or FOREIGN (see Compiler.cmake). The first two are followed by
# the name of the precompiled header.
function(qel_compile_as target kind)
  target_compile_options(${target} PRIVATE ${QEL_FLAGS_${kind}})
  if(kind STREQUAL FOREIGN)
    return()
  endif()
  set(name ${ARGV2}_${kind})
  target_compile_options(${target} PRIVATE "SHELL:-Xclang -include-pch -Xclang pch/${name}.pch")
  add_dependencies(${target} pch_${name})
  get_target_property(sources ${target} SOURCES)
  set_property(SOURCE ${sources} APPEND PROPERTY OBJECT_DEPENDS ${PROJECT_BINARY_DIR}/pch/${name}.pch)
  if(TARGET pch_${name}_code)
    target_link_libraries(${target} PRIVATE pch_${name}_code)
  endif()
endfunction()
