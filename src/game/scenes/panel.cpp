/*
 * Fills the controls of a layout and makes the texts that go into them. The writing methods look
 * their control up through find(), which gives null for a missing layout, id or type, and then do
 * nothing. Nothing is cached, so each call searches the layout again. The free functions below
 * build strings from numbers and localized texts; percentText() and the numeric outOf() both go
 * through ConvertBaseValueToString().
 */
#include "game/scenes/panel.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/image_material.h"
#include "ui/controls/skinable.h"
#include "ui/text/text_label.h"
#include "ui/text/text_markup.h"

namespace qd_UIDataSettingHelper {
namespace {

using TID = kv_ConstTIDs;

constexpr std::uint32_t NOT_REINFORCED_TID = 7209952;
constexpr int STAR_MAX = 5, STAR_WIDTH = 26;
constexpr double STAR_SPACE = 15;

// The comparison is false for NaN, which therefore gives 0 like a negative ratio; 1.7 gives 1.
double share(double ratio) { return ratio > 0 ? std::min(ratio, 1.0) : 0; }

}  // namespace

kv_CoreControl* Panel::control(std::string_view base) const {
  if (!m_layout) return nullptr;
  return m_prefix.empty() && m_postfix.empty() ? m_layout->FindCustomId(base) : m_layout->FindCustomId(id(base));
}

Panel Panel::skin(std::string_view base) const {
  const auto* host = find<kv_Skinable>(base);
  // The pointer turns into a Panel without prefix or postfix. A null one makes a Panel that skips
  // everything, so callers need no check.
  return host ? host->Content() : nullptr;
}

void Panel::text(std::string_view base, std::string_view text) const {
  if (auto* label = find<kv_TextLabel>(base)) label->setText(text);
}

void Panel::text(std::string_view base, std::string_view text, bool isShown) const {
  auto* label = find<kv_TextLabel>(base);
  if (!label) return;
  label->setText(text);
  label->setVisible(isShown);
}

void Panel::foreignText(std::string_view base, std::string_view foreign) const {
  text(base, kv_TextMarkup::plain(foreign));
}

void Panel::icon(std::string_view base, IconType category, int index) const {
  kv_Icon* icon = find<kv_Icon>(base);
  if (!icon) return;
  icon->SetCategory(category);
  icon->index = index;
}

void Panel::picture(std::string_view base, std::string_view path) const {
  if (auto* image = find<kv_ImageLoadable>(base)) image->setImage(path);
}

void Panel::enable(std::string_view base, bool isEnabled) const { SetEnableUI(control(base), isEnabled); }

void Panel::bar(std::string_view base, double ratio) const {
  if (auto* image = find<kv_ImageMaterial>(base)) image->SetUVOffsetRate(0, 0, share(ratio), 1, true);
}

void Panel::halves(std::string_view left, std::string_view right, double ratio) const {
  auto *first = find<kv_ImageMaterial>(left), *second = find<kv_ImageMaterial>(right);
  if (!first || !second) return;
  // At 0.75 the left image gets share(1.5) = 1 and the right one starts at 1 - share(0.5) = 0.5.
  // At 0.3 the left gets 0.6 and the right starts at 1, which leaves it empty.
  first->SetUVOffsetRate(0, 0, share(ratio * 2), 1, false);
  second->SetUVOffsetRate(1 - share((ratio - 0.5) * 2), 0, 1, 1, true);
}

void Panel::stars(std::string_view base, int rarity) const {
  const auto* group = find<kv_Group>(base);
  if (!group) return;
  // Integer division picks the row: rarity 3 gives first 0 and count 3, rarity 6 gives first 5 and
  // count 1. Rarity 0 or less gives no positive count, so no star shows.
  const int first = STAR_MAX * (std::max(rarity, 0) / (STAR_MAX + 1)), count = (rarity - first) % (STAR_MAX + 1);
  // The gap shrinks when five stars would not fit: a width of 190 leaves (190 - 130) / 4 = 15, a
  // width of 150 only 5.
  const double gap = std::min(STAR_SPACE, (group->width() - STAR_MAX * STAR_WIDTH) / (STAR_MAX - 1.0));
  // Three stars in a width of 190 take 78 plus two gaps of 15, so they start at (190 - 78 - 30) /
  // 2 = 41 and stand at 41, 82 and 123.
  const double left = (group->width() - count * STAR_WIDTH - (count - 1) * gap) * 0.5;
  for (int place = 0; place < int(group->Children().size()); ++place) {
    kv_CoreControl& star = *group->Children()[std::size_t(place)];
    const bool isShown = place >= first && place - first < count;
    star.setVisible(isShown);
    if (isShown) star.setLocal_x(kv_ToInt(left + (place - first) * (STAR_WIDTH + gap)));
  }
}

void writeChild(const kv_CoreControl* parent, std::size_t place, std::string_view text) {
  if (auto* label = childAt<kv_TextLabel>(parent, place)) label->setText(text);
}

const std::string& localText(std::int64_t tid) { return kv_TextL10N::INST().Get(std::uint32_t(tid)); }

std::string ConvertBaseValueToString(double value, bool isFloat) {
  // With isFloat 12.349 becomes 1234 hundredths and then 12.34; without it, 12.
  return kv_NumberText(kv_FiniteOrZero(isFloat ? std::floor(value * 100) / 100 : std::floor(value)));
}

std::string GetNumberStringByComma(int number) {
  // Widened before abs(), because the lowest int has no positive counterpart in int. The sign is
  // put back by hand.
  return (number < 0 ? "-" : "") + fmt::to_string(fmt::group_digits(std::abs(std::int64_t(number))));
}

std::string GetReinforceValue(int count) {
  return count > 0 ? localText(TID::UIDATASETTINGHELPER_PLUS) + std::to_string(count) : localText(NOT_REINFORCED_TID);
}

std::string levelText(int level) { return localText(TID::UIDATASETTINGHELPER_LV) + std::to_string(level); }

std::string maxMark(bool isAtLimit) { return isAtLimit ? ' ' + localText(TID::UIDATASETTINGHELPER_MAX) : ""; }

std::string percentText(double ratio) {
  return ConvertBaseValueToString(ratio * 100) + localText(TID::UIDATASETTINGHELPER_PERCENT);
}

std::string outOf(std::string_view value, std::string_view maximum) {
  return std::string(value).append(localText(TID::UIDATASETTINGHELPER_SLASH)).append(maximum);
}

std::string outOf(double value, double maximum) {
  return outOf(ConvertBaseValueToString(value), ConvertBaseValueToString(maximum));
}

}  // namespace qd_UIDataSettingHelper
