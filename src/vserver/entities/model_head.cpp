/*
 * Reads model files on first demand and keeps the result by path. A failed read is kept too, as an
 * empty entry, so the file is not tried again until forgetAll().
 */
#include "vserver/entities/model_head.h"

#include <map>

#include "files/pack_factory.h"
#include "model/model_file.h"

namespace {

// Not destroyed at exit. Map nodes stay where they are, so pointers handed out survive later
// insertions.
auto& heads = *new std::map<std::string, std::optional<vs_ModelHead>, std::less<>>;

std::optional<vs_ModelHead> read(std::string_view path) {
  kv_ModelFile file;
  file.readsActions = false;
  if (file.read(kv_PackFactory::INST().OpenFile(path)) != 0) return std::nullopt;
  vs_ModelHead head{.times = std::move(file.times)};
  if (file.hasCollision) head.body = {file.radius, file.viewBox};
  return head;
}

}  // namespace

const vs_ModelHead* vs_ModelHead::of(std::string_view path) {
  if (!kv_PackFactory::IsValidResource(path)) return nullptr;
  auto found = heads.find(path);
  if (found == heads.end()) found = heads.emplace(path, read(path)).first;
  return found->second ? &*found->second : nullptr;
}

void vs_ModelHead::forgetAll() { heads.clear(); }
