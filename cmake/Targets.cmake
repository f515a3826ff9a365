# The few functions that a folder's CMakeLists.txt calls. Targets are named after their folder:
# src/engine/scene is `engine_scene`, src/online/net is `online_net`, tools/pack is `tools_pack`.

find_package(PkgConfig REQUIRED)

add_custom_target(tests)
add_custom_target(benchmarks)

# Links Debian's libraries by their pkg-config names.
function(_qel_packages target)
  foreach(package IN LISTS ARGN)
    string(MAKE_C_IDENTIFIER "package_${package}" name)
    pkg_check_modules(${name} REQUIRED QUIET IMPORTED_TARGET ${package})
    target_link_libraries(${target} PRIVATE PkgConfig::${name})
  endforeach()
endfunction()

# The .cpp files below `folder` that belong to no folder with a CMakeLists.txt of its own. `sourceFolder` is where
# those are looked for: tests and benchmarks mirror the folders of the code.
function(_qel_sources out folder sourceFolder)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${folder}/*.cpp)
  file(GLOB_RECURSE inner RELATIVE ${sourceFolder} ${sourceFolder}/*/CMakeLists.txt)
  foreach(file IN LISTS inner)
    cmake_path(GET file PARENT_PATH below)
    if(below)
      list(FILTER files EXCLUDE REGEX "^${folder}/${below}/")
    endif()
  endforeach()
  set(${out} ${files} PARENT_SCOPE)
endfunction()

function(_qel_companion target header)
  qel_compile_as(${target} PLAIN ${header})
  target_include_directories(${target} PRIVATE ${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR})
  target_link_libraries(${target} PRIVATE ${ARGN})
endfunction()

# What stands in tests/<folder> and benchmarks/<folder>:
#   *Fuzz.cpp     a fuzzer each, `<name>_<File>`; the tests run it for some seconds, from the inputs in <File>.seeds/
#   other .cpp    one test program `<name>_test`, and one benchmark program `<name>_bench`
function(_qel_tests_and_benchmarks name folder)
  _qel_sources(tests ${PROJECT_SOURCE_DIR}/tests/${folder} ${CMAKE_CURRENT_SOURCE_DIR})
  set(fuzzers ${tests})
  list(FILTER tests EXCLUDE REGEX "Fuzz\\.cpp$")
  list(FILTER fuzzers INCLUDE REGEX "Fuzz\\.cpp$")
  if(tests)
    qel_group_sources(tests ${tests})
    add_executable(${name}_test EXCLUDE_FROM_ALL ${tests})
    _qel_companion(${name}_test Test test_support ${ARGN})
    add_dependencies(tests ${name}_test)
    if(arg_TEST_SHARDS)  # of the qel_library that calls
      set(others)
      if(arg_TEST_ALONE)
        set(others --gtest_filter=-${arg_TEST_ALONE}.*)
        add_test(NAME ${name}.${arg_TEST_SHARDS} COMMAND ${name}_test --gtest_brief=1 --gtest_filter=${arg_TEST_ALONE}.*)
        set_tests_properties(${name}.${arg_TEST_SHARDS} PROPERTIES RUN_SERIAL ON)
      endif()
      math(EXPR last "${arg_TEST_SHARDS} - 1")
      foreach(shard RANGE ${last})
        add_test(NAME ${name}.${shard} COMMAND ${name}_test --gtest_brief=1 ${others})
        set_tests_properties(${name}.${shard} PROPERTIES COST 100
                             ENVIRONMENT "GTEST_TOTAL_SHARDS=${arg_TEST_SHARDS};GTEST_SHARD_INDEX=${shard}")
      endforeach()
    else()
      add_test(NAME ${name} COMMAND ${name}_test --gtest_brief=1)
    endif()
  endif()
  if(QEL_SANITIZE)
    foreach(file IN LISTS fuzzers)
      cmake_path(GET file STEM stem)
      add_executable(${name}_${stem} EXCLUDE_FROM_ALL ${file})
      _qel_companion(${name}_${stem} Standard ${ARGN})
      target_compile_options(${name}_${stem} PRIVATE ${QEL_COVERAGE})
      target_link_options(${name}_${stem} PRIVATE -fsanitize=fuzzer)
      add_dependencies(tests ${name}_${stem})
      # What it finds goes into the first folder, so each run goes on where the last one ended.
      set(corpus ${CMAKE_CURRENT_BINARY_DIR}/corpus/${stem})
      file(MAKE_DIRECTORY ${corpus})
      string(REGEX REPLACE "cpp$" "seeds" seeds ${file})
      if(IS_DIRECTORY ${seeds})
        list(APPEND corpus ${seeds})
      endif()
      add_test(NAME ${name}_${stem} COMMAND ${name}_${stem} -max_total_time=4 -verbosity=0 ${corpus})
    endforeach()
  endif()

  _qel_sources(benchmarks ${PROJECT_SOURCE_DIR}/benchmarks/${folder} ${CMAKE_CURRENT_SOURCE_DIR})
  if(benchmarks)
    add_executable(${name}_bench EXCLUDE_FROM_ALL ${benchmarks})
    _qel_companion(${name}_bench Standard benchmark_support ${ARGN})
    add_dependencies(benchmarks ${name}_bench)
  endif()
