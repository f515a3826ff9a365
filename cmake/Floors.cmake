# The floors of src/, from the bottom up. A folder may include its own floor and those below. The compiler is given no
# path to the others, so an upward include is a "file not found".
set(QEL_FLOORS
    "engine"
    "core proto"
    "assets"
    "shell"
    "online"
    "audio render character"
    "ui"
    "tutorial"
    "battle actor"
    "home minigame"
    "app devtools")

# For each folder F this sets QEL_FLOOR_OF_F, the target that links every library of its floor and below, and
# QEL_VISIBLE_FROM_F, the folders that it may include. `game` links all floors.
block(SCOPE_FOR VARIABLES)
  foreach(floor IN LISTS QEL_FLOORS)
    separate_arguments(folders UNIX_COMMAND ${floor})
    list(GET folders 0 first)
    add_library(floor_${first} INTERFACE)
    target_link_libraries(floor_${first} INTERFACE ${below})
    set(below floor_${first})
    list(PREPEND visible ${folders})
    foreach(folder IN LISTS folders)
      set(QEL_FLOOR_OF_${folder} floor_${first} PARENT_SCOPE)
      set(QEL_VISIBLE_FROM_${folder} ${visible} PARENT_SCOPE)
    endforeach()
  endforeach()
  add_library(game ALIAS ${below})

  file(GLOB present CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR}/src/*)
  foreach(folder IN LISTS present)
    if(IS_DIRECTORY ${PROJECT_SOURCE_DIR}/src/${folder} AND NOT folder IN_LIST visible)
      message(FATAL_ERROR "src/${folder} is on no floor: add it to the list in cmake/Floors.cmake")
    endif()
  endforeach()
endblock()

# Puts the library `target` on the floor of `folder`, a path below src/.
function(qel_join_floor target folder)
  string(REGEX MATCH "^[^/]+" top ${folder})
  target_link_libraries(${QEL_FLOOR_OF_${top}} INTERFACE ${target})
endfunction()

# Lets `target` include the named folders of src/ and no others, through the folder of links sees/<name>.
function(qel_sees target name)
  set(root ${PROJECT_BINARY_DIR}/sees/${name})
  get_property(isMade GLOBAL PROPERTY QEL_SEES_${name})
  if(NOT isMade)
    set_property(GLOBAL PROPERTY QEL_SEES_${name} ON)
    file(REMOVE_RECURSE ${root})  # only the links: the list may have become shorter
    foreach(folder IN LISTS ARGN)
      cmake_path(GET folder PARENT_PATH parent)
      file(MAKE_DIRECTORY ${root}/${parent})
      file(CREATE_LINK ${PROJECT_SOURCE_DIR}/src/${folder} ${root}/${folder} SYMBOLIC)
    endforeach()
  endif()
  target_include_directories(${target} PRIVATE ${root})
endfunction()
