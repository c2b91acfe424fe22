/*
 * Chooses the detail view that suits an item or a fellow and opens it. An item's row gives a kind,
 * the kind an entry in the shared state, and that view fills itself. CreateUI runs before a view
 * is opened and makes those that are missing, so callers need not prepare anything. While a
 * loading screen is up, requests to show are refused. The end of the code maps slots, elements and
 * grades to texts and icons.
 */
#include "game/fillers/items/item_detail_view_helper.h"

#include <array>
#include <optional>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/detail_view.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/items/item.h"
#include "ui/controls/icon.h"
#include "ui/ui_mgr.h"

namespace {

using Kind = DetailView::Kind;

struct State {
  // Weak, so this table keeps no view alive, and an entry whose view is gone reads as null.
  std::array<kv_Weak<DetailView>, DetailView::KINDS> views;  // a change of place destroys them
  bool foundNoView = false;
};
// Made with new and not deleted, so no destructor runs at exit and late calls still find it.
State& state = *new State;

// The strong reference ends with this line, so use the pointer at once and do not store it.
DetailView* existing(int kind) { return state.views[std::size_t(kind)].lock().get(); }

// Still null when the view could not be created.
DetailView* made(Kind kind) {
  ItemDetailViewHelper::CreateUI();
  return existing(kind);
}

// The slot is tested before the category, so an item with a rod's slot gets the rod view whatever
// its category says. Lures and fish are told by category, after structures and materials. An
// unknown item, or one that fits nowhere, has no kind.
std::optional<Kind> kindOf(const kv_ItemBaseInfoType* item) {
  using Slot = ItemEquipSlotType;
  if (!item) return std::nullopt;
  const int slot = item->m_eLink_EquipSlot;
  if (slot == Slot::Weapon) return DetailView::ItemDetail_Weapon;
  if (slot >= Slot::Hair && slot <= Slot::Accessory) return DetailView::ItemDetail_DefaultUI;
  if (slot == Slot::SetCostume) return DetailView::ItemDetail_SetCostumeUI;
  if (slot == Slot::FishingRod) return DetailView::ItemDetail_Fishing_Rod;
  if (isStructureOrMaterial(*item)) return DetailView::ItemDetail_DefaultUI;
  if (item->m_eItem_Category == ItemCategoryType::Fishing_Lure) return DetailView::ItemDetail_Fishing_Lure;
  if (item->m_eItem_Category == ItemCategoryType::Fish) return DetailView::ItemDetail_Fishing_Fish;
  return std::nullopt;
}

void closeView(int kind) {
  if (DetailView* view = existing(kind)) view->Close();
}

template <class T>
T at(int index, std::initializer_list<T> values) {
  // Outside the list the answer is T{}, which is 0 for the numbers used here. The sign is tested
  // before the cast.
  return index >= 0 && std::size_t(index) < values.size() ? values.begin()[index] : T{};
}

}  // namespace

