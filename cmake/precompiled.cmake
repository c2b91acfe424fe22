# The system's headers are precompiled, ours never. CMake's own precompiled header holds the path of its build folder,
# so that two worktrees would share nothing in the compiler's cache. Ours lie at one place outside all worktrees, named
# after what they were made of.

if(DEFINED ENV{XDG_CACHE_HOME})
  set(PRECOMPILED_FOLDER $ENV{XDG_CACHE_HOME}/client-build)
elseif(DEFINED ENV{HOME})
  set(PRECOMPILED_FOLDER $ENV{HOME}/.cache/client-build)
else()
  set(PRECOMPILED_FOLDER ${PROJECT_BINARY_DIR}/precompiled)
endif()

set(SYSTEM_HEADERS algorithm array bit charconv chrono cmath cstdint cstring deque filesystem functional limits map
    memory numbers numeric optional ranges set span stdexcept string string_view tuple unordered_map unordered_set
    utility variant vector fmt/format.h)

# Gives the options that compile at this level of optimisation with these headers, which are precompiled if need be.
function(precompiled options level)
  list(TRANSFORM ARGN REPLACE ".+" "#include <\\0>\n" OUTPUT_VARIABLE lines)
  string(JOIN "" text ${lines})
  set(flags -std=c++20 ${COMPILE_FLAGS} ${level})
  set(end gch)
  if(CLANG)
    list(APPEND flags -Xclang -fno-pch-timestamp -fpch-instantiate-templates)
    set(end pch)
  endif()
  # A package's update changes the dates of its folders.
  set(dates "")
  foreach(path ${CMAKE_CXX_COMPILER} ${CMAKE_CXX_IMPLICIT_INCLUDE_DIRECTORIES} /usr/include/fmt /usr/include/gtest)
    if(NOT path MATCHES "^/usr(/local)?/include(/x86_64-linux-gnu)?$")  # those change with every package
      file(TIMESTAMP ${path} date UTC)
      string(APPEND dates ${date})
    endif()
  endforeach()
  file(TIMESTAMP /usr/include/stdlib.h date UTC)
  string(MD5 name "${CMAKE_CXX_COMPILER} ${flags} ${text} ${dates} ${date}")
  set(header ${PRECOMPILED_FOLDER}/${name}.h)

  file(LOCK ${header}.lock GUARD FUNCTION)  # several builds start at once
  if(NOT EXISTS ${header}.${end})
    file(WRITE ${header} "${text}")
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} -x c++-header ${header} -o ${header}.new
                    WORKING_DIRECTORY ${PRECOMPILED_FOLDER} COMMAND_ERROR_IS_FATAL ANY)
    file(RENAME ${header}.new ${header}.${end})
  endif()
  if(CLANG)
    set(${options} ${level} "SHELL:-include-pch ${header}.pch" PARENT_SCOPE)
  else()
    set(${options} ${level} -Winvalid-pch -fpch-preprocess "SHELL:-include ${header}" PARENT_SCOPE)
  endif()
endfunction()
