/*
 * Shows one ProductInfo in a list tile and starts its purchase when the tile's button is used.
 * setData fills the forms for the pack it is handed, while the handler from InitializedCall asks
 * dataAs for the pack at the moment of the press.
 */
#include "game/shop/pack_tile.h"

#include "engine/vars.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"
#include "game/shop/pack_purchase.h"
#include "ui/documents/data_forms.h"

void kv_TileStoneChargeItem::InitializedCall() {
  DataFormContainer().setEventFormSource({{this, [this] {
                                             if (const auto* const pack = dataAs<ProductInfo>())
                                               PackPurchase::begin(*pack);
                                           }}});
}

void kv_TileStoneChargeItem::setData(kv_ListItem item) {
  // Form numbers run on from 2, so NAME is 3 and PRICE is 4.
  enum Form { SIZE = 2, NAME, PRICE };
  const auto* const pack = qd_UIDataSettingHelper::takeItem<ProductInfo>(*this, std::move(item));
  if (!pack) return;
  Set_UIControlVisible("label_currency", false);
  kv_DataFormContainer& forms = DataFormContainer();
  forms.SetDataFormProperty(SIZE, kv_Vars::MultiplicationSign + std::to_string(packSize(*pack)));
  forms.SetDataFormProperty(NAME, pack->product_Name);
  forms.SetDataFormProperty(PRICE, pack->product_AMT_Money);
}
