/*
 * Gives a server-driven actor the looks, stats and manners of a monster row, and handles the one
 * that a Defence mission is about. For that one, Create() adds an indicator and listens to the
 * actor's own hit point events; a change goes through UpdateMissionTargetIndicatorGage() to the
 * gauge, and RenderGUI() draws it. For other monsters the indicator stays null, which its users
 * test. Create() has to succeed first, as methods such as isTargetable() rely on the row.
 */
#include "game/actors/net_monster.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/actors/display/noti_effect.h"
#include "game/actors/entities/mouse_pointer_helper.h"
#include "game/actors/marks/mission_target_indicator.h"
#include "game/actors/skills/skill_manager.h"
#include "game/scenes/place.h"
#include "model/model.h"
#include "render/render_stacks.h"
#include "resource/resource_helper.h"
#include "world/actors/status_helper.h"
#include "world/states/core_fsm_mgr.h"

using Stat = kv_EStatsBasic;

namespace {

// The base is constructed before Create() can refuse a missing row, so null has to give a name
// too.
std::string nameOf(const kv_MonsterExInfoType* row) {
  return row ? kv_TextL10N::INST().Get(std::uint32_t(row->m_nName_TID)) : "";
}

}  // namespace

Net_Monster::Net_Monster(std::uint32_t id, int cid, int entityType, int level, int alliance, int aiPatternCid,
                         int spawnGrade)
    : Net_CoreEntity(id, cid, entityType, alliance, nameOf(kv_DataFactory::Monster().Get(cid))),
      m_info(kv_DataFactory::Monster().Get(cid)),
      m_eMonsterSpawnGrade(spawnGrade),
      m_nLevel(level),
      m_eAIPatternCID(aiPatternCid) {}

Net_Monster::~Net_Monster() = default;

kv_Parameter Net_Monster::CreateStats() {
  kv_Parameter stats = Net_CoreEntity::CreateStats();
  qd_StatusHelper::InitialUpdateMonsterInfo(*this, m_info, m_nLevel, stats);
  return stats;
}

bool Net_Monster::Create() {
  // The row is tested before the base call, which may already use it through overrides such as
  // CreateStats().
  if (!m_info || !Net_CoreEntity::Create()) return false;
  SkillManager().SkillSlot().ActivateSkill(0);
  setVisible(m_info->m_Visible);
  m_isColChecking = false;
  SetDefType(m_info->m_Basic_Battle.m_eBasic_Def_Type);
  m_attackLevelIncrease = m_info->m_LevelUp_Info.m_nLevel_Up_Attack;
  m_defenceLevelIncrease = m_info->m_LevelUp_Info.m_nLevel_Up_Defence;
  // A monster has one constant for both attack and defence, where a class row keeps two.
  m_attackClassConstant = m_defenceClassConstant = m_info->m_fGrade_Constant;
  tint(m_info->m_Resource_Info.m_ColorMatrix);
  setCharActCid(m_info->m_cidActCID);

  if (isToBeDefended()) {
    m_MissionTargetIndicator = std::make_unique<MissionTargetIndicator>();
    SetShowHeadUpGauge(false);  // it would stand in the same place
    // It listens to itself, so that a hit, a heal and a new maximum move the gauge by the same
    // way.
    addEventListener<&Net_Monster::onHitPointsChanged>(kv_EventType_NetEntity::UPDATE_DAMAGE_HP, this);
  }
  return true;
}

void Net_Monster::dispose() {
  // Dropped before the base tells the listeners, so an event during disposal finds no gauge to
  // set.
  m_MissionTargetIndicator = nullptr;
  Net_CoreEntity::dispose();
}

void Net_Monster::onDress() {
  Net_CoreEntity::onDress();
  if (const std::string& path = m_info->m_EquipResource.m_Equip_File; qd_ResourceHelper::IsValidResource(path))
    TryToEquipFile(path);
}

void Net_Monster::RegistCaching() {
  Net_CoreEntity::RegistCaching();
  if (!kv_EffectMgr::INST) return;
  kv_EffectMgr::INST->RegistFromKey(kv_ConstVars::MONSTER_EFFECT_FLICK01);
  kv_EffectMgr::INST->RegistFromKey(kv_ConstVars::MONSTER_EFFECT_FLICK02);
}

