#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>

#include "fresh_folder.h"
#include "support/client_process.h"
#include "support/turns.h"

namespace {

TEST(Program, KeepsTheKeysInItsArgumentsFromTheListOfProcesses) {
  const FreshFolder folder;
  const ClientProcess client(folder.path(), folder.path(), {"--from-browser", "SECRET", "2", "id"});
  std::string line;  // empty while the system still starts the program, and once it has ended
  const auto showsOnlyItsName = [&] {
    std::ifstream file(fmt::format("/proc/{}/cmdline", client.id()));
    line.assign(std::istreambuf_iterator<char>(file), {});
    return !line.empty() && line.find_first_not_of('\0', line.find('\0')) == line.npos;
  };
  EXPECT_TRUE(turnsUntil(showsOnlyItsName)) << line;
}

}  // namespace
