# One set of flags for everything that ends in a plug-in.

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release)
endif()
set(CMAKE_CXX_FLAGS_RELEASE "-O2")

add_compile_options(
  -Wall -Wextra
  -ffp-contract=off            # the same sums on every processor
  -fvisibility=hidden          # two editions in one host share nothing
  -fvisibility-inlines-hidden)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  add_compile_options(-fno-gnu-unique)  # GNU-unique symbols are shared even between RTLD_LOCAL libraries
  if(CMAKE_CXX_COMPILER_VERSION VERSION_GREATER_EQUAL 13)
    add_compile_options(-Wno-dangling-reference)  # false alarms where a function takes a text and returns a reference
  endif()
endif()

set(VELTRIM_SANITIZE "" CACHE STRING "Sanitizers to build with, as -fsanitize takes them")
if(VELTRIM_SANITIZE)
  set(CMAKE_CXX_FLAGS_RELEASE "-O1")
  add_compile_options(-fsanitize=${VELTRIM_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer -g1
    # With these checks g++ 12 refuses constexpr arrays of texts. The address sanitizer sees null pointers, too.
    -fno-sanitize=null,nonnull-attribute,returns-nonnull-attribute)
  add_link_options(-fsanitize=${VELTRIM_SANITIZE})
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()
