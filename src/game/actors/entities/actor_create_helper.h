#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/maths/geometry.h"
#include "data/record.h"
#include "objects/ref.h"

class kv_CoreEntity;
class kv_EntityFactory;
class kv_World;
class Metro_User;
class Net_Fellow;
class Net_Monster;
class Net_User;
class TotemEntity;
struct CEquipItemData;
struct CMonsterData;
struct CUserData;
struct kv_MapEntityInfo;

// Makes the entities of a place. Each operation gives nothing when a row is missing or the model cannot begin to load,
// and else an entity that is in no registry and may still be loading. A uid of 0 asks for a fresh local one.
namespace ActorCreateHelper {

using Entity = kv_Ref<kv_CoreEntity>;

// --- The layers of a map. The mask is a kv_ActorBitMask. ---

// For caching, portals stay out of the PortalManager. Whatever fails is passed over.
std::vector<Entity> CreateLocalActorsOnLayer(const kv_World* map, std::uint32_t layer, std::uint32_t bitMask,
                                             bool caching);
void CreateAndRegistLocalActorsOnLayer(const kv_World* map, kv_EntityFactory& registry, std::uint32_t layer,
                                       std::uint32_t bitMask);

Entity CreateLocalNpc(const kv_MapEntityInfo& record);
Entity CreateDecoProp(const kv_MapEntityInfo& record);
Entity CreateMapEffect(const kv_MapEntityInfo& record);
Entity CreateLocalBuilding(const kv_MapEntityInfo& record);
Entity CreatePortal(std::uint32_t uid, int portalCid, const kv_Vector3D& position, int index, bool caching);
Entity CreateSound(std::uint32_t uid, int soundId, const kv_Vector3D& position);

// --- Fighters, under the caller's uid. They come also when their model cannot load. ---

kv_Ref<Net_Monster> CreateMonster(std::uint32_t uid, int monsterCid, int level, int alliance, int spawnGrade,
                                  const CMonsterData* record = nullptr);
kv_Ref<Net_Fellow> CreateFellow(std::uint32_t fellowUid, std::uint32_t uid, int fellowCid, int classCid, int level,
                                int classLevel, const CUserData* record = nullptr);
kv_Ref<TotemEntity> CreateTotem(std::uint32_t uid, int totemCid);

// --- Other users, likewise. A record's class wins over the given one. One of a class or gender without a look has
// neither model nor clothes. ---

using Equipment = kv_List<CEquipItemData>;
kv_Ref<Net_User> CreateUser(std::uint32_t uid, int characterCid, int classCid, int level, int classLevel, int gender,
                            std::string name, const CUserData* record = nullptr, const Equipment* equipment = nullptr);
kv_Ref<Metro_User> CreateUserMetro(std::uint32_t uid, int characterCid, int classCid, int level, int classLevel,
                                   int gender, std::string name, const CUserData* record = nullptr,
                                   const Equipment* equipment = nullptr);

}  // namespace ActorCreateHelper
