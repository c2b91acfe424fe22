#pragma once

#include "game/menu/menu_screen.h"
#include "ui/controls/icon.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/layer_ui.h"
#include "ui/text/text_label.h"

// Two panels in one. Before a mission it tells how that is won and lost, and starts it. Later it is the pause, which
// offers to go on or to give up; in a single mission the game's clock stands still meanwhile. The scene keeps it awake,
// since it opens by itself when the server announces the mission. The answer to the start closes it.
class MissionBrief_UI final : public kv_CoreLayerUI, public MenuScreen {
 public:
  void onMenu(int) override { ActiveMissionBrief(true); }
  static void ActiveMissionBrief(bool bGiveUpMission);  // true: as the pause. Nothing while it is open

  MissionBrief_UI();

  void InitMissionBrief(int cidMission);

 private:
  void InitializedCall() override;
  void DeActivatingCall() override;
  void DeActivedCall() override;

  void onNotice(int mission, int type, int, int);
  void onMissionLoaded();
  void onStarted();
  void openLater();
  void open();
  void activate(bool asPause);

  void goBack();
  void confirm();
  void resume();
  void askToStop();
  void giveUp(int mission);

  kv_Ref<kv_TextLabel> m_clear, m_fail, m_hint;
  kv_Ref<kv_Icon> m_npc;
  kv_Ref<kv_CoreControl> m_pauseGroup, m_confirm;

  int m_cidMission = 0;
  int m_eMissionEvtNotify = 0;  // the last MissionNotifyType since it was opened
  bool m_bLoadedMission = false;
  bool m_isPause = false, m_isBriefDue = false, m_isAwaitingLoads = false;
  std::int64_t m_nextStartTick = 0;  // until then a start is under way
  kv_DialogCloser m_question;
};