// --- Fighting ---

bool Net_Monster::isTargetable() const { return m_info->m_Targeting; }

bool Net_Monster::CheckEnemy(const kv_ICoreActor& other) const {
  const kv_TargetingInfoType* cell = kv_AllianceTable::INST().Find(Alliance(), other.Alliance());
  return cell && cell->m_bTarget;
}

bool Net_Monster::CanPicking(kv_Point screen, const kv_IGeometryWorld& world) {
  if (!IsAlive() || !isTargetable()) return false;
  const bool isHit = Net_CoreEntity::CanPicking(screen, world);
  // The pointer hears of a miss as well as a hit, but a dead or untargetable monster returns
  // before this.
  qd_MousePointerHelper::ChangeWithEntityPicking(this, kv_eMousePointerType::BATTLE, isHit);
  return isHit;
}

void Net_Monster::OnEnteringCall() {
  Net_CoreEntity::OnEnteringCall();
  // Without an APPEAR animation for the present direction the state is not asked for. At 800 of
  // 800 HP it is, at 799 not.
  const bool canAppear = IsModelReady() && Model()->Has(kv_FsmType::MakeAnimationType(kv_FsmType::APPEAR, 0), DIR());
  if (canAppear && FSM() && Stats().Get(Stat::HP) == Stats().Get(Stat::MAXHP))
    FSM()->TryChangeState(kv_FsmType::APPEAR);
}

void Net_Monster::BeginBattle() {
  Net_CoreEntity::BeginBattle();
  if (IsAlive()) NotiEffect::Show(ID(), kv_ConstVars::NOTIEFFECT_DETECT_ENEMY);
}

void Net_Monster::OnDie(int actionKey, std::uint32_t attackerId, bool byOwnSkill) {
  // The base call may lead to disposal, and the indicator is read after it.
  const kv_Ref held(this);
  Net_CoreEntity::OnDie(actionKey, attackerId, byOwnSkill);
  if (m_MissionTargetIndicator) m_MissionTargetIndicator->hide();
}

// --- The indicator ---

bool Net_Monster::isToBeDefended() const {
  const GamePlace* place = GamePlace::running();
  const kv_MissionExInfoType* mission = place ? place->DoingMissionInfo() : nullptr;
  // Compared by row, not by actor: each monster of that CID in the mission gets an indicator.
  return mission && mission->m_eMissionType == MissionType::Defence && mission->m_Control.m_cidFail_TargetCID == CID();
}

void Net_Monster::onHitPointsChanged() {
  UpdateMissionTargetIndicatorGage(Stats().GetFloat(Stat::HP), Stats().GetFloat(Stat::MAXHP));
}

void Net_Monster::UpdateMissionTargetIndicatorGage(double hp, double hpMax) {
  // 300 of 1200 gives 0.25. A maximum of 0 gives 0 instead of a division by zero, and that hides
  // the gauge for good.
  if (m_MissionTargetIndicator) m_MissionTargetIndicator->setGauge(hpMax > 0 ? hp / hpMax : 0);
}

// --- Drawing ---

void Net_Monster::RenderGUI(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  Net_CoreEntity::RenderGUI(renderer, args);
  if (!m_MissionTargetIndicator || !Visible() || !IsModelReady() || kv_Vars::MonsterOff) return;
  // The sign stands at the box's y counted from the actor's place: with 400 on the screen and a
  // box y of -120, at 280.
  m_MissionTargetIndicator->render(renderer, {ScreenPosition().x, ScreenPosition().y + ViewAABB()->y});
}

void Net_Monster::ApplyAmbientColor() {
  if (kv_EngineINST) kv_EngineINST->ApplyAmbientColor(kv_CoreEngine::AMBIENT_MONSTERS, kv_ColorStack::Current());
}

void Net_Monster::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!kv_Vars::MonsterOff) Net_CoreEntity::InRender(renderer, args);
}

void Net_Monster::RenderShadowCall(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!m_info->m_Prop) Net_CoreEntity::RenderShadowCall(renderer, args);
}
