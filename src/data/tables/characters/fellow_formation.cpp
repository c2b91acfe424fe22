/*
 * Works out where fellows stand around their leader. Load() fills one shared table of offsets by
 * formation type. FindFormationType() picks the type from the leader's position and the fellows in
 * front, and Find() turns type and slot into a point on the map.
 */
#include "data/tables/characters/fellow_formation.h"

#include "base/maths/numbers.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/client/client_rows.h"

namespace {

struct OffsetCells {
  int dx, dy;
};
struct FormationRow {
  kv_FellowFormationType m_eType;
  kv_List<OffsetCells, kv_FellowFormationTable::SLOTS> m_vecSlot;
};

}  // namespace

// The number of the race is its rank. The sort casts -1 to unsigned, which makes it the largest
// value and so the last.
int kv_FellowRaceTypePriorityTable::Priority(int race) { return race >= 0 && race < RaceType::MAX ? race : -1; }

// Each missing row leaves its default, so an unknown race comes last only among fellows of the
// same position.
kv_FellowStanding kv_StandingOf(int fellow, int fellowsClass) {
  kv_FellowStanding standing;
  if (const auto* row = kv_DataFactory::Class().Get(fellowsClass)) standing.setPosition = row->m_eSet_Position;
  if (const auto* row = kv_DataFactory::Fellow().Get(fellow)) standing.race = row->m_eFellow_Basic_Race;
  return standing;
}

kv_FellowFormationTable& kv_FellowFormationTable::INST() {
  // Never deleted, so it can still be used while other statics are destroyed at exit.
  static auto& table = *new kv_FellowFormationTable;
  return table;
}

bool kv_FellowFormationTable::Load(std::string_view path) {
  return kv_ReadClientTable(path, &FormationRow::m_vecSlot, [&](const FormationRow& row) {
    // The type becomes an index below, so a row outside the enumeration must be dropped.
    if (row.m_eType <= kv_FellowFormationType::NONE || row.m_eType >= kv_FellowFormationType::MAX) return;
    auto& offsets = m_offsets[std::size_t(row.m_eType)];
    // dx lands in across and dy in along, so dx moves a fellow on the map's y and dy on its x.
    for (std::size_t i = 0; i < offsets.size(); ++i) offsets[i] = {row.m_vecSlot[i].dx, row.m_vecSlot[i].dy};
  });
}

int kv_FellowFormationTable::FindFormationType(int leaderPosition, int fellowsInFront) {
  if (fellowsInFront < 0 || fellowsInFront > SLOTS) return kv_FellowFormationType::NONE;
  const int whenAllInFront = leaderPosition == PartyPositionType::Front ? kv_FellowFormationType::FORWARD_ALL
                                                                        : kv_FellowFormationType::FORWARD_3_BACK_PC;
  // Relies on the order of the enumerators: each fellow fewer in front is one type further. With a
  // leader in front, 3 give FORWARD_ALL and 0 give FORWARD_1_FORWARD_PC; otherwise 0 give
  // BACK_ALL.
  return whenAllInFront + SLOTS - fellowsInFront;
}

std::optional<kv_Vector3D> kv_FellowFormationTable::Find(const kv_Vector3D& leader, int direction, int type, int fellow,
                                                         bool onScreen) const {
  if (type <= kv_FellowFormationType::NONE || type >= kv_FellowFormationType::MAX) return {};
  if (fellow < 0 || fellow >= SLOTS) return {};
  const Offset& offset = m_offsets[std::size_t(type)][std::size_t(fellow)];
  const bool toTheLeft = direction == 1 || direction == 8;
  const double x = leader.x + (toTheLeft ? -offset.along : offset.along);
  const double y = leader.y + (onScreen ? offset.across : -offset.across);  // there y points down
  // Places left of or beyond the origin are pulled to 0: a leader at x 1 facing left with along 2
  // gives -1, thus 0. There is no upper bound here.
  return kv_Vector3D{std::max(0.0, kv_Round(x)), std::max(0.0, kv_Round(y)), leader.z};
}
