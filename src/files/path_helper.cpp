/*
 * Brings keys and paths into one spelling, builds the local and remote addresses of patch files
 * from them, and refuses keys that would escape or clash. The patch address and folder are shared
 * by the whole program and enter each address at the moment it is built, so they have to be set
 * before the first one is asked for.
 */
#include "files/path_helper.h"

#include <algorithm>

#include "platform/files.h"

namespace {

struct State {
  std::string patchUrl, keyPath;
};
// Never deleted, so the strings remain usable while other static objects are destroyed at exit.
State& state = *new State;

// Calls for each part between slashes until one is refused.
template <class Test>
bool everyStep(std::string_view path, Test test) {
  for (std::size_t slash; (slash = path.find('/')) != path.npos; path.remove_prefix(slash + 1))
    if (!test(path.substr(0, slash))) return false;
  // The part after the last slash, which may be empty: "a/" tests "a" and then "".
  return test(path);
}

// On some systems trailing dots and blanks of a name are ignored, so ".. " climbs as well.
bool staysInside(std::string_view path) {
  // The cast keeps the bytes of UTF-8 letters from counting as negative where char is signed. A
  // colon would allow "c:/".
  const bool harmless = std::none_of(path.begin(), path.end(), [](char c) { return c == ':' || std::uint8_t(c) < 32; });
  return harmless && everyStep(path, [](std::string_view step) {
           // Empty steps pass, so doubled or leading slashes do no harm; ".", ".." and ". ." are
           // refused, "..a" is not.
           return step.empty() || step.find_first_not_of(". ") != step.npos;
         });
}

}  // namespace

namespace qd_PathHelper {

// Changes ASCII letters only, so the result does not depend on the locale and UTF-8 letters stay
// whole.
std::string ToLower(std::string_view path) {
  std::string lower(path);
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c = char(c + 'a' - 'A');
  return lower;
}

std::string PathToSlush(std::string_view path) {
  std::string result(path);
  std::replace(result.begin(), result.end(), '\\', '/');
  return result;
}

std::string ConvPathFormat(std::string_view path) {
  if (IsRemotePath(path)) return std::string(path);
  std::string key = ToLower(PathToSlush(path));
  // For an empty key or one of slashes alone the search gives npos, with which substr would throw.
  // "/Media\A.png" becomes "media/a.png", while "/other/a" keeps its slash.
  const std::size_t slashes = std::min(key.find_first_not_of('/'), key.size());
  for (const std::string_view folder : {"media/", "l10n/", "clb/"})
    if (std::string_view(key).substr(slashes).starts_with(folder)) return key.substr(slashes);
  return key;
}

bool IsRemotePath(std::string_view path) { return path.starts_with("http://") || path.starts_with("https://"); }

bool IsAbsolutePath(std::string_view path) {
  const std::size_t colon = path.find(":/");
  return colon != path.npos && colon > 0;
}

std::string ConvAbsolutePath(std::string_view path) {
  if (path.find("app:/") != path.npos || !path.starts_with("../")) return std::string(path);
  std::string folder = PathToSlush(platform::nativePath("app:/"));
  while (folder.ends_with('/')) folder.pop_back();
  // From "/opt/game/bin", "../../data/a" leads to "/opt/data/a". A folder without a slash left
  // stays as it is.
  for (; path.starts_with("../"); path.remove_prefix(3)) folder.resize(std::min(folder.rfind('/'), folder.size()));
  return (folder + "/").append(path);
}

std::string FindFileNameExt(std::string_view path) { return std::string(path.substr(path.find_last_of("/\\") + 1)); }

std::string FindFileName(std::string_view path) {
  std::string name = FindFileNameExt(path);
  for (int extensions = 0; extensions < 2; ++extensions) {
    // "ui/icon.png._gz" ends as "icon". A dot in front belongs to the name and is not cut.
    const std::size_t dot = name.rfind('.');
    if (dot != name.npos && dot > 0) name.resize(dot);
  }
  return name;
}

bool IsSafeKey(std::string_view key) {
  const std::string path = ToLower(PathToSlush(key));
  const std::string_view inside = std::string_view(path).substr(std::min(path.find_first_not_of('/'), path.size()));
  // Everything up to the last slash: "media/a._gz/b" is refused for its folder, while
  // "media/a._gz" passes.
  const std::string_view folder = inside.substr(0, inside.rfind('/') + 1);
  const bool isInTheWay = folder.find("._gz") != folder.npos || folder.starts_with("version.dat");
  return staysInside(path) && inside != "filehistory.lst" && !isInTheWay;
}

// With the folder "patch", "Media/A.png" and "._gz" give "app-storage:/patch/media/a.png._gz".
// Only the key is lowered; GetPatchRemotePath keeps its spelling.
std::string GetPatchLocalPath(std::string_view key, std::string_view postfix) {
  const std::string& folder = kv_DefPatch::KEY_PATH();
  return "app-storage:/" + folder + (folder.empty() ? "" : "/") + ToLower(key).append(postfix);
}

std::string GetPatchRemotePath(std::string_view key, std::string_view postfix) {
  return (kv_DefPatch::PATCH_URL() + "/").append(key).append(postfix);
}

}  // namespace qd_PathHelper

namespace kv_DefPatch {

const std::string& PATCH_URL() { return state.patchUrl; }
void setPATCH_URL(std::string url) { state.patchUrl = std::move(url); }
const std::string& KEY_PATH() { return state.keyPath; }

bool setKEY_PATH(std::string folder) {
  // Backslashes are turned for the check alone; the folder is stored as given, and a refused one
  // leaves the old in place.
  if (!staysInside(qd_PathHelper::PathToSlush(folder))) return false;
  state.keyPath = std::move(folder);
  return true;
}

}  // namespace kv_DefPatch
