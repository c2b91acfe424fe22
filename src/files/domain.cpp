/*
 * Leads from keys to files and back through one shared state of two folder indexes. SetFolders
 * fills it, CONV and FindFile ask the working folder before the reference folder, and REDO cuts
 * either root off again. The later helpers work on the text alone.
 */
#include "files/domain.h"

#include "files/folder_index.h"
#include "files/path_helper.h"

namespace {

struct State {
  bool installed = false;
  kv_FolderIndex working, reference;
};
// Never deleted, so code that runs while the program exits still finds it.
State& state = *new State;

std::string withSlash(std::string_view folder) {
  return qd_PathHelper::PathToSlush(folder) + (folder.empty() || folder.ends_with('/') ? "" : "/");
}

}  // namespace

namespace kv_DOMAIN {

void SetFolders(std::string_view reference, std::string_view working) {
  state.installed = true;
  state.working = kv_FolderIndex(withSlash(working));
  state.reference = kv_FolderIndex(withSlash(reference));
}

const std::string& WorkingFolder() { return state.working.root(); }

std::string CONV(std::string_view key) {
  if (!state.installed) return std::string(key);
  std::string name = qd_PathHelper::ConvPathFormat(key);
  if (qd_PathHelper::IsAbsolutePath(name)) return name;
  const std::string* found = FindFile(name);
  return found ? *found : state.reference.root() + REDO(name);
}

std::string REDO(std::string_view path) {
  if (!state.installed) return std::string(path);
  std::string key = qd_PathHelper::ConvPathFormat(path);
  // An empty root is skipped because every key starts with it, and the reference root would not
  // get its turn. If the working folder lies inside the reference folder, this order cuts off the
  // longer root.
  for (const kv_FolderIndex* folder : {&state.working, &state.reference})
    if (!folder->root().empty() && key.starts_with(qd_PathHelper::ToLower(folder->root())))
      return key.substr(folder->root().size());
  return key;
}

const std::string* FindFile(const std::string& key) {
  if (key.starts_with('/')) {  // it may be a path of the file system, which does not look absolute
    const std::string inside = REDO(key);
    if (inside != key) return FindFile(inside);
  }
  const std::string* found = state.working.root().empty() ? nullptr : state.working.find(key);
  // Equal roots are searched once. Before SetFolders both are empty, so the result is null without
  // a look at the disk.
  return found || state.working.root() == state.reference.root() ? found : state.reference.find(key);
}

void Refresh() {
  state.working.forget();
  state.reference.forget();
}

std::string Generate(std::string_view path) { return qd_PathHelper::ToLower(qd_PathHelper::PathToSlush(path)); }
std::string Trim(std::string_view url) { return std::string(url.substr(url.starts_with('/') ? 1 : 0)); }

bool PARSE(std::string_view path, std::string& fileName, std::string& ext) {
  const std::size_t slash = path.rfind('/');
  const std::size_t dot = path.rfind('.');
  if (slash == path.npos || dot == path.npos || dot < slash) return false;
  fileName = path.substr(slash + 1);
  ext = path.substr(dot + 1);
  return true;
}

bool CHECK_FNAME(std::string_view fileName, std::string_view ext) {
  // The second test keeps the start of the ending from wrapping below zero. "ab.CSV" with "csv" is
  // cut at 6 - 3 - 1 = 2, and ".CSV" then matches in lower case.
  if (fileName.size() < 5 || fileName.size() <= ext.size()) return false;
  const std::string ending = qd_PathHelper::ToLower(fileName.substr(fileName.size() - ext.size() - 1));
  return ending == "." + qd_PathHelper::ToLower(ext);
}

}  // namespace kv_DOMAIN
