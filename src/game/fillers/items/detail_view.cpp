/*
 * Fills and runs the detail popup, one class for several documents. The kind picks a row of VIEWS,
 * whose function writes an item into the panel before the view opens; fellows go through
 * showFellow instead, with a record in place of an item id. A view is filled again for each item,
 * so the fillers also have to hide or reset what the last one left. A tap closes it only if both
 * press and release are beside it.
 */
#include "game/fillers/items/detail_view.h"

#include "data/actor_records.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/figures/ui_entity_factory.h"
#include "game/fillers/fishing_fillers.h"
#include "game/fillers/items/item_fillers.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/fillers/skills/skill_panels.h"
#include "game/fillers/skills/skill_tile.h"
#include "game/scenes/panel.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/controls/entity_renderer.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

namespace {

// The number of stat rows that the effect fillers are given, for wearables and weapons alike.
constexpr int STAT_ROWS = 5;

// A view is used again, so it hides the blocks into which its fillers write nothing.
const kv_ItemEquipmentEffectInfoType* showEquipmentBlock(const Panel& panel, int cid) {
  const auto* effects = kv_DataFactory::ItemEquipmentEffectInfo().Get(cid);
  // Just one of the two groups is on, so each call undoes the choice made for the last item.
  panel.enable("group_equipment", effects != nullptr);
  panel.enable("group_no_equipment", effects == nullptr);
  return effects;
}

void fillWearable(const Panel& panel, int cid, std::uint32_t uid) {
  showEquipmentBlock(panel, cid);
  SetItemDetailDefaultInfo(panel, cid, uid);
  SetItemDetailEffectInfo(panel, cid, uid, STAT_ROWS);
}

void fillWeapon(const Panel& panel, int cid, std::uint32_t uid) {
  const auto* effects = showEquipmentBlock(panel, cid);
  // The effect row may be missing, and its skill id may lead to no skill. Either way the group is
  // hidden, so the skill of the last weapon does not show.
  const bool hasSkill = effects && kv_DataFactory::Skill().Get(effects->m_cidSkillEffect_SkillCID);
  panel.enable("group_weapon_skill_info", hasSkill);
  SetItemDetailDefaultInfo(panel, cid, uid);
  SetItemDetailWeaponEffectInfo(panel, cid, uid, STAT_ROWS);
  SetitemDetailWeaponSkillInfo(panel, cid);
}

void fillRod(const Panel& panel, int cid, std::uint32_t uid) {
  // The general part comes first, then what only rods have; lures and fish keep the same order.
  SetItemDetailDefaultInfo(panel, cid, uid);
  SetItemFishRodEffectInfo(panel, cid, uid);
}

void fillLure(const Panel& panel, int cid, std::uint32_t uid) {
  SetItemDetailDefaultInfo(panel, cid, uid);
  SetItemFishLureEffectInfo(panel, cid);
}

void fillFish(const Panel& panel, int cid, std::uint32_t uid) {
  SetItemDetailDefaultInfo(panel, cid, uid);
  panel.text("label_favorite_lure", localText(kv_ConstTIDs::UIDATASETTINGHELPER_HYPHEN));  // not every fish has one
  SetItemFishEffectInfo(panel, cid);
}

// The document is held by reference, so the string must outlive the table. A null fill marks a
// kind that Show cannot open.
struct ViewDef {
  const std::string& document;
  void (*fill)(const Panel& panel, int itemCid, std::uint32_t itemUid);
};

// Indexed by DetailView::Kind, so the rows must follow the order of that enum. The assertion below
// checks only their number; two rows in the wrong order would still build.
const ViewDef VIEWS[] = {
    {kv_ConstVars::ITEMDETAIL_DEFAULT_RES, fillWearable},
    {kv_ConstVars::ITEMDETAIL_COSTUME_RES, fillWearable},
    {kv_ConstVars::ITEMDETAIL_WEAPON_RES, fillWeapon},
    {kv_ConstVars::ITEMDETAIL_FELLOW_RES, nullptr},  // it shows a record
    {kv_ConstVars::ITEMDETAIL_FISHING_ROD_RES, fillRod},
    {kv_ConstVars::ITEMDETAIL_FISHING_LURE_RES, fillLure},
    {kv_ConstVars::ITEMDETAIL_FISHING_FISH_RES, fillFish},
};
static_assert(std::size(VIEWS) == DetailView::KINDS);

// A record for a fellow that the player does not own: level 1, and the basic class of its table
// row. Without that row the class is not set, and showFellow then opens nothing.
CFellowData newFellow(int cid) {
  CFellowData fellow;
  fellow.m_FellowCID = fellow.m_FellowOriginCID = cid;
  fellow.m_sLevel = fellow.m_sClassLevel = 1;
  if (const auto* row = kv_DataFactory::Fellow().Get(cid)) fellow.m_ClassCID = row->m_cidFellow_Basic_Class;
  return fellow;
}

}  // namespace

