#pragma once

#include <fstream>
#include <functional>
#include <random>

#include "base/events/event_helper.h"
#include "base/events/event_schedule.h"
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "files/domain.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "platform/clock.h"
#include "protocol/network_util.h"
#include "support/sample_tables.h"
#include "support/stages/grids.h"
#include "vserver/actors/monster.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/virtual_server.h"
#include "world/entities/server_uid.h"
#include "world/maps/entity_layers.h"
#include "world/states/fsm_message.h"

// The id of a row of the sample: idOf<SkillCID>("cleave"). Throws for a key that the table lacks.
template <class Cid>
int idOf(std::string_view key) {
  const int id = Cid::names().value(key);
  if (id <= 0) throw std::logic_error("the sample has no row " + std::string(key));
  return id;
}

// The virtual server on the sample's tables, with a clock that stands still and seeded dice. It has no window and no
// kv_UserDB. Tests use BattleStage, which also listens; benchmarks use this.
class BattleGround {
 public:
  static constexpr std::uint32_t PLAYER = 0x10000100;
  static constexpr int STEP_MS = 16, NORMAL_REWARDS = 2, BOSS_REWARDS = 1;
  static constexpr const char* ARENA = "bridge_at_dusk";  // the mission that makeArena() takes over

  explicit BattleGround(unsigned seed = 1) {
    loadSampleTables();
    m_clock.emplace();
    qd_TimeHelper::reset();
    vs_UIDUtil::reset();
    dice.seed(seed);
    platform::setRandom([] { return dice() * 0x1p-32; });
    m_schedules = kv_Make<kv_EventScheduleMgr>();
  }
  ~BattleGround() {
    vs_VirtualServer::reset();
    kv_NetworkUtil::reset();
    m_schedules->dispose();
    fsm_Dispatcher::reset();
    qd_EventHelper::reset();
    platform::setRandom(nullptr);
    for (; !m_undo.empty(); m_undo.pop_back()) m_undo.back()();
    kv_DOMAIN::SetFolders(forgedSample(), "");
  }

  // A man of a class, without items. His fellows have his level.
  static vs_Party party(int level = 1, std::initializer_list<std::string_view> fellows = {},
                        const std::string& classKey = "swordsman", std::uint32_t uid = PLAYER) {
    vs_Party party;
    party.login.m_UserBasicInfo = {.m_ActorBasicInfo = {.m_cid = idOf<PCCID>("pc_" + classKey), .m_uid = uid},
                                   .m_nClass = idOf<ClassCID>(classKey),
                                   .m_sClassLevel = 1 + level / 3,
                                   .m_sLevel = level,
                                   .m_sGender = GenderType::Male,
                                   .m_wstrUserName = "Pip",
                                   .m_sDragonLv = 1,
                                   .m_sDragonTier = 1};
    party.login.m_StatusInfo.m_sMaxLimitPoint = 300;
    if (fellows.size() > 0) party.formation.emplace();
    for (const std::string_view key : fellows) {
      const int cid = idOf<FellowCID>(key);
      party.formation->push_back({.m_FellowUID = std::uint32_t(party.formation->size() + 1),
                                  .m_FellowCID = cid,
                                  .m_ClassCID = kv_DataFactory::Fellow().Get(cid)->m_cidFellow_Basic_Class,
                                  .m_sLevel = level,
                                  .m_sClassLevel = 1 + level / 3});
    }
    return party;
  }

  static void arm(vs_Party& party, std::string_view weapon) {
    const auto item = kv_Make<kv_EquipItemBase>(idOf<ItemCID>(weapon), 1, 1, PLAYER);
    item->InitItem();
    item->setSharpness(1);
    party.items[ItemEquipSlotType::Weapon] = item;
  }

  // A row of a table, to be changed until this ends: edit(kv_DataFactory::Skill().Get(id)).m_nCasting_Time = 0.
  template <class Row>
  Row& edit(const Row* row) {
    Row& changeable = const_cast<Row&>(*row);
    m_undo.push_back([&changeable, before = changeable] { changeable = before; });
    return changeable;
  }

  // Writes a map whose destination 0 is at `start`, and gives its path. Spawners go into the layers beforehand.
  std::string writeMap(const std::string& name, const kv_CollisionGrid& grid, kv_Point start,
                       kv_MapEntityLayerPack layers = {}) {
    auto& destinations = layers.Get(kv_MapEntityLayerPack::DESTINATIONS)->m_list;
    kv_MapEntityInfo& entry =
        **destinations.insert(destinations.begin(), kv_MapEntityInfo::make(EntityType::DESTINATION, 0));
    entry.m_PosX = int(start.x), entry.m_PosY = int(start.y);
    kv_MapFile map;
    map.size = {grid.Width(), grid.Height()};
    map.entityLayerPath = name + ".entities", map.collisionPath = name + ".collision";
    writeFile(map.entityLayerPath, layers.toBinary().value());
    writeFile(map.collisionPath, grid.toBinary());
    writeFile(name + ".map", map.toBinary().value());
    return name + ".map";
  }
  void writeFile(const std::string& key, const std::string& bytes) {
    std::ofstream(m_files.path() + "/" + key, std::ios::binary) << bytes;
    kv_DOMAIN::SetFolders(forgedSample(), m_files.path());
  }

  // From now on ARENA is one sector with this map, no monsters, and no way to win.
  void makeArena(const kv_CollisionGrid& grid = kv_CollisionGrid({2048, 1024}), kv_Point start = {500, 500}) {
    kv_MissionExInfoType& mission = edit(kv_DataFactory::MissionEx().Get(idOf<MissionCID>(ARENA)));
    mission.m_Control = {};
    mission.m_FellowAI_Info = {};
    kv_ZoneExInfoType& zone = edit(kv_DataFactory::ZoneEx().Get(mission.m_cidZone));
    zone.m_nStart_SectorIndex = zone.m_nStart_DestinationIndex = 0;
    zone.m_vecZoneSector = {{.m_Resource = writeMap("arena", grid, start)}};
  }

  bool create(std::string_view mission, vs_Party party) {  // at the difficulty of its row
    const auto& row = *kv_DataFactory::MissionEx().Get(idOf<MissionCID>(mission));
    return server().CreateFromMission(row.m_cidKey, NORMAL_REWARDS, BOSS_REWARDS, row.m_eDifficulty, std::move(party));
  }

  vs_Monster& addMonster(std::string_view key, int x, int y, int level = 1, int alliance = AllianceType::Red) {
    const auto monster = qdvs_EntityHelper::CreateMonster(0, idOf<MonsterCID>(key), level, alliance, 0,
                                                          MonsterSpawnGradeType::Normal, x, y, 1, 0, 0);
    server().EntityFactory()->Register(monster, true);
    return *monster;
  }

  // What a frame does for the server.
  void frame(int ms = STEP_MS) {
    m_clock->advance(ms);
    qd_EventHelper::ForceFlush();
    m_schedules->Update(ms * qd_TimeHelper::GetTimeScale() / 1000);
    server().Loop();
    qd_EventHelper::ForceFlush();
  }

  static vs_VirtualServer& server() { return vs_VirtualServer::INST(); }
  static vs_User& player() { return *server().Player(); }

  static inline std::mt19937 dice;

 private:
  FreshFolder m_files;
  std::optional<platform::TestClock> m_clock;
  kv_Ref<kv_EventScheduleMgr> m_schedules;
  std::vector<std::function<void()>> m_undo;
};
