# What the platform's web view and secrets stand on. No program loads a library more at its start for them: litehtml,
# its parser and Duktape are linked in, and libsecret is opened when it is first needed.

find_library(LITEHTML liblitehtml.a REQUIRED)
find_library(GUMBO libgumbo.a REQUIRED)
find_path(DUKTAPE_SOURCE duktape.c PATHS /usr/share/duktape REQUIRED)

# A page can make the parser's assertions fail. Our copy of it then calls src/platform/web/html_check.cpp.
add_custom_command(OUTPUT libgumbo.a DEPENDS ${GUMBO}
  COMMAND ${CMAKE_OBJCOPY} --redefine-sym __assert_fail=failHtmlAssertion ${GUMBO} libgumbo.a)
add_custom_target(html_parser DEPENDS libgumbo.a)
add_dependencies(platform html_parser)

# The scripts are a few lines long, and not worth the optimiser's time.
add_library(script_engine STATIC src/platform/web/script_engine.c)
target_include_directories(script_engine PRIVATE ${DUKTAPE_SOURCE})
target_compile_options(script_engine PRIVATE -O0 -w -fno-sanitize=all)
set_target_properties(script_engine PROPERTIES C_COMPILER_LAUNCHER "${CMAKE_CXX_COMPILER_LAUNCHER}")

target_link_libraries(platform PRIVATE script_engine ${LITEHTML} ${PROJECT_BINARY_DIR}/libgumbo.a)

pkg_check_modules(libsecret REQUIRED libsecret-1)
set_source_files_properties(src/platform/system/secrets.cpp PROPERTIES INCLUDE_DIRECTORIES "${libsecret_INCLUDE_DIRS}")
