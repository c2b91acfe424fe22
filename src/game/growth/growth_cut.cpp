/*
 * Draws the phase and the experience bar of a growth cut-in from values the caller has worked out.
 * It keeps no state, so the caller calls again for each step.
 */
#include "game/growth/growth_cut.h"

#include <cmath>

#include "rules/stats/experience.h"

using namespace qd_UIDataSettingHelper;

void showCutPhase(const Panel& panel, bool isRunning, bool isExpectBigSuccess) {
  panel.enable("label_success", isRunning && isExpectBigSuccess);
  panel.enable("img_success", !isRunning);
}

void showCutExp(const Panel& panel, const CutExp& exp, std::uint32_t levelText, std::uint32_t slash) {
  const double need = exp.end - exp.begin;
  // Both shares are measured from the level's start. For a level from 100 to 300 with 150 before
  // and 250 now, they are 50 and 150 of 200, and the label reads 150 and 200.
  const auto share = [&](double total) { return qd_CharStatsHelper::filledShare(total - exp.begin, need); };
  panel.halves("img_exp_expect_left", "img_exp_expect_right", share(exp.total));
  panel.halves("img_exp_left", "img_exp_right", share(exp.before));
  panel.text("label_exp_base_level", localText(levelText) + std::to_string(exp.level));
  // Taking the absolute value keeps a minus sign out of the text if the total lies below the
  // level's start.
  panel.text("label_exp", ConvertBaseValueToString(std::abs(exp.total - exp.begin)) + localText(slash) +
                              ConvertBaseValueToString(need));
}
