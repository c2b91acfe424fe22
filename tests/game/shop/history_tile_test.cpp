/*
 * Reads billing rows from JSON, lets the history tile draw them, and compares each tile with one
 * line that joins its date, kind, icon, amount, reason and platform. The login channel is set
 * beforehand, because it changes how the amount paid is worded.
 */
#include "game/shop/history_tile.h"

#include "game/login/login_helper.h"
#include "protocol/web_answer.h"
#include "support/stages/tile_stage.h"

namespace {

struct BillingHistoryRows : TileStage {
  BillingHistoryRows() : TileStage("shop_history") {}

  // The state tells which tab a row belongs to. It does not come with the JSON, so it is set after
  // reading.
  static kv_ListItem entry(const char* json, int state = kv_TileBillingHisyory::STATE_LIST_PAID) {
    db_BillingHisyory row;
    row.Read(kv_WebValue(json));
    row.m_state = state;
    return kv_ToListItem(row);
  }
};

TEST_F(BillingHistoryRows, TellHowCrystalsCameAndWent) {
  qd_LoginHelper::setChannelTypeUnsaved(kv_LoginChannelType::PYX);
  // Numbers come both bare and in quotes and must read alike. The row with platform 8 shows
  // neither reason nor platform, although it has an amount paid.
  auto& rows = list<kv_TileBillingHisyory>(
      "list_history",
      {entry(
           R"({"CASH_DT":"12/28","CASH_CNT":100,"CHARGE_TYPE":"1","HIST_TYPE":"1","PAY_AMT":"500","PLATFORM_TYPE":"3"})"),
       entry(R"({"CASH_DT":"12/27","CASH_CNT":"50","CHARGE_TYPE":1,"HIST_TYPE":2,"PLATFORM_TYPE":"2"})"),
       entry(R"({"CASH_CNT":"30","CHARGE_TYPE":"2","HIST_TYPE":"1","PLATFORM_TYPE":"1"})"),
       entry(R"({"CASH_CNT":"7","CHARGE_TYPE":"1","HIST_TYPE":"1","PAY_AMT":"9","PLATFORM_TYPE":"8"})"),
       entry(R"({"CASH_DT":"1/1","CASH_CNT":"5","CHARGE_TYPE":"2","PLATFORM_TYPE":"3"})",
             kv_TileBillingHisyory::STATE_LIST_EXPIRED)});
  robot.picture("history");
  const char* texts[] = {"12/28|Paid|ETC_64 57|100|For 500 portal points|PC|", "12/27|Paid|ETC_64 57|50|Spent|Android|",
                         "|Free|ETC_64 57|30|A present|iPhone|", "|Paid|ETC_64 57|7|||",
                         "1/1|Free|ETC_64 57|5|Expired|PC|"};
  for (int i = 0; i < int(std::size(texts)); ++i) EXPECT_EQ(dump(*rows.GetItemRenderer(i)), texts[i]);
  expectReusable(rows);
  qd_LoginHelper::setChannelTypeUnsaved(kv_LoginChannelType::GUEST);
  // The tile words its text when it gets its data, so the same row is set again after the change
  // of channel. A guest sees the bare 500 where a portal player saw points.
  rows.GetItemRenderer(0)->setData(rows.DataProvider().getItemAt(0));
  EXPECT_EQ(dump(*rows.GetItemRenderer(0)), "12/28|Paid|ETC_64 57|100|500|PC|");
}

}  // namespace
