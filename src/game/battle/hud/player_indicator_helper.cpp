/*
 * Lends a fixed set of indicators to users other than the player. The first m_nStack entries of
 * m_vecPlayerIndicator are lent and the rest are free; Push, Pop and free keep it so. Around a
 * portal, Telport_PopAllUserEntity takes them all back, and TeleportAllUserEntityPush lends them
 * anew to the users noted by PushPortalMoveEntity, with the numbers noted by
 * InsertUserNameHeadNum.
 */
#include "game/battle/hud/player_indicator_helper.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "game/actors/players/net_user.h"
#include "game/battle/hud/player_indication.h"
#include "game/battle/step_mission_play.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

namespace {

bool isPlayer(const kv_IEntity& user) { return user.ID() == kv_UserDB::UserStatusModel().UID(); }

}  // namespace

PlayerIndicatorHelper::PlayerIndicatorHelper() {
  if (!inst) inst = this;
  for (int i = 0; i < kv_ConstVars::PLAYERINDICATORHELPER_MAX_PLAYER; ++i) {
    const auto layer = kv_UIMgr::INST->DontDestoryCreateUI_Immediately(
        kv_ConstVars::PLAYERINDICATOR_RES_TEMPLATE, makeScreen<PlayerIndication_UI>, UILayerGroup::TOP);
    m_vecPlayerIndicator.push_back(static_cast<PlayerIndication_UI*>(layer.get()));
    m_vecPlayerIndicator.back()->setID(layer->GetID());
  }
}

void PlayerIndicatorHelper::dispose() {
  // The list is emptied before the screens are destroyed, so nothing that runs meanwhile finds one
  // of them in it.
  for (const auto& indicator : std::exchange(m_vecPlayerIndicator, {}))
    if (kv_UIMgr::INST) kv_UIMgr::INST->Destroy(indicator.get());
  m_nStack = 0;
  if (inst == this) inst = nullptr;
  kv_IBase::dispose();
}

// --- Lending ---

bool PlayerIndicatorHelper::Push(Net_CoreEntity* user) {
  if (!user || isPlayer(*user)) return false;
  // Downwards, as free moves the entries above i one place down, and those have been looked at
  // already. Signs whose user has gone are won back on the way, before the test for a free place.
  for (int i = m_nStack; i-- > 0;) {
    const Net_CoreEntity* const held = m_vecPlayerIndicator[std::size_t(i)]->AttatchEntity();
    if (held == user) return true;
    if (!held) free(i);  // its user has gone
  }
  if (std::size_t(m_nStack) == m_vecPlayerIndicator.size()) return false;
  m_vecPlayerIndicator[std::size_t(m_nStack++)]->ActiveUI(user);
  return true;
}

void PlayerIndicatorHelper::Pop() {
  if (m_nStack > 0) m_vecPlayerIndicator[std::size_t(--m_nStack)]->DeactiveUI();
}

void PlayerIndicatorHelper::AllElementPop() {
  while (m_nStack > 0) Pop();
}

void PlayerIndicatorHelper::endMission() {
  AllElementPop();
  m_mapUserNameHeadNum.clear(), m_travellers.clear();
}

void PlayerIndicatorHelper::PopElement(const Net_CoreEntity& user) {
  for (int i = m_nStack; i-- > 0;) {
    const Net_CoreEntity* const held = m_vecPlayerIndicator[std::size_t(i)]->AttatchEntity();
    if (held && held->ID() == user.ID()) free(i);
  }
}

void PlayerIndicatorHelper::free(int index) {
  const auto freed = m_vecPlayerIndicator.begin() + index;
  // With A B C D lent, free(1) turns them to A C D B; Pop then takes back B, and three stay lent
  // in their order.
  std::rotate(freed, freed + 1, m_vecPlayerIndicator.begin() + m_nStack);
  Pop();
}

// --- Portals ---

void PlayerIndicatorHelper::InsertUserNameHeadNum(const Net_CoreEntity& user) {
  // try_emplace keeps the number first noted for a name until it is extracted or cleared.
  m_mapUserNameHeadNum.try_emplace(user.Name(), user.m_nHeadNum);
}

void PlayerIndicatorHelper::PushPortalMoveEntity(const Net_CoreEntity& user) {
  if (!isPlayer(user)) m_travellers.insert(user.ID());
}

void PlayerIndicatorHelper::Telport_PopAllUserEntity() {
  AllElementPop();
  m_bTeleport = true;
}

void PlayerIndicatorHelper::TeleportAllUserEntityPush() {
  // Does nothing unless Telport_PopAllUserEntity came before, and clears its mark.
  if (!std::exchange(m_bTeleport, false)) return;
  if (Step_MissionPlay* const mission = Step_MissionPlay::running()) mission->party().SetUserHeadUpNumber();
  kv_EntityFactory* const registry = kv_EntityFactory::Running();
  if (!registry) return;
  registry->ForEach_All([this](kv_IEntity& entity) {
    auto* const user = dynamic_cast<Net_User*>(&entity);
    if (!user || isPlayer(*user) || !m_travellers.contains(user->ID())) return true;
    // Comes after the party's numbering above, so that a noted number is set last. extract removes
    // the entry, and the next _setPlayerNum notes the number anew.
    if (const auto known = m_mapUserNameHeadNum.extract(user->Name())) user->SetHeadUpUserNumber(known.mapped());
    Push(user);
    return true;
  });
}
