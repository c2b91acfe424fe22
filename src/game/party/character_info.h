#pragma once

#include <optional>

#include "data/actor_records.h"
#include "ui/screens/page_tabs.h"

class kv_ActorEntity;
class kv_ListControl;
class kv_ScrollPageController;

// The panel that tells about a fellow in three tabs: role, stats, skills. It drives seven controls of its host's
// document, "btn_tab01" to "btn_tab03", "skin_role", "skin_stat", "group_skill" and "list_skill", each with the panel's
// suffix; a layout has them all by <fellow_info suffix="…"/>. The open tab stays open when the host closes.
//   CharacterInfo_UIProc m_info{*this};                                                     // one panel
//   CharacterInfo_UIProc m_infoB{*this, "_b", CharacterInfo_UIProc::OP_SET_STAT_COMP};      // of two
//   void InitializedCall() override { …; m_info.InitializedCall(); }
class CharacterInfo_UIProc {
 public:
  enum TabIndex : int { TAB_INDEX_ROLE, TAB_INDEX_STAT, TAB_INDEX_SKILL, TAB_MAX };
  enum StatPage : int {
    OP_SET_STAT_BASE = 1,  // its own
    OP_SET_STAT_COMP,      // against those of another
    OP_SET_STAT_IMPV       // of its form, from the lowest to the highest
  };

  explicit CharacterInfo_UIProc(kv_CoreLayerUI& host, std::string suffix = {}, StatPage statPage = OP_SET_STAT_BASE);
  CharacterInfo_UIProc(const CharacterInfo_UIProc&) = delete;
  CharacterInfo_UIProc& operator=(const CharacterInfo_UIProc&) = delete;

  void InitializedCall();  // once the host's document is there

  // Copies the records: call it again when they change. An actor's weapon counts for the stat page.
  void ChangeFellowSelection(const CFellowData* fellow, const CFellowData* compared = nullptr,
                             kv_ActorEntity* actor = nullptr);
  int CurrentTab() const { return m_tabs.shown(); }

 private:
  void addTab(TabIndex tab, std::string_view page);
  void open(int tab);
  void fillStats();

  kv_CoreLayerUI& m_host;
  const std::string m_suffix;
  const StatPage m_statPage;
  kv_PageTabs m_tabs;
  kv_Ref<kv_ListControl> m_skills;
  kv_Ref<kv_ScrollPageController> m_marks;

  std::optional<CFellowData> m_fellow, m_compared;
  kv_Weak<kv_ActorEntity> m_actor;
};
