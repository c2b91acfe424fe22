/*
 * Makes, places, shows and removes the rows of skill buttons in a battle. Party rows go into
 * m_party, which is sorted and arranged from the bottom up. The partner, dragon and switching rows
 * go into m_extra, each with a typed reference beside it, and are placed once, level with the
 * front party row. That row should therefore exist before the extras, which also copy its number.
 * Actor events come in by id and reach RemoveSkillButton through removeRowOf.
 */
#include "game/battle/hud/skill_layer.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "files/pack_factory.h"
#include "game/actors/net_fellow.h"
#include "game/actors/players/net_player.h"
#include "game/battle/hud/fellow_switch_row.h"
#include "game/places/step_core_running.h"
#include "player/fellows/fellow_model.h"
#include "player/monitors.h"
#include "player/user_db.h"
#include "ui/animation/animator.h"
#include "ui/animation/keyframes.h"
#include "ui/documents/ui_document.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

namespace {

// Rows past the fourth stay in m_party, but they get no position and do not count towards the
// layer's width.
constexpr std::size_t MOST_ROWS = 4;
// Added to the top of row 0, so it stands that much lower than the even spacing would put it.
constexpr int FIRST_ROW_DROP = 15;
// Offset of the switching row: x from the layer's left edge, drop from the top of the player's
// row.
constexpr int SWITCHING_X = 300, SWITCHING_DROP = 20;

// Where the row of an actor stands among the others.
int rankOf(const SkillButtonGroup& group) {
  // A slot from 0 up to LAST falls between these two, so the order is players, then fellows by
  // formation slot, then the rest.
  constexpr int FIRST = -1, LAST = 1 << 20;
  const Actor_CoreEntity* const owner = group.Owner();
  if (dynamic_cast<const Net_Player*>(owner)) return FIRST;
  // In multi mode no formation is looked up, so whoever is not a Net_Player ranks LAST.
  const auto* const fellow = isMultiMode() ? nullptr : dynamic_cast<const Net_Fellow*>(owner);
  const auto* const place = fellow ? kv_UserDB::FellowModel().GetCurrentFormationFellow(fellow->FellowUID()) : nullptr;
  return place ? place->m_sSlot : LAST;
}

}  // namespace

// --- Life ---

SkillUI::SkillUI() {
  using Vars = kv_ConstVars;
  // Each pair refers to the member itself, so assigning to document in the loop fills that member
  // directly.
  const std::pair<const std::string&, kv_Content&> documents[] = {
      {Vars::SKILLUI_RES_SKILLBTN, m_documents.button},     {Vars::SKILLUI_RES_FRSKILLBTN, m_documents.friendButton},
      {Vars::SKILLUI_RES_CHARSTATUS, m_documents.status},   {Vars::SKILLUI_RES_CHARSTATUS_MULTI, m_userStatus},
      {Vars::SKILLUI_FELLOW_SWITCHING_BTN, m_switchButton}, {Vars::SKILLUI_FELLOW_SWITCHING_STATUS, m_switchStatus},
  };
  for (const auto& [path, document] : documents) {
    // A path without a valid resource is passed over and its member stays as it was. A document
    // that does not open ends the loop, and those listed after it stay unopened.
    if (!kv_PackFactory::IsValidResource(path)) continue;
    document = kv_UIDocument::open(path);
    if (!document) break;
  }
  belongToPlace();
}

void SkillUI::InitializedCall() {
  // The size of 100 by 100 is provisional: ArrangeSkillButtonGroup replaces it as soon as there is
  // a party row.
  setAlign_v(kv_EAlignType::BOTTOM);
  setAlign_h(kv_EAlignType::LEFT);
  setPadding_left(0);
  setPadding_top(10);
  setPadding_bottom(17);
  setWidth(100);
  setHeight(100);
  inputenable = false;
  using Event = kv_EventType_ActorMonitor;
  // Both events are taken in either mode; the handlers themselves check the mode, so that one of
  // them acts and the other does nothing.
  kv_UserDB::AddEventListener<&SkillUI::onDied>(Event::DIE_ACTOR, this);
  kv_UserDB::AddEventListener<&SkillUI::onRemoved>(Event::REMOVE_ACTOR, this);
}

void SkillUI::dispose() {
  // A second call ends here. The rows have to go before the base class disposes of the layer that
  // is their parent.
  if (IsGone()) return;
  RemoveSkillBtnExtraGroupAll();
  RemoveSkillButtonPartyGroupAll();
  kv_CoreLayerUI::dispose();
}

