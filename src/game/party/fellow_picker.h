#pragma once

#include <functional>

#include "game/party/character_info.h"
#include "game/party/fellow_tile.h"
#include "objects/client_state.h"
#include "ui/lists/list_collection.h"
#include "ui/screens/popup_ui.h"

class kv_ListControl;

// The base of all popups in which the player picks from the own fellows. It lists, marks, sorts and selects; a picker
// gives its rules, and says what a tap and the confirm button do. The order is one for all of them.
//
//   class Formation_Input_UI final : public FellowInfoPicker {
//    public:
//     Formation_Input_UI() : FellowInfoPicker({.lists = isOutOfFormation, .badges = PARTNER}) {}
//
//    private:
//     void Confirmed(const CFellowData* fellow) override {
//       auto* formation = kv_OpenScreen<Formation_UI>(UIFileCID::Formation);
//       if (!formation || !fellow) return;
//       formation->InputFellow(*fellow);
//       close();
//     }
//   };
//
// Whoever opens it hands over what it must know in the callback of ckey_active, which runs before ActivedCall: clear
// that when the picker closes, not when it opens. A reference to a fellow holds until the next answer: keep its uid.
class Party_FellowSelect_UI : public Popup_UI {
 public:
  enum SortType : int {
    E_SORT_TYPE_UNDEFINED = -1,
    E_SORT_TYPE_GRADE,
    E_SORT_TYPE_BASE_LEVEL,
    E_SORT_TYPE_CLASS,
    E_SORT_TYPE_ELEMENT,
    E_SORT_TYPE_CLASS_LEVEL,
    E_SORT_TYPE_COUNT
  };
  enum Badges : int { NO_BADGES, FORMATION, PARTNER, BOTH_BADGES };
  enum Start : int { FIRST, NOTHING };

  struct Rules {
    std::function<bool(const CFellowData&)> lists;  // none: all
    Badges badges = NO_BADGES;
    Start startsWith = FIRST;                  // the selection of each opening
    std::function<void(db_FellowData&)> mark;  // sets what else its row shows: is_can, sacrifice, consume
  };

  const CFellowData* GetSelectedFellow() const;  // null for none, and for one that is gone

 protected:
  explicit Party_FellowSelect_UI(Rules rules);
  void dispose() override;

  // The player has tapped that row, or the picker has opened with it. The list is marked already.
  virtual void Picked(const CFellowData& fellow) = 0;
  virtual void Confirmed(const CFellowData* selected) = 0;
  virtual void OnClickBtnClose() { close(); }

  void UpdateFellowList();  // after a change of what the rules look at; it keeps the position
  void select(const CFellowData* fellow);

  // These call this class's.
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;  // of a picker that starts with the first: also who is shown, or the first in their place

  kv_Ref<kv_CoreControl> m_BtnClose, m_BtnConfirm, m_BtnSort;

 private:
  void InitSelection();
  void OnClickBtnSort();
  void OnChangeSelectionList();
  void UpdateFellowListCall();
  void SortFellowList();

  static inline int& ms_SortType = kv_ClientState<int>(E_SORT_TYPE_GRADE);

  const Rules m_rules;
  kv_Ref<kv_ListControl> m_ListFellow;
  const kv_Ref<kv_ListOf<db_FellowData>> m_dbFellow = kv_Make<kv_ListOf<db_FellowData>>();
  std::uint32_t m_selectedUid = 0;
};

// Tells all about whoever is selected, in the panel of <fellow_info>.
class FellowInfoPicker : public Party_FellowSelect_UI {
 protected:
  using Party_FellowSelect_UI::Party_FellowSelect_UI;

  void InitializedCall() override;  // calls this class's
  void Picked(const CFellowData& fellow) override { m_info.ChangeFellowSelection(&fellow); }

  CharacterInfo_UIProc m_info{*this};
};

// Puts a fellow into the place of another: that one stays in view beside whoever is tapped, who is compared with it.
// The layout is <fellow_change> of the skin.
class Party_FellowChange_UI : public Party_FellowSelect_UI {
 public:
  void SetBaseFellowData(const CFellowData* replaced);  // before it opens; none: there is only the one who is tapped

 protected:
  explicit Party_FellowChange_UI(Rules rules);

  // These call this class's.
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;
  void Picked(const CFellowData& fellow) override;

 private:
  const CFellowData* replaced() const;  // null for none
  void showReplaced();
  void showCandidate(bool isThere);

  std::uint32_t m_replacedUid = 0;
  CharacterInfo_UIProc m_infoA{*this, "_a"}, m_infoB{*this, "_b", CharacterInfo_UIProc::OP_SET_STAT_COMP};
};

// For the rules.
bool isInFormation(const CFellowData& fellow);  // the current one
bool isOutOfFormation(const CFellowData& fellow);
bool isPartner(const CFellowData& fellow);
bool isSpare(const CFellowData& fellow);  // neither of them

// What puts fellows in order, the first difference deciding. Lists begin with the highest.
struct FellowRank {
  int grade = 0, level = 0, element = 0, classCid = 0, classLevel = 0;
  std::uint32_t uid = 0;
  auto operator<=>(const FellowRank&) const = default;
};
FellowRank rankOf(const CFellowData& fellow);
