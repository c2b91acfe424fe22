/*
 * Draws the rows of the fish book's lists and the popup with a fish's details. A spot tile sums up
 * the catch at its place and, on a tap, has the screen rebuild the fish list. A fish tile shows
 * size and marks, and its icon opens the popup. The marks live twice: in the fishing model, where
 * they are cleared once a marked tile has been drawn in view, and in the row, whose copy keeps
 * them on screen meanwhile.
 */
#include "game/fishing/fishing_book_tiles.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/fillers/fishing_fillers.h"
#include "game/fillers/items/item_fillers.h"
#include "game/fillers/items/item_icon.h"
#include "game/fishing/fishing_book_screen.h"
#include "game/worldmap/fishing_places.h"
#include "objects/result.h"
#include "player/pastimes/fishing_model.h"
#include "player/user_db.h"
#include "rules/fishing_helper.h"
#include "ui/controls/entity_renderer.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

namespace {

// Fish and items have separate keys, so the id is converted first. The result can be null, for
// which the callers show a grade of 0.
const kv_ItemBaseInfoType* itemOf(const kv_FishInfoType& fish) {
  return kv_DataFactory::ItemBaseInfo().Get(kv_FishingHelper::ConvFishCidToItemCid(fish.m_cidKey));
}

// Halves red, green and blue and leaves alpha alone. It also writes the full light back, so a tile
// that was dark for one row does not stay so for the next.
void darken(kv_CoreControl& panel, bool isDark) {
  const double light = isDark ? 0.5 : 1;
  panel.setLocalColor(kv_ColorMatrix::tint(light, light, light, 1));
}

void openDetails(const kv_FishInfoType& fish) {
  // Made before the popup, which takes its closing handler. It can watch the window only once that
  // exists.
  kv_DialogCloser closer;
  const auto window = kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE03, kv_ConstVars::FISHING_BOOK_FISH_POPUP_RES, {.handlers = {closer.closing()}});
  closer.watch(window);
  if (!window) return;
  const kv_FishingModel& records = kv_UserDB::FishingModel();
  const CFishData* const caught = records.GetFishData(fish.m_cidKey);
  const kv_ItemBaseInfoType* const item = itemOf(fish);
  const Panel panel(&window->content());
  // Only these two fillers need an item. Size, records and stars are shown without one.
  if (item) {
    SetItemDetailDefaultInfo(panel, item->m_cidKey);
    SetItemFishEffectInfo(panel, item->m_cidKey);
  }
  // A fish not caught yet is passed on with a size of 0.
  showFishSize(panel, fish, caught ? caught->m_nFishSizeRecord : 0);
  panel.foreignText("label_best_user", records.GetFishRecordName(fish.m_cidKey));
  panel.text("label_best_size", kv_FishingHelper::SizeToString(records.GetFishRecordSize(fish.m_cidKey)));
  showFishStars(panel, "group_grade", item ? int(item->m_eItem_Grade) : 0);
}

}  // namespace

// --- A spot ---

int db_FishingSpot::placeCid() const { return m_FishingSpot->m_Linked_FishingPlace.m_cidFishingPlace; }

void kv_TileFishingSpot::InitializedCall() {
  // Made once for the tile. setData only exchanges the entity that it draws.
  m_model = kv_ControlFactory::Create<kv_UIEntityRenderer>();
  FindCustomId_Safety("group_dummy").AddChild(m_model);
}

void kv_TileFishingSpot::setData(kv_ListItem item) {
  MarkedTile::setData(item);
  const auto* const row = dataAs<db_FishingSpot>();
  SetEnableUI(this, row != nullptr);
  if (!row) return;
  const kv_FishingModel& records = kv_UserDB::FishingModel();
  const auto* const spawn = records.GetFishSpawnInfo(row->placeCid());
  // Counts the entries that resolve to a fish, which are the same ones that the fish list shows.
  const int kinds = spawn ? int(std::ranges::count_if(spawn->m_vecFish, kv_FishingHelper::fishOf)) : 0;
  const int caught = spawn ? records.GetFishListTypeCatchCount(spawn->m_vecFish) : 0;
  Set_UILabelText("label_main_text", localText(row->m_FishingSpot->m_Text_Info.m_nName_TID));
  Set_UILabelText("label_sub_text", std::to_string(caught) + '/' + std::to_string(kinds));
  // Without spawn info both counts are 0 and would match, so the place would look complete.
  // Testing spawn prevents that.
  SetEnableUI(FindCustomId("img_complete"), spawn && caught == kinds);

  const auto model = makeShownSpot(*row->m_FishingSpot);
  // One fish with either mark is enough. This asks the model and not the rows of the fish list, so
  // the sign changes only when this tile is set again.
  model->SetNewMission(spawn && std::ranges::any_of(spawn->m_vecFish, [&](const kv_FishType& fish) {
                         return records.IsFishNewCatch(fish.m_cidFishCID) || records.IsFishNewRecord(fish.m_cidFishCID);
                       }));
  m_model->SetTargetEntity(true, model);
  const auto* const place = kv_DataFactory::FishingPlaceInfo().Get(row->placeCid());
  // A place without a row counts as closed, like one whose opening condition is not met.
  lock(!place || kv_FishingHelper::CheckFishiPlaceOpeningCondition(*place) != kv_S_OK);
}

