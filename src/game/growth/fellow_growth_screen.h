#pragma once

#include "data/actor_records.h"
#include "data/enums/screen_ids.h"
#include "game/growth/growth_screen.h"
#include "game/growth/material_tile.h"

// The base of the pages on which the player first chooses the fellow that shall grow, in a picker of their own. Until
// then their other areas are dim. Some also use up others for it, whom the player chooses in a second picker.
class FellowGrowthScreen : public GrowthScreen, public MaterialReceiver {
 public:
  virtual void InputTargetFellow(const CFellowData* fellow);  // the picker's choice, which may be nobody
  const CFellowData* TargetFellow() const;                    // null for none
  void OpenConsumeFellow(int slot) override;
  void SetConsumeFellow(const MaterialSlots& chosen) override;

 protected:
  struct Kind {
    UIFileCID picker;
    bool (*canGrow)(const CFellowData&);
    std::vector<std::string> areas;
    UIFileCID slotPicker = 0;  // of a page that uses up others
    std::size_t slots = 0;
  };
  explicit FellowGrowthScreen(Kind kind) : m_kind(std::move(kind)) {}

  std::uint32_t targetUid() const { return m_target; }
  const MaterialSlots& slots() const { return m_slots; }
  bool canTakeMore() const;                         // into them
  virtual void UpdateTargetFellow();                // calls this class's
  virtual void UpdateConsumeFellow() { redraw(); }  // others were chosen

  // Ends the wait. Whether the answer is a success that the page has waited for, and so shows.
  template <class Answer>
  bool isAwaited(const Answer& answer) {
    m_isCelebrated = endWait() && answer.m_sErrorCode == 0 && answer.m_FellowUID == m_target && TargetFellow();
    return m_isCelebrated;
  }

  // These call this class's.
  void InitializedCall() override;
  void ActivedCall() override;

 private:
  bool IsCanInputTargetFellow() const;

  const Kind m_kind;
  std::uint32_t m_target = 0;
  MaterialSlots m_slots;
  bool m_isCelebrated = false;  // until its result has been seen
};

// For the pickers' confirm button: gives the open page of that id its fellow. False without such a page.
bool inputTargetFellow(UIFileCID screen, const CFellowData* fellow);
