#pragma once

#include <array>

#include "game/results/pages/result_pages.h"

class SpecialReward;
class UI_DummyEntity;
class kv_UIEntityRenderer;

// What a won mission has paid: the money counts up, then its bonus, a treasure box drops in, and a special reward pops
// up. A press completes both amounts and goes straight to the button.
class MissionRewardResult_Money final : public MoneyResultPage {
 public:
  static constexpr int MONEY_MODEL_MAX = 5;

  void dispose() override;

  void RecvMissionRewardMoney(int money, int bonusMoney, int rewardType) override;
  void SetSpecialItemData(const MissionRewardSlots& base) override;

 private:
  enum Phase {
    PHASE_INIT,
    PHASE_INTRO,
    PHASE_SHOW_MONEY,
    PHASE_SHOW_BONUSMONEY,
    PHASE_SHOW_TREASUREBOX_APPEAR,
    PHASE_SHOW_TREASUREBOX_OPEN,
    PHASE_SHOW_SPECIALITEM = 7,
    PHASE_SHOW_CONFIRM_BTN,
    PHASE_FINISH = 99
  };

  void InitializedCall() override;
  void InitUI();

  void RunPhase(const PhaseStep& step) override;
  void skip(int phase);
  void showWaitingBox();
  bool hasSpecialReward() const;
  void showSpecialReward();

  void ShowRewardMoney(bool show, int money, int bonus);
  void ShowMoneyEffect(int index, bool idle = false);  // of no model: none shows
  void ShowTreasureBox(bool show);

  int m_nMoney = 0, m_nBonusMoney = 0, m_nMoneyEffect = 0;
  std::array<kv_Ref<UI_DummyEntity>, MONEY_MODEL_MAX> m_lstMoney;
  kv_Ref<UI_DummyEntity> m_TreasureBoxModel;
  kv_Ref<kv_UIEntityRenderer> m_merMoney, m_TreasureBoxRenderer;
  kv_Ref<SpecialReward> m_specialItemUI;
};
