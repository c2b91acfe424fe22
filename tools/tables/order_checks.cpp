/*
 * Finds deeds that wait for themselves. Order first collects from the tables what each deed waits
 * for, by the conditions that NamedTexts recognises and by the spots that missions stand on. Then
 * check follows these links in depth, marking a deed when it is entered and again when it is
 * finished. Meeting one that is entered but not finished closes a circle, which is reported.
 */
#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <vector>

#include "data/data_factory.h"
#include "data/tables/world/worldmap_tables.h"
#include "tables/checks.h"
#include "tables/named_text.h"

namespace {

struct Deed {  // a mission, a quest, an interaction, a guide, or a spot that opens
  int kind, id;
  auto operator<=>(const Deed&) const = default;
};

// What must be done before what.
class Order {
 public:
  Order();
  void check(Findings& findings);

 private:
  void addConditions(const kv_TableEntry& entry, const kv_CoreParser& table);
  void addSpots();
  void follow(const Deed& deed, Findings& findings);

  std::map<Deed, std::vector<Deed>> m_before;
  std::map<Deed, bool> m_isDone;  // of those that were followed
  // The deeds from the start of the search down to the current one.
  std::vector<Deed> m_way;
};

Order::Order() {
  for (std::size_t i = 0; i < kv_DataFactory::catalogue().size(); ++i)
    if (const kv_CoreParser* table = kv_DataFactory::table(i)) addConditions(kv_DataFactory::catalogue()[i], *table);
  addSpots();
}

void Order::addConditions(const kv_TableEntry& entry, const kv_CoreParser& table) {
  const std::vector<kv_Column> columns = table.columns();
  const NamedTexts texts(entry.name, columns);
  std::vector<std::size_t> conditions;
  for (std::size_t i = 0; i < columns.size(); ++i)
    if (texts.isCondition(i)) conditions.push_back(i);
  // Without a condition column no keys are asked for and no cells are read.
  for (const int key : conditions.empty() ? std::vector<int>() : table.Keys()) {
    const std::vector<std::string> cells = table.cells(key);
    for (const std::size_t i : conditions)
      if (const int kind = texts.kindAt(i, cells); kind != CIDType::NIL && kind != NamedTexts::NUMBER)
        m_before[{entry.form.kind, key}].push_back({kind, kv_KeyTable(kind).FindCid(cells[i])});
  }
}

// A mission that stands on one spot only waits for that one.
void Order::addSpots() {
  std::map<int, std::vector<int>> spots;
  for (const auto& spot : kv_DataFactory::WorldmapSpotInfo())
    for (const auto& link : spot.m_vecLinked_Mission) spots[link.m_cidMission].push_back(spot.m_cidKey);
  for (const auto& [mission, places] : spots)
    if (places.size() == 1) m_before[{CIDType::MissionCID, mission}].push_back({CIDType::WorldmapSpotCID, places[0]});
}

void Order::check(Findings& findings) {
  for (const auto& [deed, before] : m_before) follow(deed, findings);
}

void Order::follow(const Deed& deed, Findings& findings) {
  // A new deed is put in as not done; false on a later visit thus means that it is still on m_way.
  const auto [known, isNew] = m_isDone.try_emplace(deed, false);
  if (known->second) return;
  if (isNew) {
    m_way.push_back(deed);
    // The [] may add deeds without conditions while check walks over the same map, which a
    // std::map allows: its iterators and references stay valid.
    for (const Deed& other : m_before[deed]) follow(other, findings);
    m_way.pop_back();
    m_isDone[deed] = true;
    return;
  }
  // Starts at the deed's first visit: on the way A, B, C, where C waits for B, the names are B, C.
  std::vector<std::string_view> names;
  for (auto at = std::ranges::find(m_way, deed); at != m_way.end(); ++at)
    names.push_back(kv_KeyTable(at->kind).FindStr(at->id));
  const auto& table = kv_DataFactory::catalogue()[std::size_t(kv_DataFactory::placeOfKind(deed.kind))];
  findings.add(table.name, deed.id, fmt::format("it waits for itself: {}", fmt::join(names, ", ")));
}

}  // namespace

void checkOrder(Findings& findings) { Order().check(findings); }
