# A room is a folder of src/: one static library of every source below it. It includes from the rooms that were
# added before it, never from those that come after.

set_property(GLOBAL PROPERTY ROOMS "")

function(add_room name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${name}/*.cpp)
  string(REPLACE "/" "_" target ${name})
  get_property(rooms GLOBAL PROPERTY ROOMS)
  if(sources)
    add_library(${target} STATIC ${sources})
    target_include_directories(${target} PUBLIC ${CMAKE_CURRENT_SOURCE_DIR})
    target_link_libraries(${target} PUBLIC ${rooms})
  else()
    add_library(${target} INTERFACE)
    target_include_directories(${target} INTERFACE ${CMAKE_CURRENT_SOURCE_DIR})
    target_link_libraries(${target} INTERFACE ${rooms})
  endif()
  # The nearest room first, so that the linker meets a symbol's user before its owner.
  set_property(GLOBAL PROPERTY ROOMS ${target} ${rooms})
endfunction()

# What a room needs from outside; harmless while the room is still empty.
function(room_links name)
  get_target_property(type ${name} TYPE)
  if(type STREQUAL INTERFACE_LIBRARY)
    target_link_libraries(${name} INTERFACE ${ARGN})
  else()
    target_link_libraries(${name} PUBLIC ${ARGN})
  endif()
endfunction()
