/*
 * Builds monsters, fellows, totems and users from ids and, where one is given, a server's record.
 * The usual path is to make the entity, copy the record's stats, speed and position into it, find
 * its model through the data tables and start the load. Both kinds of user go through one template
 * and differ in entity class, model file and guild name. The result of Load() is not passed on, so
 * a returned entity is no proof that its model will appear.
 */
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/net_fellow.h"
#include "game/actors/net_monster.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/actors/totem_entity.h"
#include "protocol/records/battle_records.h"
#include "protocol/records/item_records.h"
#include "world/actors/equip_item_status.h"
#include "world/actors/status_helper.h"
#include "world/entities/entity_helper.h"

// The share of ActorCreateHelper that makes those whom a server drives.
namespace ActorCreateHelper {

namespace {

void setOut(kv_ActorEntity& actor, const CActorBasicData& record) {
  actor.setSpeed(record.m_nMoveSpeed);
  actor.ResetPosFromPoint(record.m_vPos);
}

using ModelFile = std::string kv_ModelResourceType::*;

// The file is a pointer to member, so one body can read either the full or the simple model from
// the row it finds. The guild pack is empty for Net_User and one string for Metro_User, and it
// goes last among the constructor's arguments.
template <class User, class... Guild>
kv_Ref<User> createUser(ModelFile file, std::uint32_t uid, int characterCid, int classCid, int level, int classLevel,
                        int gender, std::string name, const CUserData* record, const Equipment* equipment,
                        Guild... guild) {
  const auto user =
      kv_MakeEntity<User>(uid, characterCid, classCid, level, classLevel, gender, std::move(name), std::move(guild)...);
  if (!user) return nullptr;
  if (record) {
    qd_StatusHelper::CopyStatsFrom_UserData(*record, user->Stats());
    setOut(*user, record->m_ActorBasicInfo);
  }
  // Read back from the stats instead of taken from classCid, so that whatever class a record has
  // put there decides the model. The gender still comes from the argument.
  const int classOfStats = user->Stats().GetInt(kv_EStatsBasic::CLASS_TYPE);
  const auto* const look = qd_EntityHelper::FindClassResourceInfo(kv_DataFactory::Class().Get(classOfStats), gender);
  // A user without a look is still returned, with its stats and position but with neither
  // equipment nor model.
  if (!look) return user;
  // Both sides are optional: the caller may have no equipment to give, and the actor may have no
  // status to hold it.
  if (equipment && user->EquipItemStatus()) user->EquipItemStatus()->InitFromEquipItemData(*equipment);
  user->Load(look->m_ModelResource.*file);
  // Settled at compile time, so other user classes need not have a PreloadDragonForm() at all.
  if constexpr (std::is_same_v<User, Net_User>) user->PreloadDragonForm();
  return user;
}

}  // namespace

kv_Ref<Net_Monster> CreateMonster(std::uint32_t uid, int monsterCid, int level, int alliance, int spawnGrade,
                                  const CMonsterData* record) {
  const auto monster = kv_MakeEntity<Net_Monster>(uid, monsterCid, EntityType::MONSTER, level, alliance, 0, spawnGrade);
  if (!monster) return nullptr;
  if (record) {
    qd_StatusHelper::CopyStatsFrom_ActorBasicData(record->m_ActorBasicInfo, monster->Stats());
    setOut(*monster, record->m_ActorBasicInfo);
  }
  const kv_ModelResourceType& look = monster->Info()->m_Resource_Info;
  monster->setVisibleShadow(look.m_Display_Shadow);
  monster->Load(look.m_Resource_BinFile);
  return monster;
}

kv_Ref<Net_Fellow> CreateFellow(std::uint32_t fellowUid, std::uint32_t uid, int fellowCid, int classCid, int level,
                                int classLevel, const CUserData* record) {
  const auto fellow = kv_MakeEntity<Net_Fellow>(fellowUid, uid, fellowCid, classCid, EntityType::FELLOW, level,
                                                classLevel, AllianceType::Blue);
  if (!fellow) return nullptr;
  if (record) {
    qd_StatusHelper::CopyStatsFrom_UserData(*record, fellow->Stats());
    setOut(*fellow, record->m_ActorBasicInfo);
  }
  // The gender is that of the fellow's own row, not a parameter as with users. When no look
  // matches, the fellow is returned without a load.
  if (const auto* look = qd_EntityHelper::FindClassResourceInfo(fellow->ClassInfo(), fellow->Info()->m_eFellow_Gender))
    fellow->Load(look->m_ModelResource.m_Resource_BinFile);
  return fellow;
}

kv_Ref<TotemEntity> CreateTotem(std::uint32_t uid, int totemCid) {
  // Asked first, so that an unknown totem costs no entity.
  if (!kv_DataFactory::TotemInfo().Get(totemCid)) return nullptr;
  const auto totem = kv_MakeEntity<TotemEntity>(uid, totemCid, EntityType::TOTEM, AllianceType::PC, "totem");
  if (!totem) return nullptr;
  // The path below is asked of the totem itself, after it has been given its data.
  totem->SetTotemData(totemCid);
  totem->Load(totem->GetResPath());
  return totem;
}

kv_Ref<Net_User> CreateUser(std::uint32_t uid, int characterCid, int classCid, int level, int classLevel, int gender,
                            std::string name, const CUserData* record, const Equipment* equipment) {
  return createUser<Net_User>(&kv_ModelResourceType::m_Resource_BinFile, uid, characterCid, classCid, level, classLevel,
                              gender, std::move(name), record, equipment);
}

// Takes the simple model file where CreateUser() takes the full one. The guild name comes from the
// record, and is empty without one.
kv_Ref<Metro_User> CreateUserMetro(std::uint32_t uid, int characterCid, int classCid, int level, int classLevel,
                                   int gender, std::string name, const CUserData* record, const Equipment* equipment) {
  return createUser<Metro_User>(&kv_ModelResourceType::m_Simple_BinFile, uid, characterCid, classCid, level, classLevel,
                                gender, std::move(name), record, equipment,
                                record ? record->m_wstrGuildName : std::string());
}

}  // namespace ActorCreateHelper
