/*
 * Lets the player and a partner take turns in the field, and shows the face and hit points of the
 * one who waits. InitFellowSwitchingButton stores the pair, subscribes to both, loads the status
 * display and adds the button. From then on events drive the picture: showWaiting changes the face
 * and the hit points, and showWhetherTheyMay dims or restores the button. Owner is worked out anew
 * at each call from IsMyTurn, so the checks and launches of the skill follow whoever is in the
 * field.
 */
#include "game/battle/hud/fellow_switch_row.h"

#include "data/constants/const_vars.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/players/net_user.h"
#include "game/actors/skills/skill_helper.h"
#include "game/places/step_core_running.h"
#include "render/texture_proxy.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"

namespace {

using Event = kv_EventType_NetEntity;

constexpr int NO_ELEMENT = 7;

}  // namespace

// --- The button ---

void SkillButton_FellowSwitch::RegistCaching() {
  if (ActorCashManager* const cache = ActorCashManager::INST)
    cache->RegistCaching_Skill(kv_ConstVars::FELLOW_SWITCH_SKILL_SHOW_CID);
}

int SkillButton_FellowSwitch::GetValidBMaterialId(int) const {
  // The element plays no part; the answer is the material that the image already has, or -1
  // without an image.
  const auto* const image = FindCustomId<kv_ImageMaterial>("img_bg");
  return image ? image->material() : -1;
}

// --- Building ---

void SkillButtonGroup_FellowSwitching::InitFellowSwitchingButton(Actor_CoreEntity* player, const kv_Content& button,
                                                                 const kv_Content& status) {
  auto* const user = dynamic_cast<Net_User*>(player);
  Net_User* const partner = user ? user->GetPartnerAsNetUser() : nullptr;
  // If one of these is lacking, the row keeps no pair and hears no events, so the later methods
  // must cope with empty references.
  if (!partner || !button || !status || !isMultiMode()) return;
  setOwner(player);
  // Both references must be set before InitParnterStatsHud, which uses them unchecked.
  m_player = user;
  m_partner = partner;
  hearPair(*user, *partner);
  hearStateEffects();

  // The status is loaded only if there is a button, and before the height is read for placing it.
  // In a row 200 high, a button of 80 goes to y 120 and so stands on the lower edge.
  if (const auto made = CreateFellowSwitchingButton(button)) {
    InitParnterStatsHud(status);
    made->MoveTo(0, height() - made->height());
    if (kv_CoreControl* const beside = FindCustomId("group_partner")) beside->MoveTo(0, made->local_y());
    addButton(made);
  }
  request(BM_REFRESH_SKILALL);
  // A transformation that began before the row was built sends no further start event, so its
  // effect on the button is shown here.
  if (user->IsTransformed()) showWhetherTheyMay();
}

void SkillButtonGroup_FellowSwitching::hearPair(Net_User& player, Net_User& partner) {
  using Group = SkillButtonGroup_FellowSwitching;
  hearSkills(player);
  hear<&Group::onPlayerSnapshot>(player, Event::UPDATE_SNAPSHOT, this);
  hear<&Group::onSwitchedToPlayer>(player, Event::FELLOW_SWITCH_TO_PLAYER, this);
  hear<&Group::showWhetherTheyMay>(player, Event::TRANSFORMER_DRAGON_TRANSFORM, this);
  hear<&Group::showWhetherTheyMay>(player, Event::TRANSFORMER_DRAGON_TRANSFORM_END, this);
  hear<&Group::showWhetherTheyMay>(player, Event::DIE_ENTITY, this);
  hear<&Group::showWhetherTheyMay>(player, Event::REVIVE_ENTITY, this);
  hearSkills(partner);
  hear<&Group::onPartnerSnapshot>(partner, Event::UPDATE_SNAPSHOT, this);
  hear<&Group::onSwitchedToPartner>(partner, Event::FELLOW_SWITCH_TO_PARTNER, this);
  hear<&Group::onPartnerDied>(partner, Event::DIE_ENTITY, this);
}

kv_Ref<SkillButtonEx> SkillButtonGroup_FellowSwitching::CreateFellowSwitchingButton(const kv_Content& source) {
  const auto button = kv_ControlFactory::Create<SkillButton_FellowSwitch>();
  if (!prepareButton(*button, source)) return nullptr;
  button->InitSkillInfo(this, kv_ConstVars::FELLOW_SWITCH_SKILL_SHOW_CID, NO_ELEMENT);
  return button;
}

