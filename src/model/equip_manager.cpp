/*
 * Keeps one wardrobe per character id and turns its list of equip files into the kv_EquipArgs that
 * drawing reads. A request puts files on the list at once, while the args follow in an event
 * reserved with the resource factory and owned by the wardrobe. Taking a file off rebuilds the
 * args from those that remain. Ids and args of removed characters go to free lists for later ones.
 * The lookups between parts and equip slots read a table that the constructor loads.
 */
#include "model/equip_manager.h"

#include <algorithm>
#include <iterator>

#include "files/domain.h"
#include "files/pack_factory.h"
#include "resource/resource_factory.h"

// The equipment of one character, from CreateEquip to RemoveEquip.
struct kv_EquipManager::Wardrobe : kv_IBase {
  kv_Ref<kv_EquipArgs> args;
  std::vector<kv_Ref<kv_Resource_Equip>> files, former;  // the former ones show until the new ones have loaded
  unsigned changes = 0;
  bool hasEquipped = false;

  // Drops the entries without a core, then refills the args in two passes: the hide parts of all
  // files go in ahead of any parts.
  void refresh() {
    std::erase_if(files, [](const auto& file) { return !file->core(); });
    args->Clear();
    for (const auto& file : files) args->AttatchHideParts(*file);
    for (const auto& file : files) args->AttatchParts(*file);
  }
  // hasEquipped and changes stay as they are, so an event of Wear() that is still waiting can find
  // its number current and then refreshes an empty list.
  void undress() {
    args->Clear();
    former.clear();
    // The list is emptied before the files are disposed, so it does not hold disposed files in
    // between.
    for (const auto& file : std::exchange(files, {})) file->dispose();
  }
  void dispose() override {
    undress();
    kv_IBase::dispose();
  }
};

kv_EquipManager::kv_EquipManager(const std::string& dataPath) {
  INST = this;
  const std::string table = (dataPath.empty() ? "" : dataPath + "/") + "data_csv/partsslottable.csv";
  m_slots = std::make_shared<kv_PartsSlots>(kv_PartsSlots::read(kv_PackFactory::INST().OpenFile(table)));
}

