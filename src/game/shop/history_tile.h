#pragma once

#include <string>

#include "ui/lists/item_renderer.h"

class kv_TextLabel;
class kv_WebValue;

// An entry of the history of premium currency, in the billing server's words. All but the state are texts.
struct db_BillingHisyory {
  void Read(const kv_WebValue& history);

  int m_state = 0;             // which of the two histories it is from
  std::string CA_HIST_DBID64;  // its id there
  std::string CASH_CNT;        // how much
  std::string CASH_DT;         // when, as it is shown
  std::string CHARGE_TYPE;
  std::string HIST_TYPE;
  std::string PAY_AMT;  // what was paid for it
  std::string PLATFORM_TYPE;
};

// Its row.
class kv_TileBillingHisyory final : public kv_TileControl {
 public:
  enum : int { STATE_LIST_PAID, STATE_LIST_EXPIRED };
  static constexpr std::string_view PLATFORM_IOS = "1", PLATFORM_ANDROID = "2", PLATFORM_PC = "3";
  static constexpr std::string_view HISTORY_GET = "1", HISTORY_USE = "2";
  static constexpr std::string_view CHARGE_PAID = "1", CHARGE_FREE = "2";

  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;

  kv_Ref<kv_TextLabel> m_date, m_paid, m_free, m_count, m_description, m_expired, m_platform;
};
