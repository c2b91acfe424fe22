#pragma once

#include "ui/lists/item_renderer.h"

class kv_Group;
class kv_ListControl;
class kv_ScrollPageController;

// A row of a skill list, for a db_SkillInfo: its active or its passive panel, and its synergy if it has one. Past the
// last skill it shows an empty slot.
class SkillTile : public kv_TileControl {
 public:
  SkillTile();
  void setData(kv_ListItem item) override;

 protected:
  ~SkillTile() override;
  void InitializedCall() override;

 private:
  kv_Ref<kv_Group> m_empty, m_active, m_passive, m_synergy;
};

// The partner's list and those of the party's screens need nothing more.
using kv_TileFellowSwitch = SkillTile;
using Party_Skill_Tile = SkillTile;

// Lets a list show skills, one a page, and lights the dots beside it, for as long as somebody holds what it gives.
//   m_marks = pageThroughSkills(*m_skills);  // before the list is filled
kv_Ref<kv_ScrollPageController> pageThroughSkills(kv_ListControl& list);
