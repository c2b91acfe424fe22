/*
 * Lends effect instances by file path and takes them back. borrow() finds or makes the
 * kv_ResourceCache of the file and returns an instance together with its lender, and giveBack()
 * needs both. The map holds at most one file more than MAX_RESOURCE_CACHED, because the size is
 * checked before a file is added.
 */
#include "effect/effect_cache.h"

#include <algorithm>
#include <vector>

#include "effect/seq_resource.h"
#include "files/path_helper.h"
#include "resource/resource_helper.h"

namespace {
constexpr std::size_t TRIMMED_AT_ONCE = 16;
}

kv_EffectCache::Loan kv_EffectCache::borrow(std::string_view path) {
  if (size() > MAX_RESOURCE_CACHED) trim();
  // Still over the limit means that trim() found nothing idle; then nothing is lent, whether the
  // file is known or not.
  if (size() > MAX_RESOURCE_CACHED) return {};
  auto file = m_files.find(path);  // most are in lower case already
  if (file == m_files.end()) {
    const std::string key = qd_PathHelper::ToLower(path);
    if (key.empty() || key == "none") return {};
    file = m_files.try_emplace(key).first;
    // If only the case of the path differed, try_emplace() has found the existing entry, and no
    // second cache is made.
    if (!file->second) file->second = kv_Make<kv_ResourceCache>(key, kv_ResourceType::SEQ_EFF2);
  }
  return {static_cast<kv_Resource_SeqEffect2*>(file->second->Get().get()), file->second};
}

// One whose file has failed comes back too: the file is not read again, and counts as idle.
void kv_EffectCache::giveBack(const Loan& loan) {
  if (!loan.instance) return;
  if (loan.lender->IsGone()) loan.instance->dispose();
  else loan.lender->Release(loan.instance);
}

void kv_EffectCache::clear() {
  // The exchange empties m_files before the first dispose(), so whatever that call sets off finds
  // an empty cache and cannot disturb the loop.
  for (const auto& [key, file] : std::exchange(m_files, {})) file->dispose();
}

void kv_EffectCache::trim() {
  // Holds references of its own, because each file is still used after its entry is erased.
  std::vector<kv_Ref<kv_ResourceCache>> idle;
  for (const auto& [key, file] : m_files)
    if (!file->Actived()) idle.push_back(file);
  std::ranges::stable_sort(idle, {}, [](const auto& file) { return file->AccessTick(); });
  // Up to 16 go at once, so that not every new file brings a sort: from 513 files with enough idle
  // ones the map drops to 497, and 16 more can come before the next trim.
  idle.resize(std::min(idle.size(), TRIMMED_AT_ONCE));
  for (const auto& file : idle) {
    m_files.erase(file->Key());
    file->dispose();
  }
}
