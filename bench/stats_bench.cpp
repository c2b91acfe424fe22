#include "data/actor_records.h"
#include "forged_sample.h"
#include "measure.h"
#include "player/buff_models.h"
#include "player/user_db.h"
#include "protocol/messages/shop_messages.h"
#include "rules/stats/total_stats.h"
#include "tables/game_data.h"

// What one row of a list of fellows asks: reinforced, with a passive skill and a buff. The goal is under 1 µs, without
// allocation.

namespace {

void BM_FellowStat(benchmark::State& state) {
  if (!kv_UserDB::exists()) {
    if (!loadGameData(forgedSample())) return state.SkipWithError("the sample's tables cannot be loaded");
    kv_Make<kv_UserDB>();
    CPacket_UPDATE_BUFF_NOTIFY buffs;
    buffs.m_BuffListVec.push_back({kv_BuffModel::ATTACK, 1000});
    kv_UserDB::BuffModel().UpdateBuffInfoList(buffs);
  }
  CFellowData fellow;
  fellow.m_sBonusStatsHP = 2;
  const int bram = FellowCID::names().value("bram"), wrestler = ClassCID::names().value("wrestler");
  measure(state,
          [&] { benchmark::DoNotOptimize(qd_CharStatsHelper::GetFellowStat(bram, 5, wrestler, 1, &fellow).value()); });
}
BENCHMARK(BM_FellowStat);

}  // namespace
