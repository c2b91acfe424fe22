/*
 * Builds the entities of the home town from table rows and ids. Buildings are set up step by step,
 * while the others pass through withModel once their row is found. Townspeople also need a free
 * place, which is drawn at random and remembered here until the NPC is gone or the places are
 * cleared.
 */
#include "game/town/entities/town_entities.h"

#include <map>

#include "base/maths/math_helper.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/building_tables.h"
#include "game/actors/entities/entity_making.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/home_props.h"
#include "rules/decorations.h"

namespace ActorCreateHelper {

namespace {

// Weak references let a place fall free by itself when its NPC no longer exists. The map is never
// destroyed, so nothing depends on the order of destruction at exit.
auto& takenPlaces = *new std::map<std::size_t, kv_Weak<Home_Npc>>;  // and who has taken them

}  // namespace

kv_Ref<Home_Building> CreateBuildingProp(std::uint32_t uid, int buildingCid, const kv_Vector3D& position,
                                         int buildingLevelCid, int buildLevel, std::uint32_t mode,
                                         bool playAttachEffect) {
  const auto building = kv_MakeEntity<Home_Building>(orFresh(uid, EntityType::BUILDINGLEVEL_PROP), buildingCid);
  building->SetInfo(buildingLevelCid, playAttachEffect);
  building->SetLevelUp(buildLevel);
  building->ChangeMode(mode);
  building->ResetPosFromPoint({position.x, position.y});
  return building;
}

kv_Ref<Home_DecoProp> CreateHomeDecoProp(std::uint32_t uid, int cid, const kv_Vector3D& position, IdForm form) {
  // Either form ends with both ids: an item id leads to its prop for the model, a prop id leads
  // back to its item for the content id.
  const kv_ItemBaseInfoType* const item = form == eITEMCID ? kv_DataFactory::ItemBaseInfo().Get(cid) : nullptr;
  if (form == eITEMCID && !item) return nullptr;
  const kv_PropInfoType* const prop = kv_DataFactory::Prop().Get(item ? kv_PropOfItem(*item) : cid);
  if (!prop) return nullptr;
  return withModel<Home_DecoProp>(prop->m_Prop_Resource, position, orFresh(uid, EntityType::DECO_PROP),
                                  item ? cid : kv_ItemOfProp(*prop));
}

kv_Ref<Home_GarbageProp> CreateGarbageProp(std::uint32_t uid, int propCid, const kv_Vector3D& position,
                                           double scaling) {
  const kv_PropInfoType* const prop = kv_DataFactory::Prop().Get(propCid);
  if (!prop) return nullptr;
  return withModel<Home_GarbageProp>(prop->m_Prop_Resource, position, orFresh(uid, EntityType::PROP), propCid, scaling);
}

kv_Ref<Home_Npc> CreateHomeNpc(std::uint32_t uid, int npcCid) {
  const kv_NPCInfoType* const row = kv_DataFactory::NPC().Get(npcCid);
  const std::vector<kv_Point>& places = kv_ConstantTable::INST().m_HomeTownNPCPos;
  std::vector<std::size_t> free;
  for (std::size_t place = 0; place < places.size(); ++place)
    if (!takenPlaces[place].lock()) free.push_back(place);
  if (!row || free.empty()) return nullptr;

  // The check above guarantees at least one entry, so the upper bound is never negative. With
  // places 0 to 3 and 1 taken, free is 0, 2, 3; drawing index 1 gives place 2.
  const std::size_t place = free[std::size_t(qd_MathHelper::RandomRangeInt(0, int(free.size()) - 1))];
  const auto npc = withModel<Home_Npc>(row->m_NPC_Resource, {places[place].x, places[place].y, 0},
                                       orFresh(uid, EntityType::NPC), npcCid);
  if (!npc) return nullptr;
  // Noted only after the NPC exists, so a failed creation uses up no place.
  takenPlaces[place] = npc.get();
  return npc;
}

void FreeHomeNpcPlaces() { takenPlaces.clear(); }

}  // namespace ActorCreateHelper