endfunction()

if(QEL_SANITIZE)
  set(QEL_COVERAGE -fsanitize-coverage=inline-8bit-counters,pc-table,trace-cmp)
endif()

# Makes the current folder a shared library, with its tests and benchmarks. Main.cpp is left for qel_program.
#   USES <targets>       our own libraries that it calls. A folder of the game need not name the game's, except `proto*`
#   PACKAGES <names>     pkg-config packages, which stay behind this folder
#   LINKS <libraries>    the same for libraries that have no pkg-config file
#   SEES <folders>       the only folders of src/ that it may include, if it needs less than its floor
#   ALONE <files>        .cpp files that are compiled in no group: they have flags or macros of their own
#   TEST_USES <targets>  what its tests and benchmarks need besides its floor and those below; `game` is all floors
#   TEST_SHARDS <n>      its tests take long, and run in so many processes side by side
#   TEST_ALONE <suite>   of those, the tests that need the whole machine: they run while no other test does
#   OPTIMIZED            computes too much to run unoptimised in tests
#   FUZZED               decodes outside bytes: fuzzers are guided by its branches
function(qel_library)
  cmake_parse_arguments(PARSE_ARGV 0 arg "OPTIMIZED;FUZZED" "TEST_SHARDS;TEST_ALONE" "USES;PACKAGES;LINKS;SEES;ALONE;TEST_USES")
  cmake_path(RELATIVE_PATH CMAKE_CURRENT_SOURCE_DIR BASE_DIRECTORY ${PROJECT_SOURCE_DIR} OUTPUT_VARIABLE path)
  string(REGEX REPLACE "^src/" "" folder ${path})
  string(REPLACE / _ name ${folder})

  _qel_sources(sources ${CMAKE_CURRENT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  list(FILTER sources EXCLUDE REGEX "/Main\\.cpp$")
  list(TRANSFORM arg_ALONE PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/)
  list(REMOVE_ITEM sources ${arg_ALONE})
  qel_group_sources(sources ${sources})
  add_library(${name} SHARED ${sources} ${arg_ALONE})

  set(isGame OFF)
  set(header Standard)
  if(path MATCHES "^src/" AND NOT path MATCHES "^src/engine/")
    set(isGame ON)
    set(header Kernel)
  endif()
  if(arg_OPTIMIZED)
    qel_compile_as(${name} OPTIMIZED ${header})
  else()
    qel_compile_as(${name} PLAIN ${header})
  endif()
  if(arg_FUZZED)
    target_compile_options(${name} PRIVATE ${QEL_COVERAGE})
  endif()
  target_link_libraries(${name} PUBLIC ${arg_USES} PRIVATE ${arg_LINKS})
  _qel_packages(${name} ${arg_PACKAGES})

  set(whole ${name})
  string(REGEX MATCH "^[^/]+" top ${folder})
  if(NOT path MATCHES "^src/")
    target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR})
  elseif(arg_SEES)
    foreach(seen IN LISTS arg_SEES)
      string(REGEX MATCH "^[^/]+" seenTop ${seen})
      if(NOT seenTop IN_LIST QEL_VISIBLE_FROM_${top})
        message(FATAL_ERROR "${path} can't see src/${seen}, which is on a higher floor")
      endif()
    endforeach()
    qel_sees(${name} only_${name} ${arg_SEES})
  else()
    qel_sees(${name} ${top} ${QEL_VISIBLE_FROM_${top}})
    if(isGame)
      set(whole ${QEL_FLOOR_OF_${top}})
    endif()
  endif()
  if(path MATCHES "^src/")
    qel_join_floor(${name} ${folder})
  endif()
  _qel_tests_and_benchmarks(${name} ${folder} ${whole} ${arg_TEST_USES})
endfunction()

# Makes the program bin/<name> from the current folder: from Main.cpp alone where the folder is a library as well.
function(qel_program name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "USES;PACKAGES")
  get_directory_property(libraries BUILDSYSTEM_TARGETS)
  if(libraries)
    set(sources ${CMAKE_CURRENT_SOURCE_DIR}/Main.cpp)
  else()
    _qel_sources(sources ${CMAKE_CURRENT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  endif()
  add_executable(${name} ${sources})
  _qel_companion(${name} Standard ${arg_USES})
  _qel_packages(${name} ${arg_PACKAGES})
endfunction()

file(MAKE_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY})
