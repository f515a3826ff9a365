# Records that protoc generates from .proto files.

find_program(PROTOC protoc REQUIRED)
pkg_check_modules(protobuf REQUIRED QUIET IMPORTED_TARGET GLOBAL protobuf)

# Makes the .proto files of the current folder the shared library `name`. Whoever USES it waits for the
# generated headers and includes them by the folder of their source: src/proto/home.proto is "proto/home.pb.h".
# A file may import those of its own library, by their path from the current folder.
function(qel_records name)
  cmake_path(RELATIVE_PATH CMAKE_CURRENT_SOURCE_DIR BASE_DIRECTORY ${PROJECT_SOURCE_DIR} OUTPUT_VARIABLE path)
  string(REGEX REPLACE "^src/" "" folder ${path})
  # A root for each library: a forgotten USES is then a missing header, not a race with protoc.
  set(root ${CMAKE_CURRENT_BINARY_DIR}/generated)
  file(MAKE_DIRECTORY ${root}/${folder})

  file(GLOB schemas CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.proto)
  list(TRANSFORM schemas REPLACE "(.+)\\.proto$" "${root}/${folder}/\\1.pb.cc" OUTPUT_VARIABLE sources)
  list(TRANSFORM sources REPLACE "\\.cc$" ".h" OUTPUT_VARIABLE headers)
  # The protocol has imports that nothing uses, and protoc can't be told so: it speaks only if it fails.
  add_custom_command(
    OUTPUT ${sources} ${headers}
    COMMAND sh -c [["$@" 2>/dev/null || "$@"]] sh ${PROTOC} --proto_path=. --cpp_out=${root}/${folder} ${schemas}
    DEPENDS ${schemas}
    WORKING_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}
    COMMENT "Generating the records of ${path}"
    VERBATIM)

  add_library(${name} SHARED ${sources})
  qel_compile_as(${name} FOREIGN)
  target_include_directories(${name} SYSTEM PUBLIC ${root} ${root}/${folder})
  target_link_libraries(${name} PUBLIC PkgConfig::protobuf)
  if(path MATCHES "^src/")
    qel_join_floor(${name} ${folder})
  endif()
endfunction()
