#pragma once

#include "data/actor_records.h"
#include "ui/screens/layer_ui.h"

class FellowSwitch_Change_UI;
class FellowSwitch_Select_UI;
class kv_ScrollPageController;

// The partner that the player brings to multiplayer missions. The screen owns the two pickers that choose it and the
// notice that counts down to the mission; other screens wake it and open only those.
//   if (auto* partners = kv_WakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching))
//     partners->ActivateSelectFellowUI({this, [this] { enterRoom(); }});
class FellowSwitch_Main_UI final : public kv_CoreLayerUI {
 public:
  FellowSwitch_Main_UI();
  void dispose() override;

  void SetSelectedFellow(const CFellowData& fellow);  // shows the choice, ahead of the answer
  void showKnownFellow();                             // the partner that the server has told of

  void ActivateSelectFellowUI(kv_Call<> onSelect);  // after a choice in this opening; none: null
  void ActivateChangeFellowUI(const CFellowData* partner);
  bool IsActivatedSelectFellowUI() const;
  bool IsActivatedChangeFellowUI() const;
  void DeactivateSelectFellowUI();
  void DeactivateChangeFellowUI();

  void ActivateMissionStartRemainCount();
  void SetMissionStartRemainCount(int seconds);
  bool IsActivatedMissionStartRemainTimeUI() const;
  void DeactivateMissionStartRemainTime();

  // To the server, which tells the other members. Nobody waits for the answers.
  static void SendPartnerChangeStart();
  static void SendPartnerChangeComplete(std::uint32_t fellowUid);
  static void SendPartnerChangeCancel();

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void DeActivedCall() override;
  unsigned shownData() const override;  // of no other data: until the answer the choice is ahead of them
  void redraw() override { showKnownFellow(); }

  const CFellowData* shownFellow() const { return m_SelectedFellow ? &*m_SelectedFellow : nullptr; }
  void OnChangeMultiFellow();

  const kv_Ref<FellowSwitch_Select_UI> m_SelectUI;
  const kv_Ref<FellowSwitch_Change_UI> m_ChangeUI;
  const kv_Ref<kv_CoreLayerUI> m_NoticeRemainTime;

  std::optional<CFellowData> m_SelectedFellow;
  kv_Ref<kv_ScrollPageController> m_SkillScrollPageController;
  kv_Ref<kv_CoreControl> m_GrpFellowStatEmpty, m_GrpFellowStat, m_GrpFellowSkillDisable, m_GrpFellowSkillEnable;
  kv_Ref<kv_CoreControl> m_select, m_change;
};
