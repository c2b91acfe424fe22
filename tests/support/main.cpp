/*
 * Runs the tests with a fresh storage folder and secrets in memory, both set before the first test
 * starts.
 */
#include <gtest/gtest.h>

#include "fresh_folder.h"
#include "platform/files.h"
#include "platform/system/secrets.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  const FreshFolder storage;  // nothing of the user's is touched
  platform::setStorageFolder(storage.path());
  platform::setSecrets(kv_Make<platform::MemorySecrets>());
  return RUN_ALL_TESTS();
}
