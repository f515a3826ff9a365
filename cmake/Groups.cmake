# The .cpp files of a folder are compiled in groups, so that their headers are parsed once for several files.
# cmake/write-group writes the file that includes a group's members.

set(QEL_LARGEST_GROUP 8)

# Appends the group of `files` to `out`. Too many files are split in two by a digit of their names' hashes. A new file
# therefore changes one group, and the compiler cache still knows all the others.
function(_qel_add_groups out stem depth files)
  list(LENGTH files count)
  if(count GREATER QEL_LARGEST_GROUP)
    set(half0 "")
    set(half1 "")
    foreach(file IN LISTS files)
      cmake_path(GET file FILENAME name)
      string(MD5 hash ${name})
      string(SUBSTRING ${hash} ${depth} 1 digit)
      math(EXPR half "0x${digit} % 2")
      list(APPEND half${half} ${file})
    endforeach()
    math(EXPR depth "${depth} + 1")
    _qel_add_groups(${out} ${stem}0 ${depth} "${half0}")
    _qel_add_groups(${out} ${stem}1 ${depth} "${half1}")
  elseif(count GREATER 1)
    add_custom_command(
      OUTPUT ${stem}.cpp
      COMMAND ${PROJECT_SOURCE_DIR}/cmake/write-group ${stem}.cpp ${files}
      DEPENDS ${PROJECT_SOURCE_DIR}/cmake/write-group ${files}
      COMMENT "Grouping sources")
    list(APPEND ${out} ${stem}.cpp)
  else()
    list(APPEND ${out} ${files})
  endif()
  set(${out} ${${out}} PARENT_SCOPE)
endfunction()

# Sets `out` to what is compiled in place of the given .cpp files.
function(qel_group_sources out)
  set(folders "")
  foreach(file IN LISTS ARGN)
    cmake_path(GET file PARENT_PATH folder)
    cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
    list(APPEND folders ${folder})
    list(APPEND files_${folder} ${file})
  endforeach()
  list(REMOVE_DUPLICATES folders)
  set(groups "")
  foreach(folder IN LISTS folders)
    string(REPLACE / _ stem ${folder})
    _qel_add_groups(groups ${CMAKE_CURRENT_BINARY_DIR}/${stem}_group 0 "${files_${folder}}")
  endforeach()
  set(${out} ${groups} PARENT_SCOPE)
endfunction()
