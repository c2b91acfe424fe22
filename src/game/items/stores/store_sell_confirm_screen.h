#pragma once

#include <vector>

#include "game/items/stores/store_question.h"

class kv_ItemIcon;
struct kv_StoreInfoType;

// Asks before things are sold, and tells what the store pays. Of a single one the player can change the count. It
// forgets all when it closes, so whoever opens it sets all three before.
class StoreSell_Confirm_UI final : public StoreQuestion {
 public:
  using Uids = std::vector<std::uint32_t>;
  using Counts = std::vector<int>;

  void SetStoreInfo(const kv_StoreInfoType* store) { m_store = store; }
  void SetItemInfo(Uids uids, Counts counts);  // of things in the warehouse
  void SetCallback(kv_Call<> onClose, kv_Call<Uids, Counts> onConfirm);

 private:
  void InitializedCall() override;
  void DeActivedCall() override;

  bool isSingle() const { return m_uids.size() == 1; }
  void showItem();
  void showCost();
  void changeCount(int by);
  void showDetails();
  void cancel() override;
  void confirm() override;

  kv_Ref<kv_ItemIcon> m_icon;
  const kv_StoreInfoType* m_store = nullptr;
  Uids m_uids;
  Counts m_counts;
  kv_Call<> m_onClose;
  kv_Call<Uids, Counts> m_onConfirm;
};
