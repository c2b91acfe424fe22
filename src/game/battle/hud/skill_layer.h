/*
 * Declares the layer through which the battle creates, shows, numbers and removes skill button
 * rows, mostly by way of SkillLayerReceiver. Two lists hold the rows, and the typed references
 * point at those of the extras that need calls of their own. Removal goes through the discard
 * functions, which take a row out of its list before disposing of it.
 */
#pragma once

#include "game/actors/hud_receivers.h"
#include "game/battle/hud/skill_button_rows.h"

class SkillButtonGroup_FellowSwitching;

// The layer of all rows of skill buttons, at the lower left. It opens their documents once.
class SkillUI final : public kv_CoreLayerUI, public SkillLayerReceiver {
 public:
  SkillUI();
  void dispose() override;

  // Does nothing for an actor that already has a row. friendSkill may be null; isPlayer puts the
  // row in front and adds the living fellows too.
  void CreateSkillButtonGroup(Actor_CoreEntity* target, const FriendSkillUserData* friendSkill,
                              bool isPlayer = false) override;
  void CreateSkillButtonGroup_MultiUser(Actor_CoreEntity* target) override;
  void CreateSkillButtonGroup_Partner(Actor_CoreEntity* target) override;
  // Ignored while there is a dragon row.
  void CreateSkillButtonGroup_Dragon(Actor_CoreEntity* player, int dragonCid) override;
  void CreateFellowSwitchingBtnGrp(Actor_CoreEntity* target) override;

  void SetVisibleSkillBtnGroup_Party(const kv_IEntity* owner, bool visible) override;
  void SetVisibleSkillBtnGroup_Partner(bool visible) override;
  void SetVisibleSkillBtnGroup_Dragon(bool visible) override;
  bool IsDragonButtonSkillGroup() const override { return bool(m_dragon); }

  void RemoveSkillButtonPartyGroupAll() override;
  void RemoveSkillBtnExtraGroupAll() override;
  void RemoveSkillButton(SkillButtonGroup* group);  // in a mission it slides out first
  // Has to follow a change to m_party, since positions and the layer's size are worked out here
  // and nowhere else as a whole.
  void ArrangeSkillButtonGroup();

  void SetPartnerNumber(int userNum) override;
  void SetPeopleNumber(const kv_IEntity* owner, int userNum) override;
  void PlayDieViewBar(const kv_IEntity* owner, bool isDead) override;
  void DieLabelState(const kv_IEntity* owner, bool isBeingRevived) override;

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;

 protected:
  void InitializedCall() override;

 private:
  using Groups = std::vector<kv_Ref<SkillButtonGroup>>;

  // Defined in the .cpp, as is eachOf, so both can be used there alone.
  template <class T>
  kv_Ref<T> makeGroup();
  void addExtra(const kv_Ref<SkillButtonGroup>& group, kv_Point inRow);  // the player's
  void removeExtra(SkillButtonGroup* group);                             // there is one of each kind
  void addFellows();
  void sortParty();
  // The newcomer's height matters only when the party is empty.
  int playersRow(const SkillButtonGroup& newcomer) const;
  void endRemoval(SkillButtonGroup& group);
  static void discard(Groups& groups, SkillButtonGroup& group);
  static void discardAll(Groups& groups);
  template <class Visit>
  void eachOf(const kv_IEntity* owner, Visit visit);
  static void show(SkillButtonGroup* group, bool visible);

  // Acts outside multi mode; onRemoved acts within it.
  void onDied(std::uint32_t actorId, int actorCid);
  void onRemoved(std::uint32_t actorId, int actorCid);
  void removeRowOf(std::uint32_t actorId);

  SkillDocuments m_documents;
  // The first is for rows of other users in multi mode, the other two for the switching row.
  kv_Content m_userStatus, m_switchButton, m_switchStatus;

  Groups m_party;  // the player's first; only these are arranged
  // Holds the same rows as the three references below, so clear both together.
  Groups m_extra;
  kv_Ref<SkillButtonGroup_PartnerSkill> m_partner;
  kv_Ref<DragonSkillBtnGroup> m_dragon;
  kv_Ref<SkillButtonGroup_FellowSwitching> m_switching;
};
