#pragma once

#include <array>
#include <map>
#include <optional>
#include <vector>

#include "player/model_base.h"
#include "protocol/records/shop_records.h"
#include "ui/core/list_collection_data.h"

struct CPacket_CASHITEM_EVENT_LIST_RES;
struct kv_CashItemGoodsDetailType;
struct kv_CashItemInfoType;

// An offer of the premium store as a row of its lists.
class StoreData final : public kv_IListCollectionData {
 public:
  const kv_CashItemInfoType* data = nullptr;  // null once disposed
  // What the server last said of it, if it ever did.
  bool m_isServerInfo = false;
  int m_sortNo = 0;
  std::optional<CCashItemEventData> m_serverGachaInfo;

  void dispose() override;
};

// What the premium store has on sale: the table's lotteries as far as the server lists them, and its coupons. It also
// knows the two marks of the buttons that lead there. It raises no events.
class kv_GachaModel final : public kv_ReadyModel {
 public:
  enum : int {
    CategoryTypeUndefined = -1,
    CategoryTypeGacha,      // for premium currency; only the first four
    CategoryTypeGachaFree,  // for money, friend points or an item
    CategoryTypeCoupon,
    CategoryTypeDragonstone,  // the store itself puts the packs of premium currency here
    CategoryTypeFellowpoint,
    CategoryTypeCount
  };
  using Categories = std::array<std::vector<kv_Ref<StoreData>>, CategoryTypeCount>;

  using kv_ReadyModel::kv_ReadyModel;
  void dispose() override;
  void ClearAll() override { m_onSale.clear(); }

  // An empty list keeps the offers. They count as seen when a list comes while the store is open.
  void SetGachaListData(const CPacket_CASHITEM_EVENT_LIST_RES& answer, bool isOpenStore);
  void UpdateInfo();  // fills the categories anew; while the server has listed nothing, with every lottery

  Categories& GetStoreData() { return m_categories; }  // each in the order of display
  const std::vector<CCashItemEventData>& GetGachaListData() const { return m_onSale; }

  // What an option costs: the table's price, unless the store shows another one for the moment.
  int PriceOf(const kv_CashItemGoodsDetailType& option) const;
  void SetDiscountCost(const kv_CashItemGoodsDetailType& option, int price) { m_prices[&option] = price; }

  int GetErrorCode() const { return m_errorCode; }  // of the last answer
  int GetRevision() const { return m_revision; }
  bool IsUpdateGacha() const { return m_isUpdate; }   // the last list was not empty
  bool IsBonusOpen() const { return m_isEventOpen; }  // an event's offer is on sale
  bool IsNewGacha() const { return m_isNew; }         // one that the player has not seen

 private:
  void UpdateNotiInfo(bool isOpenStore);
  const CCashItemEventData* findOnSale(int offer) const;
  void addOffer(const kv_CashItemInfoType& row);
  void cutLotteries();

  std::vector<CCashItemEventData> m_onSale;
  std::map<int, CCashItemEventData> m_lastListed;  // by offer; nothing ever leaves it
  Categories m_categories;
  std::map<const kv_CashItemGoodsDetailType*, int> m_prices;
  int m_revision = 0, m_errorCode = 0;
  bool m_isUpdate = false, m_isEventOpen = false, m_isNew = false;
};
