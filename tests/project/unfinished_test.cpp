/*
 * Checks that each entry in src/unfinished.txt, apart from blank lines and # comments, has a colon
 * and names an existing file.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

TEST(Unfinished, EveryLineNamesAFileThatIsThereAndSaysWhatItLacks) {
  std::ifstream list("src/unfinished.txt");
  std::string line;
  for (int number = 1; std::getline(list, line); ++number) {
    if (line.empty() || line.starts_with('#')) continue;
    const auto colon = line.find(": ");
    EXPECT_NE(colon, line.npos) << "src/unfinished.txt:" << number << ": write \"room/file.h: what is missing\"";
    // Without a colon the whole line is looked up.
    EXPECT_TRUE(std::filesystem::exists("src/" + line.substr(0, colon)))
        << "src/unfinished.txt:" << number << ": there is no src/" << line.substr(0, colon);
  }
}