// --- Making rows ---

template <class T>
kv_Ref<T> SkillUI::makeGroup() {
  const auto group = kv_ControlFactory::Create<T>();
  group->Initialize();
  return group;
}

// Keeps to one party row for an actor: a null target or one that already owns a row is ignored.
// With isPlayer it calls itself through addFellows, but those calls leave isPlayer false, so the
// nesting ends after one level.
void SkillUI::CreateSkillButtonGroup(Actor_CoreEntity* target, const FriendSkillUserData* friendSkill, bool isPlayer) {
  const auto isItsOwn = [&](const auto& group) { return group->Owner() == target; };
  if (!target || std::ranges::any_of(m_party, isItsOwn)) return;
  const auto group = makeGroup<SkillButtonGroup>();
  group->InitSkillButton(target, friendSkill, m_documents);
  AddChild(group);
  // The sort below is stable, so a player's row put in front stays ahead of other rows of the same
  // rank.
  m_party.insert(isPlayer ? m_party.begin() : m_party.end(), group);
  if (isPlayer) addFellows();
  sortParty();
  ArrangeSkillButtonGroup();
}

// Those who were there before this layer.
void SkillUI::addFellows() {
  // A null registry stands for multi mode as well as for no running factory; either way no row is
  // added.
  kv_EntityFactory* const registry = isMultiMode() ? nullptr : kv_EntityFactory::Running();
  if (!registry) return;
  // A fellow that already has a row is turned away by the owner check in CreateSkillButtonGroup,
  // so repeating this is harmless.
  for (const auto& entity : registry->Find_All([](kv_CoreEntity& one) { return one.EType() == EntityType::FELLOW; }))
    if (auto* const fellow = dynamic_cast<Net_Fellow*>(entity.get()); fellow && fellow->IsAlive())
      CreateSkillButtonGroup(fellow, nullptr);
}

// Neither looks for an earlier row of the target nor sorts, so call it once for an actor; the rows
// stand in the order of the calls.
void SkillUI::CreateSkillButtonGroup_MultiUser(Actor_CoreEntity* target) {
  if (!target) return;
  const auto group = makeGroup<SkillButtonGroup>();
  group->InitSkillButtonMulti(target, m_userStatus);
  group->ViewOtherName(target->Name());
  AddChild(group);
  m_party.push_back(group);
  ArrangeSkillButtonGroup();
}

void SkillUI::CreateSkillButtonGroup_Partner(Actor_CoreEntity* target) {
  if (!target) return;
  // The old row is disposed of while m_partner still refers to it; the next line then replaces the
  // reference.
  removeExtra(m_partner.get());
  m_partner = makeGroup<SkillButtonGroup_PartnerSkill>();
  m_partner->InitSkillButton(target, nullptr, m_documents);
  // Without a player's row at this point no number is copied, and SetPartnerNumber has to supply
  // it.
  for (const auto& group : m_party)
    if (dynamic_cast<Net_Player*>(group->Owner())) m_partner->copyUserNumber(*group);
  addExtra(m_partner, {0, 0});
}

void SkillUI::CreateSkillButtonGroup_Dragon(Actor_CoreEntity* player, int dragonCid) {
  // Unlike the partner, an existing dragon row is kept. A new one can be made after
  // RemoveSkillBtnExtraGroupAll has cleared m_dragon.
  if (!player || m_dragon) return;
  m_dragon = makeGroup<DragonSkillBtnGroup>();
  m_dragon->Init(player, dragonCid, m_documents);
  for (const auto& group : m_party)
    if (group->Owner() == player) m_dragon->copyUserNumber(*group);
  addExtra(m_dragon, {0, 0});
}

void SkillUI::CreateFellowSwitchingBtnGrp(Actor_CoreEntity* target) {
  removeExtra(m_switching.get());
  m_switching = makeGroup<SkillButtonGroup_FellowSwitching>();
  m_switching->InitFellowSwitchingButton(target, m_switchButton, m_switchStatus);
  addExtra(m_switching, {SWITCHING_X, SWITCHING_DROP});
  setWidth(std::max(width(), m_switching->local_x() + m_switching->width()));  // or its button would take no taps
}