// Sets all three for either state, so a tile that passes from a closed spot to an open one is
// light and takes input again.
void kv_TileFishingSpot::lock(bool isLocked) {
  darken(FindCustomId_Safety("group_panel"), isLocked);
  SetInputEnable(!isLocked);
  SetEnableUI(FindCustomId("img_lock"), isLocked);
}

void kv_TileFishingSpot::OnClick() {
  const auto* const row = dataAs<db_FishingSpot>();
  auto* const book = kv_AwakeScreen<FishingBook_UI>(UIFileCID::FishBook);
  if (row && book) book->SetFishList(row->placeCid());
}

// --- A fish ---

db_Fish::db_Fish(const kv_FishInfoType& fish)
    : m_Fish(&fish),
      isNew(kv_UserDB::FishingModel().IsFishNewCatch(fish.m_cidKey)),
      isRecord(kv_UserDB::FishingModel().IsFishNewRecord(fish.m_cidKey)) {}

void kv_TileFishingFish::InitializedCall() {
  bind("icon_fish", m_icon);
  // Reads the row at the time of the tap, so it opens the fish that the tile holds then and not
  // the one it began with.
  onClick("icon_fish", [this] {
    if (const auto* const row = dataAs<db_Fish>()) openDetails(*row->m_Fish);
  });
}

void kv_TileFishingFish::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<db_Fish>();
  SetVisible_NoAnim(row != nullptr);
  // Cleared before the early return, so that a tile without a row cannot keep the mark of its
  // former fish. showCatch sets it again where it applies.
  m_hasUnseenMark = false;
  if (!row) return;
  const kv_ItemBaseInfoType* const itemInfo = itemOf(*row->m_Fish);
  m_icon->Set_ItemType(itemInfo, 0);
  Set_UIControlVisible("img_boss", row->m_Fish->m_eFishGradeType == FishGradeType::Boss);
  Set_UILabelText("label_name", localText(row->m_Fish->m_Desc.m_nName_TID));
  showFishStars(this, "group_grade", itemInfo ? int(itemInfo->m_eItem_Grade) : 0);
  showCatch(*row);
  kv_FishingHelper::SyncBestRecord(row->m_Fish->m_cidKey);
}

// Everything here hinges on the catch: without one the marks stay hidden whatever the row's flags
// say, and the tile is dark.
void kv_TileFishingFish::showCatch(const db_Fish& row) {
  const CFishData* const caught = kv_UserDB::FishingModel().GetFishData(row.m_Fish->m_cidKey);
  Set_UIControlVisible("group_fish_size", caught);
  Set_UIControlVisible("group_fish_not_catch", !caught);
  Set_UIControlVisible("img_new", caught && row.isNew);
  Set_UIControlVisible("img_new_record", caught && row.isRecord);
  // Only notes that a mark is on the tile. InRender clears it in the model once the tile is in
  // view.
  m_hasUnseenMark = caught && (row.isNew || row.isRecord);
  Set_UILabelText("label_size", caught ? kv_FishingHelper::SizeToString(caught->m_nFishSizeRecord) : "");
  darken(FindCustomId_Safety("group_panel"), !caught);
}

// A list also draws a line beyond its end.
bool kv_TileFishingFish::isInView() const {
  const kv_CoreControl* const list = Parent();
  // The tile's middle decides. In a list 600 high, a tile 100 high is in view at -50, where its
  // middle is 0, but not at -51, nor at 550, where the middle is 600.
  const int middle = local_y() + height() / 2;
  return list && middle >= 0 && middle < list->height();
}

// A list may give a row its item more than once before it is seen.
void kv_TileFishingFish::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_TileControl::InRender(renderer, args);
  const auto* const row = dataAs<db_Fish>();
  if (!row || !m_hasUnseenMark || !isInView()) return;
  // Makes the writes below happen once and not at every draw. They reach only the model: the
  // images and the row's flags stay, so the player goes on seeing the marks until the list is made
  // again.
  m_hasUnseenMark = false;
  kv_FishingModel& records = kv_UserDB::FishingModel();
  records.SetFishNewCatchState(row->m_Fish->m_cidKey, false);
  records.SetFishNewRecordState(row->m_Fish->m_cidKey, false);
}
