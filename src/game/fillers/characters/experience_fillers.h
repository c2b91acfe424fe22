#pragma once

#include "game/scenes/panel.h"

struct CFellowData;
struct kv_ClassInfoType;

// Write how far a level has come into a panel: the bar "img_exp_left" and "img_exp_right", "label_exp_percent", and
// "label_exp" with gained over need. A fellow's experience is that of the player's own fellow with its uid.
namespace qd_UIDataSettingHelper {

struct ExpProgress {
  bool isAtLimit() const { return level >= limit; }
  double ratio() const;  // from 0 to 1; a need of 0 counts as 1

  double gained = 0, need = 0;  // within the level
  int level = 0, limit = 0;
};
ExpProgress playerExpProgress();
std::optional<ExpProgress> fellowExpProgress(const CFellowData* fellow);  // none without its row

void showExpBar(const Panel& panel, const ExpProgress& progress);    // the two halves and the percent
void showExpPanel(const Panel& panel, const ExpProgress& progress);  // those, "label_exp" and "label_exp_base_level"

void SetPlayerExpInfo(const Panel& panel);
void SetFellowExpInfo(const Panel& panel, const CFellowData* fellow);
// The player's in that class. Its level is "label_exp_level", and it also fills the single bar "img_exp".
void SetClassExpInfo(const Panel& panel, const kv_ClassInfoType* itsClass);
// Over SetFellowExpInfo: what feeding will make of it. "img_exp_expect_left" and "_right", "label_exp_expect_add", and
// for a level that rises "label_exp_after_level" with "img_levelup_mark".
void SetCombineExpectInfo(const Panel& panel, const CFellowData* fellow, int addExp, int afterLevel);

}  // namespace qd_UIDataSettingHelper
