/*
 * Holds the table of parts and works out what one character wears. Ids are turned into numbers by
 * Index(), and these numbers address the lists of sets, colours and hidings, which Clear() sizes
 * to the table. AttatchHideParts() settles which parts are hidden; AttatchParts() then fills those
 * that are not, and adds the swaps last.
 */
#include "model/equip_args.h"

#include <algorithm>
#include <pugixml.hpp>
#include <set>

#include "files/content.h"

namespace {

const kv_Resource_CoreEquip* readyCore(const kv_Resource_Equip& equip) {
  const auto* core = equip.Core();
  return core && core->IsTag(kv_VitalType::READY) ? core : nullptr;
}

}  // namespace

kv_PartsSlots kv_PartsSlots::read(const kv_Content& content) {
  kv_PartsSlots table;
  if (content.csv)
    for (int row = 0; row < int(content.csv->GetRowCount()); ++row) {
      const auto cells = content.csv->GetTokens(row);
      // A row with an empty first cell is skipped and takes no number.
      if (!cells[0].empty()) table.add(cells[0], cells.size() > 1 ? cells[1] : "");
    }
  if (content.xml)
    for (const pugi::xml_node slot : content.xml->document_element().children("partsslot"))
      table.add(slot.attribute("key").value(), slot.attribute("equip_slot").value());
  return table;
}

void kv_PartsSlots::add(std::string_view id, std::string_view equipSlot) {
  // Length() is the number that the slot pushed next will have. Of two alike, both rows stay but
  // the index leads to the later one.
  m_indices[std::string(id)] = Length();
  m_slots.push_back({std::string(id), std::string(equipSlot.empty() ? NO_EQUIP_SLOT : equipSlot)});
}

int kv_PartsSlots::Index(std::string_view id) const {
  const auto found = m_indices.find(id);
  return found == m_indices.end() ? -1 : found->second;
}

kv_EquipArgs::kv_EquipArgs(std::shared_ptr<const kv_PartsSlots> slots) : m_slots(std::move(slots)) { Clear(); }

void kv_EquipArgs::Clear() {
  const auto parts = std::size_t(m_slots->Length());
  mMatsetList.assign(parts, nullptr);
  mColorList.assign(parts, std::nullopt);
  // The hidings are counts, not flags: a part hidden by two pieces needs two calls of
  // RemoveHiddenParts() before it can be dressed.
  m_hidden.assign(parts, 0);
  m_swaps.clear();
}

void kv_EquipArgs::hide(int slot) {
  if (slot < 0) return;
  ++m_hidden[std::size_t(slot)];
  mMatsetList[std::size_t(slot)] = nullptr;
  mColorList[std::size_t(slot)] = std::nullopt;
}

void kv_EquipArgs::RemoveHiddenParts(std::string_view id) {
  const int slot = m_slots->Index(id);
  if (slot >= 0 && m_hidden[std::size_t(slot)] > 0) --m_hidden[std::size_t(slot)];
}

void kv_EquipArgs::AttatchHideParts(const kv_Resource_Equip& equip) {
  const auto* core = readyCore(equip);
  if (!core) return;
  std::set<std::string_view> worn;  // the equip slots that it takes
  for (const auto& [id, part] : core->Parts())
    if (const int slot = m_slots->Index(id); slot >= 0) worn.insert(m_slots->EquipSlot(slot));
  // Parts without an equip slot share only the word "None". Left in, bringing one of them would
  // hide all the others.
  worn.erase(kv_PartsSlots::NO_EQUIP_SLOT);

  for (int slot = 0; slot < m_slots->Length(); ++slot) {
    // If an equip slot covers body and arm and the equipment brings only the body, the body's
    // count drops to 0, however often it was hidden, while the arm is hidden once more and loses
    // its set.
    if (!worn.contains(m_slots->EquipSlot(slot))) continue;
    const std::string& id = m_slots->At(slot);
    if (core->Parts().contains(id)) m_hidden[std::size_t(m_slots->Index(id))] = 0;
    else hide(m_slots->Index(id));
  }
  // Last, so that the list also wins over a part that the equipment brings itself; AttatchParts()
  // then skips that part.
  for (const std::string& id : core->GetHideList()) hide(m_slots->Index(id));
}

void kv_EquipArgs::AttatchParts(const kv_Resource_Equip& equip) {
  const auto* core = readyCore(equip);
  if (!core) return;
  for (const auto& [id, part] : core->Parts()) {
    const int slot = m_slots->Index(id);
    if (slot < 0) continue;
    // An earlier swap of this host goes even if the part is hidden, which makes room for the pairs
    // added below.
    RemoveSwapDepthOfPartsSlot(id);
    if (m_hidden[std::size_t(slot)] > 0) continue;
    mMatsetList[std::size_t(slot)] = part.set;
    mColorList[std::size_t(slot)] =
        part.set && part.color != kv_ColorMatrix::IDENTITY ? std::optional(part.color) : std::nullopt;
  }
  // Only after all sets are in place, because a host without one is refused.
  for (const auto& [host, target] : core->GetSwapMap()) AddSwapPartsSlotDepth(host, target);
}

bool kv_EquipArgs::AddSwapPartsSlotDepth(std::string_view host, std::string_view target) {
  const Swap added{m_slots->Index(host), m_slots->Index(target)};
  if (added.host < 0 || added.target < 0 || added.host == added.target) return false;
  if (GetSwapLength() == MAX_SWAP_DEPTH || !mMatsetList[std::size_t(added.host)]) return false;
  // A part belongs to one pair at most, in either role: beside 1 and 4, a pair of 4 and 7 is
  // refused.
  for (const Swap& swap : m_swaps)
    for (const int slot : {swap.host, swap.target})
      if (slot == added.host || slot == added.target) return false;
  m_swaps.push_back(added);
  return true;
}

std::vector<kv_EquipArgs::Swap>::const_iterator kv_EquipArgs::findSwap(std::string_view host) const {
  // An unknown id becomes -1, which no stored host has, so it finds nothing.
  return std::ranges::find(m_swaps, m_slots->Index(host), &Swap::host);
}

bool kv_EquipArgs::RemoveSwapDepthOfPartsSlot(std::string_view host) {
  const auto swap = findSwap(host);
  if (swap == m_swaps.end()) return false;
  m_swaps.erase(swap);
  return true;
}

std::string kv_EquipArgs::GetSwappedTargePartstSlot(std::string_view host) const {
  const auto swap = findSwap(host);
  return swap == m_swaps.end() ? "" : m_slots->At(swap->target);
}
