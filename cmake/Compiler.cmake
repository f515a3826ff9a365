# How every file is compiled: flags and the compiler cache.

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang" OR CMAKE_CXX_COMPILER_VERSION VERSION_LESS 19)
  # g++ 12 frees the aggregate temporaries of `co_await f({.name = "x"})` twice.
  message(FATAL_ERROR "J.Y.R.N needs clang 19 or later: configure with `cmake --preset play` or `test`")
endif()

set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/lib)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)  # a changed .cpp relinks its own library and nothing else
set(CMAKE_OPTIMIZE_DEPENDENCIES ON)

# Never -ffast-math, and no fused multiply-add: NaN and subnormals carry meaning, and peers must compute alike.
set(QEL_LANGUAGE_FLAGS -std=c++20 -fPIC -pthread -ffp-contract=off -fno-semantic-interposition
                       -ffile-compilation-dir=. -DGLM_FORCE_CTOR_INIT -DFMT_SHARED)
add_compile_options(${QEL_LANGUAGE_FLAGS} -Wall -Wextra -Werror -Wno-missing-field-initializers)
# Classes and frame passes register themselves, so a library counts even if nothing names a symbol of it.
add_link_options(-fuse-ld=lld -pthread LINKER:--no-as-needed)

# The flags of the three kinds of target: PLAIN builds fastest, OPTIMIZED is for code that computes a lot even in
# tests, FOREIGN is for generated code and other people's.
if(QEL_SANITIZE)
  set(sanitizers -fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(${sanitizers})
  set(QEL_FLAGS_PLAIN ${sanitizers} -gline-tables-only -O0)
  set(QEL_FLAGS_OPTIMIZED ${sanitizers} -gline-tables-only -O1)
  set(QEL_FLAGS_FOREIGN -O0 -w)
elseif(QEL_QUICK)
  # A program starts even if a library calls a function that is not written yet. It ends when the call is reached.
  add_link_options(LINKER:--allow-shlib-undefined LINKER:-z,lazy)
  set(QEL_FLAGS_PLAIN -D_GLIBCXX_ASSERTIONS -gline-tables-only -O0)
  set(QEL_FLAGS_OPTIMIZED -gline-tables-only -O1)
  set(QEL_FLAGS_FOREIGN -O0 -w)
else()
  set(QEL_FLAGS_PLAIN -O2 -DNDEBUG)
  set(QEL_FLAGS_OPTIMIZED ${QEL_FLAGS_PLAIN})
  set(QEL_FLAGS_FOREIGN -O2 -DNDEBUG -w)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # All clones share one cache, also when XDG_CACHE_HOME is redirected to try the game's first start.
  set(QEL_CCACHE_DIR "$ENV{HOME}/.cache/ccache" CACHE PATH "The folder of the compiler cache")
  # If ccache can't write there, every compile fails. In a container, for example, the user may have no home.
  set(tryToWrite [[mkdir -p "$1" && ! find "$1" -maxdepth 2 -type d ! -writable | grep -q .]])
  execute_process(COMMAND sh -c "${tryToWrite}" sh ${QEL_CCACHE_DIR} RESULT_VARIABLE cacheFailure ERROR_QUIET)
endif()
if(CCACHE AND cacheFailure EQUAL 0)
  # Without these settings the cache finds nothing in a tree with a precompiled header, nor in a second clone. Don't add
  # include_file_mtime: if a header is edited while its user compiles, the cache would keep the old object for the new text.
  set(CMAKE_CXX_COMPILER_LAUNCHER
      env CCACHE_DIR=${QEL_CCACHE_DIR} CCACHE_BASEDIR=${PROJECT_SOURCE_DIR}
      CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1 CCACHE_DEPEND=1
      CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()