void SkillUI::addExtra(const kv_Ref<SkillButtonGroup>& group, kv_Point inRow) {
  AddChild(group);
  m_extra.push_back(group);
  // The place is worked out here once. ArrangeSkillButtonGroup goes through m_party and does not
  // move the extras.
  group->MoveTo(int(inRow.x), playersRow(*group) + int(inRow.y));
}

void SkillUI::removeExtra(SkillButtonGroup* group) {
  // The typed member still refers to the disposed row afterwards, so the caller must assign it
  // anew.
  if (group) discard(m_extra, *group);
}

// --- Their places ---

void SkillUI::sortParty() {
  // Stable, so that rows of equal rank keep their order instead of changing places whenever one is
  // added.
  std::ranges::stable_sort(m_party, {}, [](const auto& group) { return rankOf(*group); });
}

static int rowTop(int viewHeight, int groupHeight, int row) {
  // Counts upwards from the bottom of the view. With a view of 720, groups of 100, a start of 10
  // and a gap of 5, row 0 gets 720 - 110 + 15 = 625 and row 1 gets 720 - 215 = 505.
  const int top = viewHeight - (kv_ConstVars::SKILLUI_START_Y_SKLBTNGROUP + (row + 1) * groupHeight +
                                kv_ConstVars::SKILLUI_LINEGAB_SKLBTNGROUP * row);
  return row == 0 ? top + FIRST_ROW_DROP : top;
}

static int viewHeight() { return kv_EngineINST ? kv_ToInt(kv_EngineINST->GetViewPort().height) : 0; }

void SkillUI::ArrangeSkillButtonGroup() {
  // With no party row left, the layer keeps its last size.
  if (m_party.empty()) return;
  double widest = 0;
  for (std::size_t row = 0; row < std::min(m_party.size(), MOST_ROWS); ++row) {
    SkillButtonGroup& group = *m_party[row];
    group.setLocal_y(rowTop(viewHeight(), group.height(), int(row)));
    // The scaled width counts: a group 200 wide at a scale of 0.5 adds 100.
    widest = std::max(widest, group.width() * group.scale_x());
  }
  // A switching row sets the width by its right edge: at x 300 and 80 wide it gives 380. Otherwise
  // the widest arranged party row does.
  setWidth(m_switching ? m_switching->local_x() + m_switching->width() : kv_ToInt(widest));
  // The layer spans the whole view because rowTop measures from the view's bottom.
  setHeight(viewHeight());
  Validate();
}

// That of row 0, also when the player's own has gone.
int SkillUI::playersRow(const SkillButtonGroup& newcomer) const {
  return m_party.empty() ? rowTop(viewHeight(), newcomer.height(), 0) : m_party.front()->local_y();
}

// --- Showing ---

void SkillUI::show(SkillButtonGroup* group, bool visible) {
  if (!group) return;
  group->setVisible(visible);
  // Input is left to the buttons inside, and a hidden row must not go on taking taps; the group
  // itself is kept out of it.
  group->inputchildren = visible;
  group->inputenable = false;
}

template <class Visit>
void SkillUI::eachOf(const kv_IEntity* owner, Visit visit) {
  // Rows are matched by the owner's id, not by its pointer, and each match is visited. The visitor
  // must not add or remove party rows, since that would break the loop over m_party.
  if (!owner) return;
  for (const auto& group : m_party)
    if (group->ownerId() == owner->ID()) visit(*group);
}

void SkillUI::SetVisibleSkillBtnGroup_Party(const kv_IEntity* owner, bool visible) {
  eachOf(owner, [&](SkillButtonGroup& group) { show(&group, visible); });
}

void SkillUI::SetVisibleSkillBtnGroup_Partner(bool visible) { show(m_partner.get(), visible); }
void SkillUI::SetVisibleSkillBtnGroup_Dragon(bool visible) { show(m_dragon.get(), visible); }

void SkillUI::SetPartnerNumber(int userNum) {
  if (m_partner) m_partner->SetUserNumber(userNum);
}

void SkillUI::SetPeopleNumber(const kv_IEntity* owner, int userNum) {
  eachOf(owner, [&](SkillButtonGroup& group) { group.SetUserNumber(userNum); });
}

void SkillUI::PlayDieViewBar(const kv_IEntity* owner, bool isDead) {
  eachOf(owner, [&](SkillButtonGroup& group) {
    group.DieMultiView(isDead);
    // Taken after DieMultiView(false), and on a revival only.
    if (!isDead) group.SnapShotByRevive();
  });
}

