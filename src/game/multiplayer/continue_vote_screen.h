#pragma once

#include <array>
#include <vector>

#include "game/multiplayer/member_card.h"
#include "game/results/continue_vote.h"
#include "ui/screens/layer_ui.h"

class kv_ImageMaterial;

// After a won mission of several users: whether those who are still together play it again at once. All must accept
// within half a minute. Whoever declines or leaves ends it for everybody, and the player goes to the metropolis.
class MissionResultContinue final : public kv_CoreLayerUI, public ContinueVoteReceiver {
 public:
  void SetResultContinueInfo(int missionCid, bool testDrive) override;
  void BeforeData(std::uint32_t userId, bool accept, bool closed) override;
  void ContinueAccept(std::uint32_t userId, bool accept, bool closed) override;
  void ContinueAccept_Ex() override;
  void MissionReStart() override;

  void SetUserField();
  void Update(double elapsed) override;

 protected:
  void InitializedCall() override;
  void ActivedCall() override;

 private:
  struct UserSlot {
    void bind(kv_CustomIdProvider& screen, int number);
    void InitSlotItem();
    void show(std::uint32_t userId);
    void accept();

    std::uint32_t nUserID = 0;  // 0: the row is empty
    bool bReadyOK = false;
    MemberCard card;
    kv_Ref<kv_CoreControl> m_grpPlayer, m_gprEmpty;
    kv_Ref<kv_ImageMaterial> m_img_CheckBtn;
  };
  struct Vote {
    std::uint32_t userId = 0;
    bool accept = false, closed = false;
  };

  void SetOtherUser();
  void SelectTimeLimit();
  void showSeconds(int seconds);
  void vote(bool accept);
  void disableButtons();

  bool accepted(std::uint32_t userId);  // marks its row; whether that was the last one
  void applyEarly(const Vote& vote);
  void ContinueBeforeCancel();
  bool mayCancel();
  void openCancelPopup();
  void leave();

  int m_cidMission = 0;
  bool m_bTestDrive = false;

  std::array<UserSlot, 4> m_vec_Users;  // the player's first
  std::vector<Vote> m_early;            // from before there were rows
  kv_Ref<kv_TextLabel> m_lb_SecView;
  std::int64_t m_secStartSelect = 0;  // in game time
  int m_shownSeconds = -1;
  bool m_bSelectLimit = false;  // the time runs
  bool m_bContinueCanceled = false, missionStartSignal = false;
};
