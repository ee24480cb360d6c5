# A room is a folder of src/base/, src/audio/ or src/ui/, or src/editor/: one static library of every source below it.
# It includes from the rooms that were added before it to the same list, never from those that come after
# (tests/house/ holds that).

# Adds the room in `folder` to the list of rooms in the variable `house`. Sources below EXCEPT are built elsewhere.
function(add_room house folder)
  get_filename_component(name ${folder} NAME)
  cmake_parse_arguments(PARSE_ARGV 2 room "" EXCEPT LINKS)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp)
  if(room_EXCEPT)
    list(FILTER sources EXCLUDE REGEX "/src/${room_EXCEPT}/")
  endif()
  if(sources)
    add_library(${name} STATIC ${sources})
    set(scope PUBLIC)
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name} ${scope} ${CMAKE_CURRENT_SOURCE_DIR})
  target_link_libraries(${name} ${scope} ${${house}} ${room_LINKS})
  # The nearest room first, so that the linker meets a symbol's user before its owner.
  set(${house} ${name} ${${house}} PARENT_SCOPE)
endfunction()