kv_Ref<DetailView> DetailView::Create(Kind kind) {
  if (!kv_UIMgr::INST) return nullptr;
  auto view = kv_UIMgr::INST->CreateUI_Immediately<DetailView>(VIEWS[kind].document, UILayerGroup::TOP);
  if (!view || !view->initialized()) return nullptr;
  // Set only after creation, so code that runs during it still sees the default kind and must not
  // depend on this.
  view->m_kind = kind;
  return view;
}

void DetailView::InitializedCall() {
  SetBackKey(BackKeyHelper::BackKeyBreakDeActive(GetID()));
  onClick("btn_close", [this] { Close(); });
  // Not every document has to have this list, hence the test.
  if (auto* skills = FindCustomId<kv_ListControl>("list_skill")) skills->setItemRendererClass<SkillTile>();
}

void DetailView::Show(int itemCid, std::uint32_t itemUid) {
  // The view for fellows has no filler for items. It returns before opening, so it does not come
  // up with old contents.
  if (!VIEWS[m_kind].fill) return;
  VIEWS[m_kind].fill(this, itemCid, itemUid);
  open();
}

void DetailView::ShowByUID(int fellowCid, std::uint32_t fellowUid) {
  // The player's own record wins over the content id, which serves only when the uid finds none.
  const CFellowData* own = kv_UserDB::FellowModel().GetFellowData(fellowUid);
  showFellow(own ? *own : newFellow(fellowCid), own != nullptr);
}

void DetailView::ShowByData(int fellowCid, const CFellowData* fellow) {
  // A copy, so that clearing the uid leaves the caller's record as it was.
  CFellowData copy = fellow ? *fellow : newFellow(fellowCid);
  copy.m_FellowUID = 0;  // one of the player's own may have the same
  showFellow(copy, false);
}

// Of a fellow without rows nothing would be written over the last one.
void DetailView::showFellow(const CFellowData& fellow, bool isOwn) {
  const auto* itsClass = kv_DataFactory::Class().Get(fellow.m_ClassCID);
  // Both rows are checked before anything is written. If one is missing, a closed view stays
  // closed and an open one keeps its fellow.
  if (!itsClass || !kv_DataFactory::Fellow().Get(fellow.m_FellowCID)) return;
  const Panel panel(this);
  SetFellowInfo(panel, &fellow);
  qd_UIDataSettingHelper_Tab::SetStat_RoleIcons(panel, itsClass);
  SetFellowSkillInfo(panel, &fellow);
  // Experience is shown only for a fellow of the player's own.
  panel.enable("group_exp", isOwn);
  if (auto* model = panel.find<kv_UIEntityRenderer>("entity_fellow"))
    model->SetTargetEntity(true, qd_UIEntityFactory::CreateFellowEntity(&fellow, nullptr, nullptr, true));
  open();
}

void DetailView::open() {
  // Forgets a press from before, so that a release right after opening does not close the view.
  m_wasPressedBeside = false;
  kv_UIMgr::INST->Active(GetID());
}

void DetailView::Close() {
  // Does nothing on a view that is not active, so callers may close any kind without asking first.
  if (IsActivated()) close();
}

int DetailView::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  m_wasPressedBeside = !CheckIsPicked(point, false);
  return Popup_UI::OnMouseDown(point, mouse);
}

int DetailView::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const int answer = Popup_UI::OnMouseUp(point, mouse);
  // The exchange uses up the press, so each one counts for a single release. A drag from inside to
  // outside, or the other way, leaves the view open. The base class has handled the release by
  // now, and its answer is returned even if the view closes.
  if (std::exchange(m_wasPressedBeside, false) && !CheckIsPicked(point, false)) Close();
  return answer;
}
