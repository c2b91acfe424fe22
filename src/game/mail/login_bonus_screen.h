#pragma once

#include "ui/screens/popup_ui.h"

struct kv_DailyRewardInfoType;

// What a day's login gives. The three count from 1; 0 is none.
struct TodaysLogin {
  const kv_DailyRewardInfoType* rewards = nullptr;
  int login = 0, continued = 0, bonus = 0;
};

// Tells what today's login has brought: its reward, that for coming every day, and in a document of its own the bonus.
class LoginBonus_Pop_Base final : public Popup_UI {
 public:
  LoginBonus_Pop_Base();
  void SetBonus(const TodaysLogin& today);
  kv_Call<> onClose;

 private:
  void InitializedCall() override;
};

// Shows the week's seven rewards, covered up to today's, and its bonus. A moment after it opens, that popup comes. The
// server has given everything by then.
class LoginBonus final : public kv_CoreLayerUI {
 public:
  LoginBonus();

  // False: the tables lack that row, and there is nothing to open it for.
  bool SetLoginBonusItem(int startTime, int rewardIndex, int loginIndex, int continueIndex, int bonusIndex);
  bool IsOpenedPopup() const { return IsActivated() || m_popup; }  // its board, or the popup
  kv_Call<> onClose;                                               // leads to the root, which closes it

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;
  void showToday();
  void closePopup();

  TodaysLogin m_today;
  kv_Ref<LoginBonus_Pop_Base> m_popup;
  int m_effect = -1;
};

// What the server has told of it, until the player comes home.
namespace EtcHelper {

void LoginBonusSet(int startTime, int rewardIndex, int loginIndex, int continueIndex, int bonusIndex);
int PeriodStartTime();
int DailyRewardIndex();
int LoginRewardIndex();
int ContinueLoginRewardIndex();
int BonusRewardIndex();
bool RecvDailyFirst();  // it has not been shown yet
void setRecvDailyFirst(bool on);

}  // namespace EtcHelper
