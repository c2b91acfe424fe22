#include <gtest/gtest.h>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>

// The graphics drivers leak a little.
extern "C" const char* __lsan_default_suppressions() { return "leak:_dri.so\nleak:libEGL\nleak:libgallium\n"; }
#endif

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  const int result = RUN_ALL_TESTS();
#ifdef __SANITIZE_ADDRESS__
  __lsan_do_leak_check();  // now, while the drivers are loaded and can be told from our own code
#endif
  return result;
}