void SkillUI::DieLabelState(const kv_IEntity* owner, bool isBeingRevived) {
  eachOf(owner, [&](SkillButtonGroup& group) { group.DieLabelState(isBeingRevived); });
}

// --- Removing ---

void SkillUI::discardAll(Groups& groups) {
  // The list is emptied before the first dispose(), so whatever that calls back into finds no
  // half-disposed rows in it. The exchanged copy keeps them alive until the loop ends.
  for (const auto& group : std::exchange(groups, {})) group->dispose();
}

void SkillUI::RemoveSkillButtonPartyGroupAll() { discardAll(m_party); }

void SkillUI::RemoveSkillBtnExtraGroupAll() {
  // The references go first, so IsDragonButtonSkillGroup() already answers false while the rows
  // are being disposed of; m_extra still holds them until then.
  m_partner = nullptr;
  m_dragon = nullptr;
  m_switching = nullptr;
  discardAll(m_extra);
}

void SkillUI::discard(Groups& groups, SkillButtonGroup& group) {
  // The list may hold the last reference, so without this one erasing could destroy the row before
  // dispose() is called.
  const kv_Ref held(&group);
  std::erase(groups, held);
  held->dispose();
}

void SkillUI::RemoveSkillButton(SkillButtonGroup* group) {
  if (IsGone() || !group) return;
  // Outside a mission the row goes at once. In a mission it stays in m_party during the slide, so
  // CreateSkillButtonGroup refuses its actor a second row until endRemoval.
  if (!runningMission()) return discard(m_party, *group);
  const auto slide = kv_Make<kv_TweenAnimation>(-1, "RemoveAni", kv_ConstVars::SKILLUI_TIME_REMOVEANI);
  slide->TargetObject = group;
  slide->AnimationValueBegin = {{"local_x", double(group->local_x())}};
  slide->AnimationValueEnd = {{"local_x", double(group->local_x() + kv_ConstVars::SKILLUI_OFFSET_X_REMOVEANI)}};
  group->GetAnimator().BindAnimation(slide);
  group->GetAnimator().PlayAnimation();
  // The row is held weakly during the delay: if it has been freed by then, for example with the
  // whole party, nothing is left to do.
  qd_EventHelper::DispatchEvent(kv_ConstVars::SKILLUI_DELAY_REMOVEANI, {this, [this, leaving = kv_Weak(group)] {
                                                                          if (const auto gone = leaving.lock())
                                                                            endRemoval(*gone);
                                                                        }});
}

// Its actor may have been revived meanwhile.
void SkillUI::endRemoval(SkillButtonGroup& group) {
  // Taken before the row is disposed of. The row must also leave m_party before a new one is made,
  // or the owner check would refuse it.
  const kv_Ref<Actor_CoreEntity> owner = group.Owner();
  discard(m_party, group);
  if (owner && owner->IsAlive()) CreateSkillButtonGroup(owner.get(), nullptr);
}

void SkillUI::onDied(std::uint32_t actorId, int) {
  // In multi mode a dead actor keeps its row, and PlayDieViewBar changes how it looks; there the
  // row goes when the actor is removed.
  if (!isMultiMode()) removeRowOf(actorId);
}

void SkillUI::onRemoved(std::uint32_t actorId, int) {
  if (isMultiMode()) removeRowOf(actorId);
}

void SkillUI::removeRowOf(std::uint32_t actorId) {
  const auto found = std::ranges::find(m_party, actorId, &SkillButtonGroup::ownerId);
  if (found != m_party.end()) RemoveSkillButton(found->get());
  ArrangeSkillButtonGroup();
}

// --- Input: what hits no button is for the map ---

int SkillUI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  // The base class runs first in any case, so the buttons get the press. Its answer counts only if
  // the pointer is over a leaf control.
  const int answer = kv_CoreLayerUI::OnMouseDown(point, mouse);
  return kv_UIMgr::INST && kv_UIMgr::INST->IsOveredLeaf() ? answer : kv_ReturnCodeType::S_OK_CONTINUE;
}

int SkillUI::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  // The same rule as for the press, so that press and release are passed on alike.
  const int answer = kv_CoreLayerUI::OnMouseUp(point, mouse);
  return kv_UIMgr::INST && kv_UIMgr::INST->IsOveredLeaf() ? answer : kv_ReturnCodeType::S_OK_CONTINUE;
}
