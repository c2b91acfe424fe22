#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <utility>
#include <vector>

struct kv_CharSituationActInfoType;
struct kv_CharacterMakingInfoType;
struct kv_InstanceItemDropCategoryType;
struct kv_StateEffectInfoType;

// Answers that the data tables, asked by their own ids, cannot give. Each is made once from the rows of its table; of
// rows for the same place the last counts.

// The row of a building at a level.
class kv_BuildTreeCIDListTable {
 public:
  static constexpr int LEVELS = 10;
  static kv_BuildTreeCIDListTable& INST();

  void Create(const auto& buildingLevels) {
    m_rows.clear();
    for (const auto& row : buildingLevels)
      if (isLevel(row.m_nBuildingLevel)) m_rows[row.m_cidBuildingCID][std::size_t(row.m_nBuildingLevel)] = row.m_cidKey;
  }
  int Get(int building, int level) const;  // 0 when there is none

 private:
  static bool isLevel(int level) { return level >= 0 && level < LEVELS; }
  std::map<int, std::array<int, LEVELS>> m_rows;
};

// The crafts that a building opens at a step of its upgrades and a level. The game's tables fill none of these lists.
class kv_CraftOpenCIDListTable {
 public:
  static constexpr int MAX_UPGRADE_STEP = 10;
  static kv_CraftOpenCIDListTable& INST();

  const std::vector<int>* Get(int /*building*/, int /*upgradeStep*/, int /*level*/) const { return nullptr; }
};

// The dragon form of an element at a tier.
class D_FormSearchingTable {
 public:
  static D_FormSearchingTable& INST();

  void Create(const auto& dragonForms) {
    m_forms.clear();
    for (const auto& row : dragonForms) m_forms[{row.m_eDP_Elemental_Type, row.m_nDP_Tier_Level}] = row.m_cidKey;
  }
  int Get(int element, int tier) const;  // 0 when there is none

 private:
  std::map<std::pair<int, int>, int> m_forms;
};

// What a character can say or do along with an action, in the order of the table.
class ActCidToSituationActCidTable {
 public:
  using Rows = std::vector<const kv_CharSituationActInfoType*>;
  static ActCidToSituationActCidTable& INST();

  void Create(const auto& situations) {
    m_acts.clear();
    for (const auto& row : situations) {
      Act& act = m_acts[row.m_cidCharActCID];
      act.situations.push_back(row.m_cidKey);
      act.rows.push_back(&row);
    }
  }
  bool Has(int act, int situation) const;
  bool HasList(int act) const { return m_acts.contains(act); }
  const std::vector<int>* FindList(int act) const;  // null when the action has none, as below
  const Rows* FindInfoList(int act) const;

 private:
  struct Act {
    std::vector<int> situations;
    Rows rows;
  };
  std::map<int, Act> m_acts;
};

// What a player can choose for a new character, by category and key.
class kv_CharacterMakingTable {
 public:
  using Row = kv_CharacterMakingInfoType;
  static constexpr int CATEGORIES = 6;
  static kv_CharacterMakingTable& INST();

  void Create(const auto& parts) {
    m_parts.clear();
    std::vector<std::pair<std::pair<int, int>, const Row*>> order;
    for (const auto& row : parts)
      if (row.m_eCategoryType >= 1 && row.m_eCategoryType <= CATEGORIES)
        order.push_back({{row.m_eCategoryType, row.m_cidKey}, &row});
    std::ranges::sort(order, {}, [](const auto& part) { return part.first; });
    for (const auto& [place, row] : order) m_parts[place.first].push_back({place.second, row});
  }

  // Those that pass filter(category, gender, row).
  std::vector<const Row*> GetMakingDataList(int category, int gender, auto&& filter) const {
    std::vector<const Row*> rows;
    for (const auto& [key, row] : partsOf(category))
      if (filter(category, gender, *row)) rows.push_back(row);
    return rows;
  }
  // The key of the one at that place among them, or -1.
  int GetMakingDataAt(int category, int gender, auto&& filter, int place) const {
    for (const auto& [key, row] : partsOf(category))
      if (filter(category, gender, *row) && place-- == 0) return key;
    return -1;
  }

 private:
  using Parts = std::vector<std::pair<int, const Row*>>;
  const Parts& partsOf(int category) const;
  std::map<int, Parts> m_parts;
};

// The row of a state-effect group at a level.
class kv_StateEffectLevelTable {
 public:
  static kv_StateEffectLevelTable& INST();

  void Create(const auto& stateEffects) {
    m_rows.clear();
    for (const auto& row : stateEffects) m_rows[{row.m_cidGroup, row.m_nLevel}] = &row;
  }
  const kv_StateEffectInfoType* Get(int group, int level) const;  // null when there is none

 private:
  std::map<std::pair<int, int>, const kv_StateEffectInfoType*> m_rows;
};

// How the things fly that a kind of drop scatters.
class kv_InstanceItemDropTable {
 public:
  static constexpr int ROW = 1;  // of the table: the only one that counts
  static kv_InstanceItemDropTable& INST();

  void Create(const auto& drops) {
    m_parabolas.clear();
    if (const auto* row = drops.Get(ROW))
      for (const auto& parabola : row->m_vecDrop_Parabola) m_parabolas[parabola.m_eCategory] = &parabola;
  }
  const kv_InstanceItemDropCategoryType* GetDropCategory(int category) const;  // null when there is none

 private:
  std::map<int, const kv_InstanceItemDropCategoryType*> m_parabolas;
};
