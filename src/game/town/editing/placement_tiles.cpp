/*
 * Draws the tiles of the two placement lists and works out which of them can be chosen. setData
 * gives a tile its row, or the look of an empty place when there is none. For a building, refresh
 * then settles on existing, locked, too early or possible, and sets lock, enabling and colour from
 * that; the build list reads the outcome when the tile is tapped. Colour changes add up in
 * LocalColor, so resetting it has to come before a new tint.
 */
#include "game/town/editing/placement_tiles.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/building_tables.h"
#include "engine/mouse.h"
#include "player/items/item.h"
#include "rules/build_checks.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_material.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"

using namespace qd_BuildValidateChkHelper;

namespace {

constexpr double GREY = 0.2, BRIGHTER = 0.2;
constexpr int REDDER = 80;

}  // namespace

int kv_TilePlacement::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const kv_Ref held(this);
  // The release is first run through the handling of a press, and only a point that this accepts
  // can toggle the selection.
  const int answer = OnMouseDown(point, mouse);
  if (answer == kv_ReturnCodeType::E_FAILED_CONTINUE) return kv_ReturnCodeType::S_OK_BREAK;
  if (mouse.IsKeyUp(kv_MouseType::LBUTTON)) setSelected(!selected);
  return answer;
}

// --- Buildings ---

void kv_TileBuild::InitializedCall() {
  bind("icon", m_icon);
  bind("lock", m_lock);
  bindOptional("panel_selected", m_frame);
}

void kv_TileBuild::setData(kv_ListItem item) {
  kv_TilePlacement::setData(item);
  m_icon->SetCategory(IconType::BUILDING);
  if (item) return refresh();
  m_icon->index = -1;
  // Reset first, or the grey would be laid over the tint of the row shown before.
  LocalColor() = {};
  LocalColor().concatGrayScale(GREY);
}

bool kv_TileBuild::IsLockVisible() const { return m_lock->visible(); }

void kv_TileBuild::refresh() {
  const auto* const level = dataAs<const kv_BuildingLevelInfoType*>();
  if (!level) return;
  m_icon->index = kv_ConstVars::TILEBUILD_ICON_BUILD;
  // A level counts as existing also when no further building may be put up at all, not just when
  // this one already stands.
  m_isExisting = !ChkRemainBuildCount() || !ChkPossibleUniqueBuild(level);
  // Each condition excludes those before it, so at most one holds. A level that lacks its NPC and
  // also asks for a higher player level shows the lock and not the red.
  const bool isLocked = !m_isExisting && !ChkQualification_NPC(level);
  const bool isTooEarly = !m_isExisting && !isLocked && !ChkQualification_Userevel(level);
  m_isPossible = !m_isExisting && !isLocked && !isTooEarly;

  m_lock->setVisible(isLocked);
  // Locked and too early tiles stay enabled, so that a tap can still bring up their hint or popup.
  SetEnable(!m_isExisting);
  LocalColor() = {};
  if (m_isExisting) LocalColor().concatGrayScale(GREY);
  if (isTooEarly) LocalColor().concatAdvanceColor(1, 1, 1, 1, REDDER, 0, 0, 0);
}

void kv_TileBuild::onSelect() {
  // The frame is bound as optional and may be missing. A locked tile gets none, since it only
  // gives a hint.
  if (m_frame && !IsLockVisible()) m_frame->setVisible(true);
}

void kv_TileBuild::onRemoveSelect() {
  if (m_frame) m_frame->setVisible(false);
  // The conditions are checked anew, so a tile that loses its selection also catches up with what
  // has changed.
  refresh();
}

// --- Decorations ---

void kv_TileDeco::InitializedCall() {
  bind("icon", m_icon);
  bind("stack", m_stack);
  m_icon->SetCategory(IconType::DECO);
  show(-1, "");
  showPossible(false);
}

void kv_TileDeco::setData(kv_ListItem item) {
  kv_TilePlacement::setData(item);
  if (!item) {
    show(-1, "");
    LocalColor() = {};
    LocalColor().concatGrayScale(GREY);
    // An empty place is grey but stays enabled, unlike a decoration that showPossible greys.
    return SetEnable(true);
  }
  const auto* const held = dataAs<kv_ItemBase>();
  if (!held) return;
  if (const kv_ItemBaseInfoType* const row = held->itemInfo())
    show(row->m_nItem_UI_Icon, std::to_string(held->stack()));
  showPossible(ChkRemainBuildCount());
}

void kv_TileDeco::show(int icon, std::string_view stack) {
  m_icon->index = icon;
  m_stack->setText(stack);
}

void kv_TileDeco::showPossible(bool isPossible) {
  if (isPossible) LocalColor() = {};
  else LocalColor().concatGrayScale(GREY);
  SetEnable(isPossible);
}

void kv_TileDeco::setSelected(bool on) {
  kv_TilePlacement::setSelected(on);
  if (on) LocalColor().concatBrightness(BRIGHTER);
  else showPossible(true);
}

// --- Their bar ---

void kv_FitPlacementBar(kv_ListControl& list, kv_CoreControl& background, int rows) {
  const int shown = std::min(rows, kv_ConstVars::BUILDLIST_NUM_MAX_VISIBLE);
  const int gap = list.itemgab(), width = kv_ConstVars::BUILDLIST_WIDTH_ITEM;
  // Gaps lie only between tiles: 3 tiles of 100 with gaps of 10 give 320. With no rows the sum
  // would be -10, which the lower bound turns into 0.
  list.setWidth(std::max(0, shown * (width + gap) - gap));
  background.setWidth(shown * width);
  background.setVisible(shown > 0);
}
