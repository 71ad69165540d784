# Builds a library and a test program for each folder of the tree.
#
#   module(platform/world USES platform/core LIBS ...)   the sources of a folder, and tests/platform/world/*.cpp
#          TESTS_USE lobby_world ...                     libraries for its tests only; may be defined later
#   program(builder tools/builder/main.cpp USES ...)     main.cpp is never part of a library; LEAN: loads no templates
#
# Source files are found automatically, also in new subfolders.

find_package(Threads REQUIRED)
find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(ZLIB REQUIRED)
find_package(SQLite3 REQUIRED)

find_package(pugixml REQUIRED)
find_package(GTest REQUIRED)
target_include_directories(GTest::gtest BEFORE INTERFACE ${CMAKE_SOURCE_DIR}/tests/printing)  # prints failed values
find_package(Freetype REQUIRED)
find_package(Bullet REQUIRED)
add_library(Bullet INTERFACE)
target_include_directories(Bullet SYSTEM INTERFACE ${BULLET_INCLUDE_DIRS})
target_link_libraries(Bullet INTERFACE ${BULLET_LIBRARIES})

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/tools/setup/compile)
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
  set(STRICT -Wno-unknown-warning-option)  # the options below are GCC's
elseif(CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
  set(STRICT -Werror)  # newer compilers warn of more, which must not stop anybody
endif()
add_compile_options(-Wall -Wextra -Wshadow ${STRICT} -Wno-maybe-uninitialized -Wno-missing-field-initializers -fno-omit-frame-pointer -fpch-preprocess)
option(UNITE "Compile up to 12 sources at once, except those that have changed since the first build" OFF)
if(SANITIZE STREQUAL "thread")
  add_compile_options(-O1 -fsanitize=thread -w)  # -w: GCC gives false warnings for instrumented code
  add_link_options(-fsanitize=thread)
elseif(SANITIZE)
  add_compile_options(-O1 -fsanitize=address,undefined -fno-sanitize-recover=undefined -w)
  add_link_options(-fsanitize=address,undefined)
endif()
set(LIMIT 1800)  # seconds; on a busy machine, some programs need ten times as long as alone
if(SANITIZE)
  set(LIMIT 3600)  # calculations take ten to twenty times as long
endif()

file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/empty.cpp CONTENT "")  # only written if it is missing
add_library(headers STATIC ${CMAKE_BINARY_DIR}/empty.cpp)
target_include_directories(headers PUBLIC ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/platform)
target_precompile_headers(headers PRIVATE ${CMAKE_SOURCE_DIR}/cmake/precompiled.h)

set_property(GLOBAL PROPERTY COMPONENT_LIBRARIES "")
set_property(GLOBAL PROPERTY USED "")  # sources that are already part of a library

# Puts a target's sources into groups that are compiled together. Sources that declare the same file-local name go into
# different groups.
function(divide_into_groups out name)
  get_target_property(sources ${name} SOURCES)
  set(lines "")
  foreach(source ${sources})
    get_filename_component(source ${source} ABSOLUTE BASE_DIR ${CMAKE_SOURCE_DIR})
    file(READ ${source} text)
    string(REPLACE ";" "=" text "${text}")  # CMake splits text at semicolons, but not within brackets
    string(REGEX REPLACE "[][]" "_" text "${text}")
    string(REGEX REPLACE " : [^\n{]*{" " {" text "${text}")  # base classes
    string(REGEX REPLACE ", ([A-Z_0-9]+ =)" "\nint \\1" text "${text}")  # further constants of a line
    string(REGEX MATCHALL "\n[A-Za-z_][^\n=({]*[ &*>][A-Za-z_0-9]+ ?[=({]" names "${text}")
    list(FILTER names EXCLUDE REGEX "^.(using|namespace|class [A-Za-z_0-9]+=|struct [A-Za-z_0-9]+=)")
    list(TRANSFORM names REPLACE "^.*[ &*>]([A-Za-z_0-9]+) ?[=({]$" "\\1")
    set(group 0)
    set(isTaken TRUE)
    while(isTaken)
      math(EXPR group "${group} + 1")
      if(NOT DEFINED count_${group})
        set(count_${group} 0)
      endif()
      if(count_${group} LESS 12)
        set(isTaken FALSE)
        foreach(each ${names})
          if(each IN_LIST names_${group})
            set(isTaken TRUE)
          endif()
        endforeach()
      endif()
    endwhile()
    math(EXPR count_${group} "${count_${group}} + 1")
    list(APPEND names_${group} ${names})
    string(APPEND lines "${group} ${source}\n")
  endforeach()
  set(${out} "${lines}" PARENT_SCOPE)
