/*
 * Turns a source folder into a list of jobs and runs them. addJobs matches each entry's name with
 * the table of formats: a match becomes a job, another folder is walked in turn, and another file
 * is copied at once, so planning alone already writes to the target. copyAndPlan then moves the
 * jobs marked as last to the end, and forgeFolder runs them one by one until one throws.
 */
#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "forge/format.h"
#include "platform/files.h"

namespace {

constexpr Format FORMATS[] = {
    {"figures.xml", "characters and props with their pictures, animations and clothes", forgeFigures},
    {"effects", "sequence effects with their pictures and tables, from the *.effects.xml of this folder", forgeEffects},
    {"materials.txt", "materials, material sets and equipment, in either form", forgeMaterials},
    {"glyphs.txt", "a material of texts, with its picture", forgeGlyphs},
    {"sounds.txt", "effects, ambience and music, as MP3 files", forgeSounds},
    {"texts.txt", "the texts of the game, and the ids by which code names them", forgeTexts},
    {"tables", "every data table, from rows in the XML files of this folder", forgeTables},
    {"textures.txt", "texture files, from the pictures beside the list", forgeTextures},
    {"icons.txt", "icons: glyphs, and numbered discs", forgeIcons},
    {"portraits.txt", "pictures of dressed figures, whole, to the waist or of their heads", forgePortraits},
    {"tiles.xml", "a drawing as large as the world map, in tiles", forgeTiles},
    {"drawings.xml", "whole pictures, each into the file that it names", forgeDrawings},
    {"movies.xml", "movies out of drawings and a few notes, in FLV", forgeMovies},
    {"clouds.txt", "pictures of clouds that can be repeated without a seam", forgeClouds},
    {"maps", "maps with their ground, things, grid and minimap, from the XML files of this folder", forgeMaps, false,
     true},
    {"layouts", "UI documents with their material, templates, texts and icons, from the layouts of this folder",
     nullptr, false, true, forgeLayouts},
    {"patch.xml", "the patch server's lists, packs and files", forgePatch, true},
};

const Format* formatOf(std::string_view name) {
  // Only the end of the name counts, for files and folders alike, and the first row that fits
  // wins. A row whose ending is also the end of another's would have to stand after it.
  const auto found = std::ranges::find_if(FORMATS, [&](const Format& format) { return name.ends_with(format.source); });
  return found == std::end(FORMATS) ? nullptr : found;
}

void forge(const Format& format, const std::string& source, const std::string& target, const std::string& more) {
  if (format.forge) return format.forge(source, target);
  // The array has two places in any case; the count beside it hides the second when there is no
  // further folder.
  const std::string sources[] = {source, more};
  format.forgeTogether({sources, more.empty() ? 1u : 2u}, target);
}

void addJobs(std::vector<ForgeJob>& jobs, const std::string& source, const std::string& target,
             const std::string& more) {
  const auto entries = platform::listFolder(source);
  // Looked for before anything is copied: such a source claims the whole folder, so its one job
  // replaces the copying and walking of all that lies beside it.
  for (const auto& [name, isFolder] : entries)
    if (const Format* format = formatOf(name); format && format->wholeFolder)
      return jobs.push_back({std::bind(format->forge, source + "/" + name, target)});
  for (const auto& [name, isFolder] : entries) {
    const std::string path = source + "/" + name;
    platform::IoError error;
    // std::bind keeps copies of the paths, so a job can run long after this loop. The further
    // folder goes only to sources at this level; folders below are walked with an empty one.
    if (const Format* format = formatOf(name))
      jobs.push_back({std::bind(forge, *format, path, target, more), format->isLast, format->forge == forgeTables});
    else if (isFolder) addJobs(jobs, path, target + "/" + name, "");
    else if (!platform::copyFile(path, target + "/" + name, &error)) throw std::runtime_error(error.text);
  }
}

}  // namespace

std::span<const Format> formats() { return FORMATS; }

std::vector<ForgeJob> copyAndPlan(const std::string& source, const std::string& target, const std::string& more) {
  if (platform::listFolder(source).empty())
    throw std::runtime_error(std::filesystem::absolute(source).string() +
                             ": there is no such folder, or nothing in it");
  std::vector<ForgeJob> jobs;
  addJobs(jobs, source, target, more);
  // Stable, so that within both groups the jobs keep the order in which they were found.
  std::ranges::stable_partition(jobs, [](const ForgeJob& job) { return !job.isLast; });
  return jobs;
}

void forgeFolder(const std::string& source, const std::string& target, const std::string& more) {
  for (const ForgeJob& job : copyAndPlan(source, target, more)) job.run();
}
