/*
 * Shows and stores two choices: how many players are drawn, and at what quality. Both are kept as
 * positions in the tables below; only the limit is translated to and from a stored number. After
 * bind() has read the stored values, each tap goes through choose(), which marks the buttons and
 * stores both.
 */
#include "game/options/render_tab.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "engine/game_option.h"
#include "game/scenes/panel.h"

namespace {

// The position is the option's number, used for the buttons and in choose() alike, so a new row
// must keep to this order.
constexpr std::pair<const char*, int> LIMITS[] = {{"ID_render_user30", GameOption::RENDERING_USER_MIN},
                                                  {"ID_render_user50", 50},
                                                  {"ID_render_user80", 80},
                                                  {"ID_render_user_unlimit", GameOption::RENDERING_USER_UNLIMITED}};
// Here the position itself is what is stored as the quality.
constexpr const char* QUALITIES[] = {"ID_quality_low", "ID_quality_medium", "ID_quality_high"};

// A stored number that no row has counts as the last row, unlimited. The result is therefore a
// valid index into LIMITS: 80, for one, gives 2.
int optionOf(int limit) {
  const auto found = std::ranges::find(LIMITS, limit, &std::pair<const char*, int>::second);
  return found == std::end(LIMITS) ? int(std::size(LIMITS)) - 1 : int(found - LIMITS);
}

// A number outside the list leaves all its buttons grey and without a tick.
void mark(const std::vector<kv_CoreControl*>& options, int chosen) {
  constexpr std::size_t CHECK_BUTTON_IDX = 2;
  for (int i = 0; kv_CoreControl* const option : options) {
    const bool isChosen = i++ == chosen;
    kv_ColorMatrix color;
    if (!isChosen) color.setGrayScale(kv_ConstVars::OPTIONSETTING_DISABLE_GRAY);
    option->setLocalColor(color);
    if (auto* const tick = qd_UIDataSettingHelper::childAt<kv_CoreControl>(option, CHECK_BUTTON_IDX))
      tick->setVisible(isChosen);
  }
}

}  // namespace

void RenderTab::bind(kv_CoreLayerUI& screen) {
  for (int i = 0; const auto& [id, limit] : LIMITS) {
    m_limits.push_back(&screen.FindCustomId_Safety(id));
    // Each handler keeps its own option number, but reads the other choice at the tap, so it
    // passes on the current one.
    screen.onClick(id, [this, option = i++] { choose(option, m_iSelectQulity); });
  }
  for (int i = 0; const char* const id : QUALITIES) {
    m_qualities.push_back(&screen.FindCustomId_Safety(id));
    screen.onClick(id, [this, option = i++] { choose(m_iSelectRenderUserNum, option); });
  }
  m_iSelectRenderUserNum = optionOf(GameOption::LimitRenderingUser());
  m_iSelectQulity = GameOption::RenderingQuality();
  mark(m_limits, m_iSelectRenderUserNum);
  mark(m_qualities, m_iSelectQulity);
}

// Takes positions, not values. The limit must lie within LIMITS, which holds for the taps and for
// what optionOf() gives.
void RenderTab::choose(int limit, int quality) {
  m_iSelectRenderUserNum = limit, m_iSelectQulity = quality;
  mark(m_limits, limit);
  mark(m_qualities, quality);
  GameOption::setLimitRenderingUser(LIMITS[limit].second);
  GameOption::setRenderingQuality(quality);
}
