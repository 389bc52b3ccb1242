# What every target of ours is compiled with. Signed overflow wraps, because the battle's rules rely on it. Records are made
# by naming the fields that matter; the others keep their defaults.
add_library(house_rules INTERFACE)
target_include_directories(house_rules INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_options(house_rules INTERFACE -Wall -Wextra -Werror -Wno-missing-field-initializers -fwrapv -fno-strict-aliasing)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  target_compile_options(house_rules INTERFACE -fpch-preprocess)
endif()

# One static library for a top folder: every source below it, and the libraries that it may use.
function(folder_library name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  if(sources)
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PUBLIC house_rules ${ARGN})
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/Precompiled.h)
  else()
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE house_rules ${ARGN})
  endif()
endfunction()

# One program from the sources below a folder. Does nothing while the folder has none.
function(folder_program name folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp)
  if(sources)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${ARGN})
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/Precompiled.h)
  endif()
endfunction()
