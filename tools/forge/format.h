#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// What forge can make. A format is one source file below this folder, which defines its function, and one row in
// formats.cpp. Errors are std::runtime_error with a message for the one who wrote the source.
struct Format {
  std::string_view source;  // how the names of its sources end, be they files or folders
  std::string_view makes;
  // Writes what the source describes into the folder in which the source would stand if it were only copied.
  void (*forge)(const std::string& source, const std::string& folder);
  bool wholeFolder = false;  // the files beside and below the source belong to it
  bool isLast = false;       // it needs files that other sources make, or the names of the tables' rows
  // In place of `forge`, for sources that share what they make with further ones.
  void (*forgeTogether)(std::span<const std::string> sources, const std::string& folder) = nullptr;
};

std::span<const Format> formats();

// Makes everything below the source folder: sources of a format by that, other files as they are. `more` is a folder of
// further layouts, which are forged with those of the source.
void forgeFolder(const std::string& source, const std::string& target, const std::string& more = "");

// The same in two steps. The jobs stand in an order that works; so does any in which the last ones come last.
struct ForgeJob {
  std::function<void()> run;
  bool isLast = false;
  bool leavesNames = false;  // in memory, for the last ones
};
std::vector<ForgeJob> copyAndPlan(const std::string& source, const std::string& target, const std::string& more);

void forgeDrawings(const std::string& source, const std::string& folder);
void forgeEffects(const std::string& source, const std::string& folder);
void forgeFigures(const std::string& source, const std::string& folder);
void forgeMaterials(const std::string& source, const std::string& folder);
void forgeGlyphs(const std::string& source, const std::string& folder);
void forgePatch(const std::string& source, const std::string& folder);
void forgeSounds(const std::string& source, const std::string& folder);
void forgeTexts(const std::string& source, const std::string& folder);
void forgeTables(const std::string& source, const std::string& folder);
void forgeTextures(const std::string& source, const std::string& folder);
void forgeIcons(const std::string& source, const std::string& folder);
void forgePortraits(const std::string& source, const std::string& folder);
void forgeMovies(const std::string& source, const std::string& folder);
void forgeClouds(const std::string& source, const std::string& folder);
void forgeLayouts(std::span<const std::string> sources, const std::string& folder);  // the first has the skin
void forgeMaps(const std::string& source, const std::string& folder);
void forgeTiles(const std::string& source, const std::string& folder);