void kv_EquipManager::dispose() {
  for (const auto& [id, wardrobe] : std::exchange(m_wardrobes, {})) wardrobe->dispose();
  m_freeArgs.clear();
  // A manager created later has taken INST over and keeps it.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

std::vector<std::string> kv_EquipManager::GetPartsSlotList() const {
  std::vector<std::string> parts;
  for (int i = 0; i < m_slots->Length(); ++i) parts.push_back(m_slots->At(i));
  return parts;
}

std::string kv_EquipManager::GetPartsSlotAt(int index) const {
  return index >= 0 && index < m_slots->Length() ? m_slots->At(index) : "";
}

std::string kv_EquipManager::GetEquipSlotByPartId(std::string_view id) const {
  const int index = m_slots->Index(id);
  return index < 0 ? std::string(kv_PartsSlots::NO_EQUIP_SLOT) : m_slots->EquipSlot(index);
}

std::vector<std::string> kv_EquipManager::GetEquipListByPartList(const std::vector<std::string>& parts) const {
  std::vector<std::string> equipSlots;
  // A slot takes its place from the first part that names it: parts with the slots A, B, A give A,
  // B.
  for (const std::string& part : parts) {
    const std::string slot = GetEquipSlotByPartId(part);
    if (slot != kv_PartsSlots::NO_EQUIP_SLOT && std::ranges::count(equipSlots, slot) == 0) equipSlots.push_back(slot);
  }
  return equipSlots;
}

std::vector<std::string> kv_EquipManager::GetPartListByEquipList(const std::vector<std::string>& equipSlots) const {
  std::vector<std::string> parts;
  // The outer loop runs over the table, which gives the order. count() is the number of copies
  // inserted, so a slot listed twice in equipSlots yields its parts twice.
  for (const std::string& part : GetPartsSlotList())
    if (const std::string slot = GetEquipSlotByPartId(part); slot != kv_PartsSlots::NO_EQUIP_SLOT)
      parts.insert(parts.end(), std::size_t(std::ranges::count(equipSlots, slot)), part);
  return parts;
}

kv_EquipManager::Wardrobe* kv_EquipManager::find(std::uint32_t id) const {
  const auto found = m_wardrobes.find(id);
  return found == m_wardrobes.end() ? nullptr : found->second.get();
}

kv_EquipArgs* kv_EquipManager::GetEquipArgs(std::uint32_t id) const {
  const Wardrobe* wardrobe = find(id);
  return wardrobe ? wardrobe->args.get() : nullptr;
}

kv_Ref<kv_EquipArgs> kv_EquipManager::CreateEquip() {
  // Filling the empty lists first leaves one path below. Ids start at 1, since m_lastId is raised
  // before use. After ids 1 to 3, removing 2 and then 1 gives the next character 1 again.
  if (m_freeArgs.empty()) m_freeArgs.push_back(kv_Make<kv_EquipArgs>(m_slots));
  if (m_freeIds.empty()) m_freeIds.push_back(++m_lastId);
  auto args = std::move(m_freeArgs.back());
  args->setEquipID(m_freeIds.back());
  m_freeArgs.pop_back();
  m_freeIds.pop_back();

  const auto wardrobe = kv_Make<Wardrobe>();
  wardrobe->args = args;
  m_wardrobes[args->GetEquipID()] = wardrobe;
  return args;
}

bool kv_EquipManager::RemoveEquip(std::uint32_t id) {
  // The reference keeps the wardrobe alive past the erase(). dispose() clears the args before they
  // go to the free list; they will serve the next character, so the old holder must let go of them
  // along with the id.
  const kv_Ref<Wardrobe> wardrobe = find(id);
  if (!wardrobe) return false;
  m_wardrobes.erase(id);
  wardrobe->dispose();
  m_freeIds.push_back(id);
  m_freeArgs.push_back(wardrobe->args);
  return true;
}

bool kv_EquipManager::TryToEquip(std::uint32_t id, std::string_view path, kv_Call<> loaded) {
  Wardrobe* wardrobe = find(id);
  if (!wardrobe) return false;
  // Set ahead of the checks, so "None" and a path that gives no file count for TryToUnEquipAll()
  // too.
  wardrobe->hasEquipped = true;
  if (path == "None") return true;
  const auto file = kv_ResourceFactory::Create<kv_Resource_Equip>(path, kv_ResourceType::EQUIP);
  if (!file) return false;
  // Listed now and not when loaded, so that refresh() applies the files in the order of the calls.
  wardrobe->files.push_back(file);
  kv_ResourceFactory::ReserveEvent({wardrobe, [wardrobe, file, loaded = std::move(loaded)] {
                                      wardrobe->args->AttatchHideParts(*file);
                                      wardrobe->args->AttatchParts(*file);
                                      loaded();
                                    }});
  return true;
}

bool kv_EquipManager::TryToUnEquip(std::uint32_t id, std::string_view path) {
  Wardrobe* wardrobe = find(id);
  if (!wardrobe) return false;
  auto& files = wardrobe->files;
  const std::string key = kv_DOMAIN::REDO(path);
  // With the same file put on twice, the search from the back takes the later one and leaves the
  // earlier on.
  const auto worn = std::find_if(files.rbegin(), files.rend(),
                                 [&](const auto& file) { return file->core() && file->core()->GetURL() == key; });
  if (worn == files.rend()) return false;
  (*worn)->dispose();
  wardrobe->refresh();
  return true;
}

bool kv_EquipManager::TryToUnEquipAll(std::uint32_t id) {
  Wardrobe* wardrobe = find(id);
  if (!wardrobe) return false;
  wardrobe->undress();
  // undress() leaves the flag alone, so a second call in a row returns the same.
  return wardrobe->hasEquipped;
}

void kv_EquipManager::RefreshAll(std::uint32_t id) {
  if (Wardrobe* wardrobe = find(id)) wardrobe->refresh();
}

void kv_EquipManager::Wear(std::uint32_t id, const std::vector<std::string>& paths, kv_Call<> loaded) {
  Wardrobe* wardrobe = find(id);
  if (!wardrobe) return;
  wardrobe->hasEquipped = true;
  std::vector<kv_Ref<kv_Resource_Equip>> files;
  for (const std::string& path : paths)
    if (auto file = kv_ResourceFactory::Create<kv_Resource_Equip>(path, kv_ResourceType::EQUIP))
      files.push_back(std::move(file));
  const auto core = [](const auto& file) { return file->core(); };
  // The same cores in the same order mean the same outfit; the new references are dropped and the
  // args left alone.
  if (std::ranges::equal(files, wardrobe->files, {}, core, core)) return;

  // The args hold the old outfit until the event refreshes them, so its files wait in former, also
  // across several calls.
  std::ranges::move(std::exchange(wardrobe->files, std::move(files)), std::back_inserter(wardrobe->former));
  // Two calls in a row get the numbers 1 and 2. The first event then finds changes at 2 and
  // returns without its loaded(); the second refreshes for both. former is released after
  // refresh(), when the args have been refilled from the new files.
  kv_ResourceFactory::ReserveEvent({wardrobe, [wardrobe, change = ++wardrobe->changes, loaded = std::move(loaded)] {
                                      if (change != wardrobe->changes) return;  // later files may still load
                                      wardrobe->refresh();
                                      wardrobe->former.clear();
                                      loaded();
                                    }});
}

void kv_EquipManager::DestoryForce() {
  // The wardrobes stay under their ids and can be dressed again.
  for (const auto& [id, wardrobe] : m_wardrobes) wardrobe->undress();
}