namespace ItemDetailViewHelper {

// True means that no kind fits the item. False covers both a view that was asked to open and a
// refusal during loading, so it does not prove that something is on the screen.
bool Show(kv_CoreControl*, int itemCid, std::uint32_t itemUid) {
  if (qd_LoadingBarHelper::NowLoading()) return false;
  CreateUI();
  const auto kind = kindOf(kv_DataFactory::ItemBaseInfo().Get(itemCid));
  // Remembered for Hide, and set anew by each call that gets past the loading test.
  state.foundNoView = !kind;
  if (!kind) closeView(DetailView::ItemDetail_DefaultUI);
  else if (DetailView* view = existing(*kind)) view->Show(itemCid, itemUid);
  return !kind;
}

void Show(const kv_ItemBase* item) {
  if (item) Show(nullptr, item->itemCID(), item->itemUID());
}

// The point is not used: the view opens where Show puts it.
void ShowAt(kv_Point, int itemCid, std::uint32_t itemUid) { Show(nullptr, itemCid, itemUid); }

bool ShowFellowInfo(int fellowCid, std::uint32_t fellowUid) {
  if (qd_LoadingBarHelper::NowLoading()) return false;
  // The answer below is true even if no view could be made; only loading gives false.
  if (DetailView* view = made(DetailView::ItemDetail_Fellow)) view->ShowByUID(fellowCid, fellowUid);
  return true;
}

bool ShowFellowInfoByData(int fellowCid, const CFellowData* fellow) {
  if (qd_LoadingBarHelper::NowLoading()) return false;
  if (DetailView* view = made(DetailView::ItemDetail_Fellow)) view->ShowByData(fellowCid, fellow);
  return true;
}

void Hide() {
  // Acts only when the last item shown had no kind, and once. A view that Show opened for an item
  // stays open.
  if (std::exchange(state.foundNoView, false)) closeView(DetailView::ItemDetail_DefaultUI);
}

void CreateUI() {
  // Only empty entries are filled, so repeated calls are cheap and open views stay. A kind that
  // could not be created stays null and is tried again next time.
  for (int kind = 0; kind < DetailView::KINDS; ++kind)
    if (!existing(kind)) state.views[std::size_t(kind)] = DetailView::Create(Kind(kind)).get();
}

void CloseAll() {
  for (int kind = 0; kind < DetailView::KINDS; ++kind) closeView(kind);
  state.foundNoView = false;
}

void DestroyAll() {
  // The UI manager is used only if a view exists. Clearing the table afterwards keeps a destroyed
  // view that something still holds from being found again; the next CreateUI makes new ones.
  for (int kind = 0; kind < DetailView::KINDS; ++kind)
    if (DetailView* view = existing(kind)) kv_UIMgr::INST->Destroy(view);
  state.views = {};
}

bool IsCanItemUpgrade(int itemCid) {
  const auto* item = kv_DataFactory::ItemBaseInfo().Get(itemCid);
  // A recipe id of 0 means that there is no upgrade.
  return item && item->m_cidItem_UpgradeRecipe != 0;
}

int ConvertIconTypeToString(std::string_view name) { return kv_IconCategoryNamed(name); }

// The texts and the icons of the slots have the same names.
#define SLOTS(Of)                                                                                                \
  {                                                                                                              \
    Of::ITEMDETAIL_VIEW_NONE, Of::ITEMDETAIL_VIEW_WEAPON, Of::ITEMDETAIL_VIEW_HAIR, Of::ITEMDETAIL_VIEW_FACETOP, \
        Of::ITEMDETAIL_VIEW_FACE, Of::ITEMDETAIL_VIEW_FREEPART, Of::ITEMDETAIL_VIEW_BODYBACK,                    \
        Of::ITEMDETAIL_VIEW_JAKET, Of::ITEMDETAIL_VIEW_PANTS, Of::ITEMDETAIL_VIEW_SPECIFIC,                      \
        Of::ITEMDETAIL_VIEW_ACCESSORY01, Of::ITEMDETAIL_VIEW_ACCESSORY02                                         \
  }
// The list has twelve entries and goes by the slot's number: 1 gives the weapon, 11 the second
// accessory, 12 gives 0.
std::uint32_t EquipSlotNameTID(int slot) { return at<std::uint32_t>(slot, SLOTS(kv_ConstTIDs)); }
int EquipSlotIconIndex(int slot) { return at<int>(slot, SLOTS(kv_ConstVars)); }
#undef SLOTS

std::uint32_t ElementalNameTID(int element) {
  using T = kv_ConstTIDs;
  // Nine entries, by the element's number from 0 to 8; any other gives 0.
  return at<std::uint32_t>(
      element,
      {T::ITEMDETAIL_VIEW_ELEMENTAL_NONE, T::ITEMDETAIL_VIEW_ELEMENTAL_FIRE, T::ITEMDETAIL_VIEW_ELEMENTAL_WATER,
       T::ITEMDETAIL_VIEW_ELEMENTAL_WIND, T::ITEMDETAIL_VIEW_ELEMENTAL_EARTH, T::ITEMDETAIL_VIEW_ELEMENTAL_DARK,
       T::ITEMDETAIL_VIEW_ELEMENTAL_LIGHT, T::ITEMDETAIL_VIEW_ELEMENTAL_ZERO, T::ITEMDETAIL_VIEW_ELEMENTAL_ALL});
}

// Grades 0 to 10, so 2 gives 956. Grade 10 has the same icon as 0, and a grade outside the list
// gives 0.
int ItemIconGradeIndex(int grade) { return at(grade, {945, 949, 956, 951, 955, 953, 950, 952, 947, 948, 945}); }

}  // namespace ItemDetailViewHelper
