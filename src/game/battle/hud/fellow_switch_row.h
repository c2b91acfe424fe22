#pragma once

#include "game/battle/hud/skill_button.h"
#include "game/battle/hud/skill_button_group.h"

class Net_User;

// The button with which a user and its partner fellow take turns.
class SkillButton_FellowSwitch final : public SkillButtonEx {
 public:
  void RegistCaching() override;

 protected:
  void onClickedButton() override { push(); }
  int GetValidBMaterialId(int element) const override;  // the document's own
};

// That button, beside the player's row, with the face and the hit points of the one who waits. It stays empty but for a
// player with a partner among several users. Its owner is whoever has the field.
class SkillButtonGroup_FellowSwitching final : public SkillButtonGroup {
 public:
  Actor_CoreEntity* Owner() const override;
  void InitFellowSwitchingButton(Actor_CoreEntity* player, const kv_Content& button, const kv_Content& status);
  void Update(double elapsed) override;

 protected:
  void OnUpdateStatusHP() override;
  void onClickedSkillButton(int skillCid) override;
  bool CanUseSkillForEnabled(int skillCid) const override;

 private:
  kv_Ref<SkillButtonEx> CreateFellowSwitchingButton(const kv_Content& source);
  void InitParnterStatsHud(const kv_Content& source);
  void hearPair(Net_User& player, Net_User& partner);

  void onPlayerSnapshot(kv_Ref<kv_IRenderableObject> face);
  void onPartnerSnapshot(kv_Ref<kv_IRenderableObject> face);
  void onSwitchedToPlayer() { showWaiting(false); }
  void onSwitchedToPartner() { showWaiting(true); }
  void onPartnerDied();

  void showWaiting(bool isPlayer);
  void showWhetherTheyMay();

  kv_Weak<Net_User> m_player, m_partner;
  bool m_hasPartnerDied = false;
  kv_Ref<kv_ImageMaterial> m_partnerBar;
  kv_Ref<kv_TextLabel> m_partnerLabel;
  kv_Ref<kv_ImageLoadable> m_playerFace, m_partnerFace;
  kv_Ref<kv_CoreControl> m_dieLabel;
};
