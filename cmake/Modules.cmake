# How every folder of the tree becomes a library with a test program of its own.
#
#   module(platform/world USES platform/core LIBS ...)   a folder's sources, and tests/platform/world/*.cpp
#          TESTS_USE lobby_world ...                     what only its tests are linked with; may be made further down
#   program(builder tools/builder/main.cpp USES ...)     main.cpp never belongs to a library; LEAN: it loads no templates
#
# Sources are found by themselves: a new file needs no line here, nor does a new folder below one of these.

find_package(Threads REQUIRED)
find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(ZLIB REQUIRED)
find_package(SQLite3 REQUIRED)

find_package(pugixml REQUIRED)
find_package(GTest REQUIRED)
find_package(Freetype REQUIRED)
find_package(Bullet REQUIRED)
add_library(Bullet INTERFACE)
target_include_directories(Bullet SYSTEM INTERFACE ${BULLET_INCLUDE_DIRS})
target_link_libraries(Bullet INTERFACE ${BULLET_LIBRARIES})

find_program(CCACHE ccache)
if(CCACHE)
  # Worktrees side by side share one cache: paths are taken relative to the folder that holds them.
  get_filename_component(AROUND ${CMAKE_SOURCE_DIR} DIRECTORY)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${AROUND} CCACHE_NOHASHDIR=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime CCACHE_MAXSIZE=10G ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

add_compile_options(-Wall -Wextra -Wshadow -Werror -Wno-maybe-uninitialized -Wno-missing-field-initializers -fno-omit-frame-pointer -fpch-preprocess)
if(SANITIZE STREQUAL "thread")
  add_compile_options(-O1 -fsanitize=thread -w)  # GCC misreads what it has instrumented; the plain build warns
  add_link_options(-fsanitize=thread)
elseif(SANITIZE)
  add_compile_options(-O1 -fsanitize=address,undefined -fno-sanitize-recover=undefined -w)
  add_link_options(-fsanitize=address,undefined)
endif()
set(LIMIT 600)
if(SANITIZE)
  set(LIMIT 3600)  # what only reckons takes ten to twenty times as long
endif()

file(WRITE ${CMAKE_BINARY_DIR}/empty.cpp "")
add_library(headers STATIC ${CMAKE_BINARY_DIR}/empty.cpp)
target_include_directories(headers PUBLIC ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/platform)
target_precompile_headers(headers PRIVATE ${CMAKE_SOURCE_DIR}/cmake/precompiled.h)

set_property(GLOBAL PROPERTY COMPONENT_LIBRARIES "")
set_property(GLOBAL PROPERTY TAKEN "")  # sources that belong to a library already

function(target_of out folder)
  string(REPLACE "/" "_" name ${folder})
  set(${out} ${name} PARENT_SCOPE)
endfunction()

function(sources_of out folder)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
  list(FILTER found EXCLUDE REGEX "/main\\.cpp$")
  get_property(taken GLOBAL PROPERTY TAKEN)
  list(REMOVE_ITEM found ${taken})
  set_property(GLOBAL APPEND PROPERTY TAKEN ${found})
  set(${out} ${found} PARENT_SCOPE)
endfunction()

function(library_of name)
  cmake_parse_arguments(A "" "" "SOURCES;USES;LIBS;TESTS_USE" ${ARGN})
  add_library(${name} STATIC ${A_SOURCES})
  target_compile_options(${name} PRIVATE -Wconversion -Wsign-conversion)
  target_precompile_headers(${name} REUSE_FROM headers)
  target_link_libraries(${name} PUBLIC headers)
  foreach(folder ${A_USES})
    target_of(other ${folder})
    target_link_libraries(${name} PUBLIC ${other})
  endforeach()
  target_link_libraries(${name} PUBLIC ${A_LIBS})
  set_property(GLOBAL APPEND PROPERTY COMPONENT_LIBRARIES ${name})
endfunction()

# Classes that only templates mention would be dropped by the linker: every program takes its libraries whole.
function(link_whole name)
  get_property(all GLOBAL PROPERTY COMPONENT_LIBRARIES)
  list(JOIN all "," all)
  set_property(TARGET ${name} PROPERTY LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,${all}")
endfunction()

function(tests_of folder library)
  file(GLOB found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
  get_property(taken GLOBAL PROPERTY TAKEN)
  list(REMOVE_ITEM found ${taken} "")
  if(found)
    target_of(name ${folder})
    add_executable(test_${name} ${found} ${CMAKE_SOURCE_DIR}/tests/beginning.cpp)
    target_precompile_headers(test_${name} REUSE_FROM headers)
    target_link_libraries(test_${name} PRIVATE ${library} GTest::gtest GTest::gtest_main ${ARGN})
    link_whole(test_${name})
    add_test(NAME ${folder} COMMAND test_${name} --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    # A test that forgets to take a folder of its own must not find the player's records.
    set_tests_properties(${folder} PROPERTIES TIMEOUT ${LIMIT} ENVIRONMENT XDG_DATA_HOME=${CMAKE_BINARY_DIR}/data/${name})
  endif()
endfunction()

# Of a folder and of those below it, unless a library further up has made them already.
function(all_tests_of top library)
  file(GLOB_RECURSE folders CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/tests ${CMAKE_SOURCE_DIR}/tests/${top}/*.cpp)
  list(TRANSFORM folders REPLACE "/[^/]*$" "")
  list(REMOVE_DUPLICATES folders)
  foreach(folder ${folders})
    target_of(name ${folder})
    if(NOT TARGET test_${name})
      tests_of(${folder} ${library} ${ARGN})
    endif()
  endforeach()
endfunction()

# Sources that are no part of their folder's library: only targets that name this one have them. Must come before the
# folder's own line.
function(apart name sources)
  add_library(${name} STATIC ${sources})
  target_precompile_headers(${name} REUSE_FROM headers)
  target_link_libraries(${name} PUBLIC ${ARGN})
  list(TRANSFORM sources PREPEND ${CMAKE_SOURCE_DIR}/)
  set_property(GLOBAL APPEND PROPERTY TAKEN ${sources})
endfunction()

# A world that several test programs share.
function(test_world name source)
  apart(${name} ${source} ${ARGN} GTest::gtest)
endfunction()

function(module folder)
  target_of(name ${folder})
  sources_of(sources ${folder})
  library_of(${name} SOURCES ${sources} ${ARGN})
  cmake_parse_arguments(A "" "" "USES;LIBS;TESTS_USE" ${ARGN})
  all_tests_of(${folder} ${name} ${A_TESTS_USE})
endfunction()

function(program name main)
  cmake_parse_arguments(A "LEAN" "" "USES" ${ARGN})
  add_executable(${name} ${main})
  target_precompile_headers(${name} REUSE_FROM headers)
  foreach(folder ${A_USES})
    target_of(other ${folder})
    target_link_libraries(${name} PRIVATE ${other})
  endforeach()
  if(NOT A_LEAN)
    link_whole(${name})
  endif()
endfunction()
