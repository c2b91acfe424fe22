#pragma once

#include <array>

#include "game/results/pages/result_pages.h"
#include "game/results/pages/reward_exp_char_info.h"

class kv_ImageMaterial;
class kv_TextLabel;

// The experience of a won mission. What was earned flows from the bars at the top into those of the player and the
// fellows, who rise by levels on the way.
class MissionRewardResult_ExpUI final : public ExpResultPage {
 public:
  void dispose() override;

  void BackupBeforeStat(std::uint32_t fellow0, std::uint32_t fellow1, std::uint32_t fellow2) override;
  void RecvMissionExp(int exp, int bonusExp, int classExp, int classBonusExp) override;
  void StopLvUpSound() override;

 private:
  static constexpr std::size_t MAX_SLOT = 4;  // the player, then the fellows
  enum Phase { PHASE_INIT, PHASE_INTRO, PHASE_SHARE_EXP, PHASE_CONFIRM_BTN, PHASE_FINISH = 99 };

  struct StatUp {
    kv_Ref<kv_CoreControl> window;
    kv_Ref<kv_TextLabel> value;
  };
  struct Slot : RewardExpCharInfo {
    kv_Ref<kv_CoreControl> window, flash;
    kv_Ref<kv_TextLabel> level;
    kv_Ref<kv_ImageMaterial> bar;
    StatUp hp, attack, defence;
    int shining = 0;  // the effect on a model that has risen
  };

  void InitializedCall() override;
  void DeActivedCall() override;
  void bindSlot(std::size_t index);
  void InitUI();
  void SetData();

  void RunPhase(const PhaseStep& step) override;
  void runInit();
  void runIntro(const PhaseStep& step);
  void runSharing(const PhaseStep& step);
  void hideFlashes();

  // How much is left at that rate.
  std::int64_t CalcTotalExp(double rate) const;
  std::int64_t CalcTotalClassExp(double rate) const;
  void SetTotalExpBar(double rate);
  void showBonus();
  void SetTotalClassExpBar();
  bool IsActiveChar(const Slot& slot) const { return &slot == &m_lstCharInfo[0] || slot.uidChar != 0; }
  void ShareCharExp(std::int64_t exp, std::int64_t classExp);

  void SetCharExpBar(Slot& slot);
  void showClassBar(const Slot& player);
  void ShowLevelUpEfx(Slot& slot);
  void ShowClassUpEfx(Slot& slot);
  void shine(Slot& slot);
  void ShowStatUp(Slot& slot);
  void SetCharStatUp(Slot& slot);
  void PlayLevelUpBGM();

  std::array<Slot, MAX_SLOT> m_lstCharInfo;
  kv_Ref<kv_CoreControl> m_total, m_bonus, m_class, m_classWindow, m_classFlash;
  kv_Ref<kv_TextLabel> m_totalValue, m_bonusValue, m_classValue, m_classLevel;
  kv_Ref<kv_ImageMaterial> m_classBar;

  int m_nBaseExp_PKT = 0, m_nBonusExp_PKT = 0, m_nClassExp_PKT = 0, m_nClassBonusExp_PKT = 0;
  std::int64_t m_nTotExp = 0, m_nTotClassExp = 0;  // not yet shared
  int m_nStatupTextY_0 = 0;                        // of the lowest of the stats that rise
  bool m_bIsLevelupExist = false;
  int activeID = -1;  // of the jingle
};