endfunction()

# The first build stores the groups. A source that changes later is compiled alone, so that further changes take little
# time, and with all warnings.
function(unite name)
  if(NOT UNITE)
    return()
  endif()
  set(list ${CMAKE_BINARY_DIR}/united/${name})
  if(NOT EXISTS ${list})
    divide_into_groups(lines ${name})
    file(WRITE ${list} "${lines}")
  endif()
  file(STRINGS ${list} lines)
  foreach(line ${lines})
    string(REGEX MATCH "^([0-9]+) (.*)$" line "${line}")
    set(group ${CMAKE_MATCH_1})
    set(source ${CMAKE_MATCH_2})
    if(NOT ${source} IS_NEWER_THAN ${list})
      set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group})
      set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${source})
      # GCC gives false warnings for united sources.
      set_source_files_properties(${CMAKE_BINARY_DIR}/CMakeFiles/${name}.dir/Unity/unity_${group}_cxx.cxx
                                  PROPERTIES COMPILE_OPTIONS -w)
    endif()
  endforeach()
  set_target_properties(${name} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
endfunction()

function(target_of out folder)
  string(REPLACE "/" "_" name ${folder})
  set(${out} ${name} PARENT_SCOPE)
endfunction()

function(sources_of out folder)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
  list(FILTER found EXCLUDE REGEX "/main\\.cpp$")
  get_property(used GLOBAL PROPERTY USED)
  list(REMOVE_ITEM found ${used})
  set_property(GLOBAL APPEND PROPERTY USED ${found})
  set(${out} ${found} PARENT_SCOPE)
endfunction()

function(library_of name)
  cmake_parse_arguments(A "" "" "SOURCES;USES;LIBS;TESTS_USE" ${ARGN})
  add_library(${name} STATIC ${A_SOURCES})
  unite(${name})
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

# Links all object files of the component libraries. Otherwise the linker would drop classes that only templates use.
function(link_whole name)
  get_property(all GLOBAL PROPERTY COMPONENT_LIBRARIES)
  list(JOIN all "," all)
  set_property(TARGET ${name} PROPERTY LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,${all}")
endfunction()

function(tests_of folder library)
  file(GLOB found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
  get_property(used GLOBAL PROPERTY USED)
  list(REMOVE_ITEM found ${used} "")
  if(found)
    target_of(name ${folder})
    add_executable(test_${name} ${found} ${CMAKE_SOURCE_DIR}/tests/beginning.cpp)
    unite(test_${name})
    target_precompile_headers(test_${name} REUSE_FROM headers)
    target_link_libraries(test_${name} PRIVATE ${library} GTest::gtest GTest::gtest_main ${ARGN})
    link_whole(test_${name})
    add_test(NAME ${folder} COMMAND test_${name} --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    # Tests without a data folder of their own must not use the player's files.
    set_tests_properties(${folder} PROPERTIES TIMEOUT ${LIMIT} ENVIRONMENT XDG_DATA_HOME=${CMAKE_BINARY_DIR}/data/${name})
  endif()
endfunction()

# Test programs for a folder and its subfolders, except those that an earlier module has already defined.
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

# Builds some sources as a separate library, for targets that name it. Must precede the module of their folder.
function(apart name sources)
  add_library(${name} STATIC ${sources})
  unite(${name})
  target_precompile_headers(${name} REUSE_FROM headers)
  target_link_libraries(${name} PUBLIC ${ARGN})
  list(TRANSFORM sources PREPEND ${CMAKE_SOURCE_DIR}/)
  set_property(GLOBAL APPEND PROPERTY USED ${sources})
endfunction()

# A fixture that several test programs share.
function(test_world name sources)
  apart(${name} "${sources}" ${ARGN} GTest::gtest)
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
