#pragma once

#include "ui/screens/layer_ui.h"

// The premium store. So far it only keeps which store and which category were asked for.
class BillingStore_UI : public kv_CoreLayerUI {
 public:
  enum : int { E_STORE_TYPE_KEPT = -1, E_STORE_TYPE_PAY, E_STORE_TYPE_FREE, E_STORE_TYPE_FELLOWPOINT };

  void SetCurStoreType(int storeType = E_STORE_TYPE_KEPT) {
    m_IsFellowPoint = storeType == E_STORE_TYPE_FELLOWPOINT;
    if (storeType != E_STORE_TYPE_KEPT && !m_IsFellowPoint) m_CurStoreType = storeType;
  }
  // The categories are those of kv_GachaModel.
  void OnChangeStoreCategoryType(int categoryType, bool /*bForce*/ = false) { m_CurStoreCategoryType = categoryType; }

  int m_CurStoreType = E_STORE_TYPE_PAY, m_CurStoreCategoryType = 0;
  bool m_IsFellowPoint = false;
};
