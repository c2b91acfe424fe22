# Each source file of tests/support/ is a library of its own: the robot needs the whole client, and few tests need the
# robot. The arguments are options for the compiler.
function(add_test_support)
  file(GLOB_RECURSE helpers CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/tests
       ${PROJECT_SOURCE_DIR}/tests/support/*.cpp)
  foreach(helper ${helpers})
    string(MAKE_C_IDENTIFIER ${helper} library)
    add_library(${library} STATIC ${PROJECT_SOURCE_DIR}/tests/${helper})
    target_compile_options(${library} PRIVATE ${ARGN})
    target_link_libraries(${library} PUBLIC GTest::gtest platform)
  endforeach()
  foreach(helper ${helpers})
    string(MAKE_C_IDENTIFIER ${helper} library)
    link_what_it_includes(${library} ${PROJECT_SOURCE_DIR}/tests/${helper})
  endforeach()
endfunction()