void SkillButtonGroup_FellowSwitching::InitParnterStatsHud(const kv_Content& source) {
  const auto player = m_player.lock(), partner = m_partner.lock();
  Deserialize(source, 0, "reserved://hud_fellow_status");
  inputenable = false;
  // These parts may be missing from the document, which is why each later use tests for null.
  bindOptional("img_partner_hp", m_partnerBar);
  bindOptional("label_partner_hp", m_partnerLabel);
  bindOptional("external_texture_player_snapshot", m_playerFace);
  bindOptional("external_texture_partner_snapshot", m_partnerFace);
  bindOptional("label_die", m_dieLabel);
  for (kv_CoreControl* const quiet :
       std::initializer_list<kv_CoreControl*>{m_partnerLabel.get(), m_playerFace.get(), m_partnerFace.get()})
    if (quiet) quiet->SetInputEnable(false);
  // The events only tell of later changes, so the first faces and the first waiting state are set
  // by hand.
  onPlayerSnapshot(player->Snapshot());
  onPartnerSnapshot(partner->Snapshot());
  showWaiting(!player->IsMyTurn());
}

// --- The skill ---

Actor_CoreEntity* SkillButtonGroup_FellowSwitching::Owner() const {
  // If the player is gone, the partner is the owner; if both are gone, the result is null, and the
  // callers here check for that.
  const auto player = m_player.lock();
  return player && player->IsMyTurn() ? player.get() : m_partner.lock().get();
}

void SkillButtonGroup_FellowSwitching::Update(double elapsed) {
  SkillButtonGroup::Update(elapsed);
  // Only disabled buttons are asked again each frame, so one comes back when its skill can be
  // used, without an event for it.
  for (const auto& button : m_skillBtnList)
    if (button->GetState() == SkillButtonEx::E_STATE_DISABLED) RefreshSkill(button->GetSKillCID());
}

void SkillButtonGroup_FellowSwitching::onClickedSkillButton(int skillCid) {
  // The owner is read at the moment of the click, so the skill is launched under the id of the one
  // then in the field.
  Actor_CoreEntity* const active = IsGone() ? nullptr : Owner();
  if (!active) return;
  request(BM_NETWORK_LOCK);
  kv_SkillHelper::LaunchFellowSwitchSkill(skillCid, active->ID());
}

bool SkillButtonGroup_FellowSwitching::CanUseSkillForEnabled(int skillCid) const {
  const Actor_CoreEntity* const active = Owner();
  return active && canCast(*active, skillCid);
}

// --- Who waits ---

void SkillButtonGroup_FellowSwitching::OnUpdateStatusHP() {
  const auto player = m_player.lock();
  // The reverse of Owner: in the player's turn the partner waits, otherwise the player does.
  const auto waiting = player && player->IsMyTurn() ? m_partner.lock() : player;
  if (waiting) showHitPoints(*waiting, m_partnerLabel.get(), m_partnerBar.get());
}

void SkillButtonGroup_FellowSwitching::onPlayerSnapshot(kv_Ref<kv_IRenderableObject> face) {
  if (m_playerFace) m_playerFace->setExternal_object(face.get());
}

void SkillButtonGroup_FellowSwitching::onPartnerSnapshot(kv_Ref<kv_IRenderableObject> face) {
  if (m_partnerFace) m_partnerFace->setExternal_object(face.get());
}

// isPlayer says who waits, not who fights. If the partner has died and the player is in the field,
// the die label replaces the hit points; while the player waits, the hit points stay.
void SkillButtonGroup_FellowSwitching::showWaiting(bool isPlayer) {
  if (m_playerFace) m_playerFace->SetVisible_NoAnim(isPlayer);
  if (m_partnerFace) m_partnerFace->SetVisible_NoAnim(!isPlayer);
  const bool hasFallen = !isPlayer && m_hasPartnerDied;
  if (m_dieLabel) m_dieLabel->SetVisible_NoAnim(hasFallen);
  if (m_partnerLabel) m_partnerLabel->SetVisible_NoAnim(!hasFallen);  // they stand in the same place
  OnUpdateStatusHP();
}

// --- Whether they may change ---

void SkillButtonGroup_FellowSwitching::onPartnerDied() {
  // Set before the two calls below, since both read it. It is never cleared, so the partner's
  // death closes the change for as long as this row lives.
  m_hasPartnerDied = true;
  showWhetherTheyMay();
  const auto player = m_player.lock();
  showWaiting(player && !player->IsMyTurn());  // who falls in their own turn waits only after the change
}

// The button only looks as if it did not work.
void SkillButtonGroup_FellowSwitching::showWhetherTheyMay() {
  const auto player = m_player.lock();
  const bool active = player && player->IsAlive() && !player->IsTransformed() && !m_hasPartnerDied;
  for (const std::string_view id : {"group_skillbtn_slot", "group_char_icon_box"})
    if (kv_CoreControl* const group = FindCustomId(id)) group->LocalColor().setAlpha(active ? 1 : 0.5);
  inputenable = active;
}
