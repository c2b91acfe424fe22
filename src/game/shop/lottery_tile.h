#pragma once

#include "ui/lists/item_renderer.h"

class kv_Group;
class kv_Icon;
class kv_ImageLoadable;
class kv_SimpleButton;
class kv_TextLabel;
struct CCashItemEventData;
struct kv_CashItemCostType;
struct kv_CashItemGoodsDetailType;
struct kv_CashItemInfoType;

// A lottery of the premium store, with a banner from its web server. It can be drawn once or ten times, or else once at
// a time until a limit is reached. Its item is a StoreData.
class kv_TileBillingGachaV1_2 final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  void Update(double elapsed) override;

 private:
  // One way to draw: its button, and beneath that the price.
  struct Draw {
    kv_Ref<kv_SimpleButton> button;
    kv_Ref<kv_Group> group;
    kv_Ref<kv_Icon> icon;
    kv_Ref<kv_TextLabel> cost, times;
    const kv_CashItemGoodsDetailType* option = nullptr;
  };

  void InitializedCall() override;
  void ActivedCall() override;

  void bindDraw(Draw& draw, std::string_view button, std::string_view place, std::string_view ending);
  void showBanner(const CCashItemEventData& sale);
  void showHoldings(const kv_CashItemCostType& cost);
  void showLimit(const CCashItemEventData& sale);
  void showDraw(Draw& draw, bool isOffered, const kv_CashItemGoodsDetailType& option, const CCashItemEventData& sale);
  static void showPrice(const Draw& draw, const kv_CashItemCostType& cost, int price, bool isPayable);
  void pulse(bool on);  // the limited button
  void openPage() const;
  void buy(const Draw& draw) const;

  const kv_CashItemInfoType* lottery() const;

  kv_Ref<kv_ImageLoadable> m_banner;
  Draw m_once, m_tenTimes, m_limited;
  std::string m_page;       // about the lottery, or empty
  double m_bannerWait = 0;  // s, until the banner takes clicks: the tap that has opened the store is none
};
