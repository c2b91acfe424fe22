#pragma once

#include <filesystem>

// Where the running test's pictures go, in the build folder.
std::filesystem::path pictureFolder();
