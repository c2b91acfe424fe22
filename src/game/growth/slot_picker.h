#pragma once

#include "data/enums/screen_ids.h"
#include "game/growth/material_tile.h"
#include "game/party/fellow_picker.h"

// The base of the pickers that fill a screen's material slots. It works on a copy, which only the confirm button hands
// back. The layout is <slot_picker> of the skin.
//
//   class Reinforce_Consume_UI final : public SlotPicker {
//    public:
//     Reinforce_Consume_UI() : SlotPicker({.screen = UIFileCID::Reinforce, .tabs = 4, .info = {"skin_role", …}}) {}
//   };
//
//   openSlotPicker(UIFileCID::Reinforce_Consume, {.target = m_target, .slots = m_slots, .current = slot});
class SlotPicker : public Party_FellowSelect_UI {
 public:
  struct Choice {
    std::uint32_t target = 0;  // who grows, and so is not listed; 0: the dragon
    MaterialSlots slots;
    int current = 0;  // the slot that the next fellow goes into
  };
  void begin(Choice choice) { m_next = std::move(choice); }  // before it opens

 protected:
  struct Kind {
    UIFileCID screen;                                         // a MaterialReceiver
    unsigned tabs = 0;                                        // of its slots
    std::vector<std::string> info;                            // the controls that show only beside a filled slot
    std::function<bool(const CFellowData&)> lists = nullptr;  // none: all but the target
    bool marksSameKind = false;
    bool numbersTabs = false;
  };
  explicit SlotPicker(Kind kind);

  const CFellowData* target() const;  // null for none
  const MaterialSlots& slots() const { return m_choice.slots; }
  virtual void SlotsChanged() {}  // also when it opens: shows what they would bring

  // These call this class's.
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;

 private:
  struct Tab {
    kv_Ref<kv_CoreControl> button, emptyMark;
  };

  void Picked(const CFellowData& fellow) override;
  void Confirmed(const CFellowData* selected) override;
  void OnClickBtnSlot(int slot);
  void UpdateForSelected();
  void UpdatedForSlotChange();

  const Kind m_kind;
  Choice m_choice;
  std::optional<Choice> m_next;  // it may still be closing
  std::vector<Tab> m_tabs;
  int m_SlotButtonOrgPos = 0;  // where the document has the last tab
  CharacterInfo_UIProc m_info{*this};
};

void openSlotPicker(UIFileCID id, SlotPicker::Choice choice);
