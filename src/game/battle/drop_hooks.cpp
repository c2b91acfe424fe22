// What the server says of dropped items. They fly out of a fighter when the blow lands that has knocked them out.

#include <algorithm>

#include "base/maths/math_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/derived_tables.h"
#include "data/tables/items/instance_item_tables.h"
#include "game/actors/entities/screen_coord_entity.h"
#include "game/actors/players/net_player.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/actors/props/instant_prop_factory.h"
#include "game/battle/entity_hooks.h"
#include "game/places/step_core_running.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "world/action_events/battle_event_helper.h"

namespace SOCKET_ENTITY {
namespace {

using Type = kv_InstantEntityType;
using Blow = std::optional<HitPointQueue::Blow>;

constexpr double BODY_HEIGHT = -40;  // where a healing item reaches the player

// The player, if the drop is for it or its partner: what is for others is not shown.
Net_Player* claimantOf(std::uint32_t attackerId) {
  // Besides the player this vouches for the scene's prop manager and prop factory, so that callers
  // can use both without asking again. A drop for the partner is returned as the player's own,
  // since the player is the one the items are shown to.
  const Step_CoreRunning* scene = Step_CoreRunning::running();
  auto* player = scene ? dynamic_cast<Net_Player*>(scene->Player()) : nullptr;
  if (!player || !scene->InstantEntityMgr() || !scene->InstantPropFactory()) return nullptr;
  const Net_User* partner = player->GetPartnerAsNetUser();
  return player->ID() == attackerId || (partner && partner->ID() == attackerId) ? player : nullptr;
}

// At once, unless the blow has yet to land.
void whenItLands(const Net_CoreEntity& dropper, const Blow& blow, kv_Call<> drop) {
  // Without a blow the drop runs before this returns. Otherwise it hangs as a RESULT event on the
  // causer's action, and may run much later, when the scene or the dropper is gone; that is why
  // the callbacks below look everything up again.
  if (!blow) return drop();
  kv_BattleEventHelper::AddEvent(nullptr, blow->causerId, blow->actionKey, dropper.ID(), kv_ActionPriority::RESULT,
                                 true, [drop = std::move(drop)] { drop(); });
  Actor_CoreEntity::endUnlessPlayed(blow->causerId, blow->actionKey);
}

void throwItems(const Step_CoreRunning& scene, const CInstanceItemExData& items, std::uint32_t dropperId,
                Net_Player& player) {
  // A group without a row throws nothing, and is not registered as unseen either.
  if (!kv_DataFactory::InstanceItemGroupInfo().Get(items.m_ItemGroupCID)) return;
  InstantEntityManager& props = *scene.InstantEntityMgr();
  const bool isLP = isLimitPointGroup(items.m_ItemGroupCID);
  // Limit points fly to a target on the screen, without an offset. The others fly to the player,
  // at the height of its body.
  kv_CoreEntity* const target = isLP ? static_cast<kv_CoreEntity*>(scene.ScreenTargetEntity()) : &player;
  // A negative count becomes 0, and a huge one is cut to MOST_UNSEEN, which also bounds what is
  // left for the unseen part.
  int left = std::clamp(items.m_nCount, 0, InstantEntityManager::MOST_UNSEEN);
  // When the dropper no longer exists there is nobody for the items to fly out of, so none is
  // shown and all of them go to the unseen ones.
  const int shown = InstantEntityManager::IsExist(dropperId) ? kv_ConstVars::INSTANTMGR_COUNT_VISIBLE_ONCE : 0;
  // Each item shown is taken off the rest. Of 10 items with a limit of 4, 4 fly and 6 are
  // registered as unseen; if the manager has room for only 2 more, it is 2 and 8.
  for (int seen = 0; left > 0 && seen < shown && props.IsValidVisibleCount(); ++seen, --left) {
    const auto prop =
        scene.InstantPropFactory()->Allocate(items.m_ItemGroupCID, Type::E_INSTANTITEM, kv_InstantPropFactory::NEAREST,
                                             kv_InstantPropFactory::FARTHEST, dropperId, player.ID());
    props.RegistInstancePropEntity(items.m_ItemGroupCID, player.ID(), prop, target, {0, 0, isLP ? 0 : BODY_HEIGHT});
  }
  props.RegistUnseen(items.m_ItemGroupCID, player.ID(), left);
}

void aim(kv_InstantPropFactory& factory, const Net_CoreEntity* dropper, std::uint32_t strikerId, int dropType) {
  const Net_CoreEntity* striker = Net_CoreEntity::GetInRunning(strikerId);
  const auto* const row = kv_InstanceItemDropTable::INST().GetDropCategory(dropType);
  // A drop type without a row uses the default values of the row type.
  const auto curve = row ? *row : kv_InstanceItemDropCategoryType();
  // The vector points from the dropper to the striker. It is zero when either of them is gone, and
  // the factory is still set up.
  const kv_Vector3D from = dropper && striker ? striker->CurPos() - dropper->CurPos() : kv_Vector3D{};
  using qd_MathHelper::ConvDeg2Rad;
  factory.InitFactory(from, -ConvDeg2Rad(curve.m_nElevation), ConvDeg2Rad(curve.m_nFan), 1.2);
}

void Recv_INSTANCEITEMEX_NOTIFY(const CPacket_INSTANCEITEMEX_NOTIFY& notice) {
  const kv_Ref dropper = Net_CoreEntity::GetInRunning(notice.m_ActorUID);
  Net_Player* const player = claimantOf(notice.m_AttackerUID);
  if (!dropper || !player) return;
  const Blow blow = dropper->pendingHits().lastBlow(notice.m_nActionKey);
  // The causer of the pending blow goes before the attacker of the notice, so that the items are
  // aimed by the one whose hit is seen to land.
  const std::uint32_t strikerId = blow ? blow->causerId : notice.m_AttackerUID;
  // The notice is captured by value, as the callback may outlive the packet. The dropper is
  // captured by its id only, and looked up anew.
  whenItLands(*dropper, blow, {player, [notice, strikerId, player] {
                                 const Step_CoreRunning* scene = Step_CoreRunning::running();
                                 if (!scene || scene->Player() != player) return;
                                 // The factory belongs to the scene and keeps one aim, so it is
                                 // set right before the throws, once for all the item groups of
                                 // this notice.
                                 aim(*scene->InstantPropFactory(), Net_CoreEntity::GetInRunning(notice.m_ActorUID),
                                     strikerId, notice.m_sDropType);
                                 for (const CInstanceItemExData& items : notice.m_InstanceItemListVec)
                                   throwItems(*scene, items, notice.m_ActorUID, *player);
                               }});
}

// Its notice names no blow, and comes with a kill.
void Recv_REWARDBOX_NOTIFY(const CPacket_REWARDBOX_NOTIFY& notice) {
  const kv_Ref dropper = Net_CoreEntity::GetInRunning(notice.m_ActorUID);
  Net_Player* const player = claimantOf(notice.m_AttackerUID);
  if (!dropper || !player) return;
  // Without an action key to search for, the last of all pending blows is taken.
  whenItLands(*dropper, dropper->pendingHits().lastBlow(),
              {player, [dropperId = notice.m_ActorUID, player] {
                 const Step_CoreRunning* scene = Step_CoreRunning::running();
                 const int group = InstanceItemGroupCID::names().value("reward_box");
                 if (!scene || scene->Player() != player || !InstantEntityManager::IsExist(dropperId) ||
                     !scene->InstantEntityMgr()->IsValidVisibleCount() ||
                     !kv_DataFactory::InstanceItemGroupInfo().Get(group))
                   return;
                 // Unlike items, the box gets 0 for both distances and no target to fly to. If
                 // there is no room for another visible prop it is left out, not counted as
                 // unseen.
                 const auto box =
                     scene->InstantPropFactory()->Allocate(group, Type::E_REWARDBOX, 0, 0, dropperId, player->ID());
                 if (box) scene->InstantEntityMgr()->RegistInstancePropEntity(group, player->ID(), box);
               }});
}

void Recv_INSTANCE_ITEM_RES(const CPacket_INSTANCE_ITEM_RES& answer) {
  const Step_CoreRunning* scene = Step_CoreRunning::running();
  // Only a refusal matters here; a success needs no further step.
  if (answer.m_sErrorCode == 0 || !scene || !scene->Player() || !scene->InstantEntityMgr()) return;
  scene->InstantEntityMgr()->RecvRefusal(scene->Player()->ID());
}

}  // namespace

void registerDropHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_INSTANCEITEMEX_NOTIFY, Recv_REWARDBOX_NOTIFY, Recv_INSTANCE_ITEM_RES);
}

}  // namespace SOCKET_ENTITY
