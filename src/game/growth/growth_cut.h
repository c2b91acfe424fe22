#pragma once

#include "game/scenes/panel.h"

// What the cut-ins of growth show besides what CutIn does itself.

// "img_success" once all is complete. Until then "label_success", where a big success is expected.
void showCutPhase(const qd_UIDataSettingHelper::Panel& panel, bool isRunning, bool isExpectBigSuccess);

// A bar that fills level by level: "img_exp_expect_left" and "…_right" show how far a total of experience has come in
// its level, "img_exp_left" and "…_right" how far the one before the step had.
struct CutExp {
  int level;
  double begin, end;  // of that level
  double total, before;
};
// "label_exp_base_level" has the text before the level's number, "label_exp" the slash between what is gained and
// needed.
void showCutExp(const qd_UIDataSettingHelper::Panel& panel, const CutExp& exp, std::uint32_t levelText,
                std::uint32_t slash);
