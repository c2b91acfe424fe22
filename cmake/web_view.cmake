# What the platform's web view and secrets stand on. No program loads a library more at its start for them: litehtml,
# its parser and Duktape are linked in, and libsecret is opened when it is first needed.

find_library(LITEHTML liblitehtml.a REQUIRED)
find_library(GUMBO libgumbo.a REQUIRED)
find_path(DUKTAPE_SOURCE duktape.c PATHS /usr/share/duktape REQUIRED)

# Our copies of both call src/platform/web/page_limits.cpp: the parser where an assertion fails, which a page can cause,
# and litehtml for what could take too much.
set(calls ${PROJECT_SOURCE_DIR}/src/platform/web/library_calls.txt)
add_custom_command(OUTPUT libgumbo.a DEPENDS ${GUMBO}
  COMMAND ${CMAKE_OBJCOPY} --redefine-sym __assert_fail=failHtmlAssertion ${GUMBO} libgumbo.a)
add_custom_command(OUTPUT liblitehtml.a DEPENDS ${LITEHTML} ${calls}
  COMMAND ${CMAKE_OBJCOPY} --redefine-syms ${calls} ${LITEHTML} liblitehtml.a)
add_custom_target(page_library DEPENDS libgumbo.a liblitehtml.a)
add_dependencies(platform page_library)

# The scripts are a few lines long, and not worth the optimiser's time.
add_library(script_engine STATIC src/platform/web/script_engine.c)
target_include_directories(script_engine PRIVATE ${DUKTAPE_SOURCE})
target_compile_options(script_engine PRIVATE -O0 -w -fno-sanitize=all)
set_target_properties(script_engine PROPERTIES C_COMPILER_LAUNCHER "${CMAKE_CXX_COMPILER_LAUNCHER}")

target_link_libraries(platform PRIVATE script_engine ${PROJECT_BINARY_DIR}/liblitehtml.a ${PROJECT_BINARY_DIR}/libgumbo.a)

pkg_check_modules(libsecret REQUIRED libsecret-1)
set_source_files_properties(src/platform/system/secrets.cpp PROPERTIES INCLUDE_DIRECTORIES "${libsecret_INCLUDE_DIRS}")
