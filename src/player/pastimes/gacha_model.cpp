/*
 * Builds the store's categories from the cash item table and the server's list of offers.
 * SetGachaListData takes the list, UpdateInfo sorts the table's rows into categories and cuts the
 * surplus lotteries, and UpdateNotiInfo then works out the marks from what is left. This order
 * matters, because the cut also shortens m_onSale, which the marks are read from. What the server
 * last said of a lottery stays in m_lastListed and fills its row even after m_onSale has been
 * cleared.
 */
#include "player/pastimes/gacha_model.h"

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/items/premium_store_tables.h"
#include "files/local_storage.h"
#include "protocol/messages/shop_messages.h"

namespace {

constexpr std::uint32_t NEW_MARKS = kv_StorageType::E_STORAGE_TYPE_GACHA_NEW;
constexpr std::size_t MAX_LOTTERIES = 4;

// The first option alone decides. Every row of the table comes through here, whatever its shop, so
// each needs at least one option.
int categoryByCost(const kv_CashItemInfoType& row) {
  switch (row.m_vecGoodsList[0].m_GoodsCost.m_eCostType) {
    case CashItemCreditType::Cash:
      return kv_GachaModel::CategoryTypeGacha;
    case CashItemCreditType::Brem:
    case CashItemCreditType::FriendPoint:
    case CashItemCreditType::Item:
      return kv_GachaModel::CategoryTypeGachaFree;
    case CashItemCreditType::FellowPoint:
      return kv_GachaModel::CategoryTypeFellowpoint;
    default:
      return kv_GachaModel::CategoryTypeUndefined;
  }
}

// A lottery is sorted by its cost. A coupon needs its switch on and a cost that is known here, but
// which cost it is makes no difference.
int categoryOf(const kv_CashItemInfoType& row) {
  const int byCost = categoryByCost(row);
  if (row.m_eShop == CashItemShopType::Lottery) return byCost;
  const bool isCoupon = row.m_eShop == CashItemShopType::Coupon && row.m_Activation_Switch &&
                        byCost != kv_GachaModel::CategoryTypeUndefined;
  return isCoupon ? kv_GachaModel::CategoryTypeCoupon : kv_GachaModel::CategoryTypeUndefined;
}

}  // namespace

void StoreData::dispose() {
  data = nullptr;
  kv_IListCollectionData::dispose();
}

void kv_GachaModel::dispose() {
  ClearAll();
  // The categories are emptied before the offers are disposed, so nobody can reach a disposed
  // offer through GetStoreData meanwhile.
  for (const auto& offers : std::exchange(m_categories, {}))
    for (const auto& offer : offers) offer->dispose();
  kv_DataModelBase::dispose();
}

void kv_GachaModel::SetGachaListData(const CPacket_CASHITEM_EVENT_LIST_RES& answer, bool isOpenStore) {
  m_errorCode = answer.m_sErrorCode;
  // After an error the revision, the offers and the marks of the last good answer stay.
  if (m_errorCode != 0) return;
  m_revision = answer.m_nRevision;
  m_isUpdate = !answer.m_CashItemVec.empty();
  if (m_isUpdate) {
    m_onSale = answer.m_CashItemVec;
    UpdateInfo();
  }
  UpdateNotiInfo(isOpenStore);
}

void kv_GachaModel::UpdateNotiInfo(bool isOpenStore) {
  if (m_onSale.empty()) return;
  m_isNew = false;
  // While the store is open the event mark keeps its last value; the other mark goes out, since
  // every offer then counts as seen.
  if (!isOpenStore) m_isEventOpen = std::ranges::any_of(m_onSale, &CCashItemEventData::m_bIsEvent);
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  for (const CCashItemEventData& offer : m_onSale) {
    const auto key = std::uint32_t(offer.m_CashItemCID);
    const std::optional<bool> stored = storage.GetBoolean(NEW_MARKS, key);
    // An offer without a stored mark is new while the store is closed. Once a list has come with
    // the store open, false is stored, and it stays seen from then on.
    const bool isNew = !isOpenStore && stored.value_or(true);
    // An absent mark differs from both true and false, so the first sight of an offer is always
    // written; after that only changes are.
    if (stored != isNew) storage.Set(NEW_MARKS, key, isNew);
    m_isNew |= isNew;
  }
}

void kv_GachaModel::UpdateInfo() {
  changed();
  // This also drops whatever the store itself has put into a category, so it must add that again
  // afterwards.
  m_categories = {};
  for (const auto& row : kv_DataFactory::CashItem()) addOffer(row);
  // Offers with the same number keep the order of the table. Coupons take no number from the
  // server and stay at 0.
  for (auto& offers : m_categories) std::ranges::stable_sort(offers, {}, &StoreData::m_sortNo);
  cutLotteries();
}

void kv_GachaModel::addOffer(const kv_CashItemInfoType& row) {
  const int category = categoryOf(row);
  if (category == CategoryTypeUndefined) return;
  // Coupons skip the server's list. Lotteries skip it only while it is empty, and otherwise one
  // that is not listed gets no row.
  if (category != CategoryTypeCoupon && !m_onSale.empty()) {
    const CCashItemEventData* listed = findOnSale(row.m_cidKey);
    if (!listed) return;
    m_lastListed[row.m_cidKey] = *listed;
  }

  const auto offer = kv_Make<StoreData>();
  offer->data = &row;
  if (const CCashItemEventData* listed = kv_ValueAt(m_lastListed, row.m_cidKey)) {
    offer->m_isServerInfo = true;
    offer->m_sortNo = listed->m_sDisplayOrder;
    offer->m_serverGachaInfo = *listed;
  }
  m_categories[std::size_t(category)].push_back(offer);
}

// Those that the store has no room for leave the server's list too, so that they raise no mark.
void kv_GachaModel::cutLotteries() {
  auto& lotteries = m_categories[CategoryTypeGacha];
  // The lists are sorted by now, so the highest display numbers go: of six lotteries numbered 1 to
  // 6, 6 leaves and then 5. The offer is looked up before pop_back, which runs after the body.
  for (; lotteries.size() > MAX_LOTTERIES; lotteries.pop_back())
    kv_EraseFound(m_onSale, findOnSale(lotteries.back()->data->m_cidKey));
}

// Prices are found by the address of the option, so a copy of it would get the table's price. With
// 300 in the table and 240 set by SetDiscountCost it gives 240, and a set price of 0 counts too.
int kv_GachaModel::PriceOf(const kv_CashItemGoodsDetailType& option) const {
  const int* const shown = kv_ValueAt(m_prices, &option);
  return shown ? *shown : option.m_GoodsCost.m_nCostValue;
}

const CCashItemEventData* kv_GachaModel::findOnSale(int offer) const {
  return kv_FirstWith(m_onSale, &CCashItemEventData::m_CashItemCID, offer);
}
