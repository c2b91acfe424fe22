#pragma once

#include <algorithm>

#include "game/menu/npc_screen.h"
#include "ui/lists/list_control.h"
#include "ui/screens/screen_part.h"

struct CategoryData;
struct kv_StoreInfoType;

// The base of the NPCs' stores: tabs, the keeper's greeting and farewell, and the wait for answers. Its layout is the
// skin's block store_page. A store gives its kind and fills its list:
//
//   StoreSell_UI::StoreSell_UI() : Store_UI(SHOP_SELL) {}
//   void StoreSell_UI::UpdateItemList() { m_ListItem->DataProvider().Set(…); }  // for CurrentCategory()
//   void StoreSell_UI::OnSendSell(…) { beginRequest(); }
//   void StoreSell_UI::OnRecvSell(const CPacket_RESELL_ITEM_RES& answer) {
//     if (!endRequest(answer.m_sErrorCode)) return;  // it has shown the error
//     …
//   }
//
// All stores share one visit, which outlives them: see NPC_UI.
class Store_UI : public NPC_UI {
 public:
  enum : int { SHOP_FIRST, SHOP_BUY, SHOP_SELL, SHOP_CRAFT, SHOP_REPAIR };  // the first: the keeper has yet to greet
  static constexpr int CATEGORY_ALL = 0;

  using ErrorPopup = void (*)(int errorCode);
  explicit Store_UI(int kind = SHOP_FIRST, ErrorPopup showOwnError = nullptr)  // for codes that the error table lacks
      : m_kind(kind), m_showOwnError(showOwnError) {}

  // The player is leaving for the root: a store that closes says farewell.
  static inline bool& IsOut = kv_ClientState<bool>();
  static int ShopCategory() { return ms_ShopCategory; }
  static void SetShopCategory(int kind) { ms_ShopCategory = kind; }
  static const kv_StoreInfoType* StoreOf(int buildingCid);
  static const kv_StoreInfoType* StoreInfo() { return ms_StoreInfo; }  // null for a building that has none

  // Each change of the visit fills the tabs or the list anew, also while the rest of it is still the last one's.
  void SetInfo(const kv_BuildingLevelInfoType* buildingLevelInfo) override;
  void setBuildingLevelInfo(const kv_BuildingLevelInfoType* value) override;
  void setBuildingInfo(const kv_BuildingInfoType* value) override;
  void setStoreInfo(const kv_StoreInfoType* value);

  int CurrentCategory() const { return m_CurCategory; }
  virtual void setCurrentCategory(int category);  // the player has tapped its tab

 protected:
  // Derived stores call these first.
  void InitializedCall() override;
  void ActivedCall() override;  // greets
  void DeActivatingCall() override;
  void redraw() override;

  virtual void UpdateCategoryList();  // the categories of the building
  virtual void UpdateItemList();
  void showTabs(std::vector<CategoryData> tabs);  // marks the current one

  // Fills the list anew. The row that the player has chosen stays chosen, wherever its subject stands now.
  template <class Row, class Subject>
  void showRows(const std::vector<Row>& rows, Subject Row::*subject) {
    const Row* const chosen = m_ListItem->DataProvider().getItemAt<Row>(m_ListItem->selectedIndex());
    const Subject kept = chosen ? chosen->*subject : nullptr;
    m_ListItem->setSelectedIndices({});
    m_ListItem->DataProvider().Set(rows);
    const auto found = std::ranges::find(rows, kept, subject);
    if (found != rows.end()) chooseAgain(int(found - rows.begin()));
  }

  // While requests are under way the store takes no input.
  void beginRequest() { m_lock->begin(); }
  bool endRequest(int errorCode);  // false for an error, which it shows
  bool isWaiting() const { return m_lock->isHeld(); }

  kv_Ref<kv_ListControl> m_ListCategory, m_ListItem;  // null where a store has none

 private:
  void greet();
  void chooseAgain(int row);

  static inline int& ms_ShopCategory = kv_ClientState<int>(SHOP_FIRST);
  static inline auto& ms_StoreInfo = kv_ClientState<const kv_StoreInfoType*>();

  const int m_kind;
  const ErrorPopup m_showOwnError;
  int m_CurCategory = CATEGORY_ALL;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};
