/*
 * Replays the packets of a large account through the client's own packet processors. richAccount
 * builds the list once, in the order of a login: fellows, the request for the items, the items in
 * parts, and the answer that closes them. Each measured call then sends the whole list through the
 * table that fits each packet's direction. The game tables have to be loaded before the list is
 * built, and the user database and the features have to exist before the first packet is
 * processed.
 */
#include "app/features.h"
#include "forged_sample.h"
#include "measure.h"
#include "player/fellows/fellow_model.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "tables/game_data.h"

namespace {

// 1,000 stacks, 1,000 pieces of gear with bonuses and 500 fellows, in parts of 100.
std::vector<kv_NetPacket> richAccount() {
  // The ids are looked up by name, which is why the caller loads the tables first.
  const ItemCID fang = ItemCID::names().value("wolf_fang"), sword = ItemCID::names().value("brook_sword");
  std::vector<kv_NetPacket> load;
  for (std::uint32_t part = 0; part < 5; ++part) {
    // Counts the parts still to come: 4 in the first and 0 in the last. The fellows are numbered 1
    // to 500 without a gap, as part 2 begins at 2 * 100 + 1 = 201.
    CPacket_FELLOW_INFO_RES fellows{.m_sRemainCount = int(4 - part)};
    for (std::uint32_t i = 1; i <= 100; ++i) fellows.m_FellowDataVec.push_back({part * 100 + i, 1, 1});
    load.emplace_back(fellows);
  }
  load.emplace_back(CPacket_ITEM_LIST_REQ{});
  // Every part uses up 200 uids, so the parts begin at 1, 201 and so on to 1801, and the loop ends
  // after ten of them with uid at 2001.
  for (std::uint32_t uid = 1; uid < 2000;) {
    CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY bonuses;
    CPacket_UPDATE_ITEM_S_NOTIFY stacks;
    CPacket_UPDATE_ITEM_W_NOTIFY gear;
    for (int i = 0; i < 100; ++i) {
      stacks.m_ItemDataVec.push_back({fang, uid++, 50});
      // The uid is not advanced here, because the piece of gear in the next line must have the
      // same one. In the first pass the stack gets 1, and bonus and gear share 2.
      bonuses.m_ItemDataVec.push_back({sword, uid, 3});
      gear.m_ItemDataVec.push_back({sword, uid++, 1, 200});
    }
    // The bonuses go ahead of the gear whose uids they name; changing the order would measure
    // another path through the hooks.
    load.emplace_back(bonuses), load.emplace_back(stacks), load.emplace_back(gear);
  }
  load.emplace_back(CPacket_ITEM_LIST_RES{0, 2000});
  return load;
}

// Through the hooks, in place of the load before: less than 10 ms.
void loadOfARichAccount(benchmark::State& state) {
  if (!loadGameData(forgedSample())) return state.SkipWithError("the sample's tables are missing");
  // The models that the counters read at the end are reached through the statics of kv_UserDB, so
  // it is made before any packet is handled.
  kv_Make<kv_UserDB>();
  registerFeatures();
  const kv_DefClientPacket& packets = kv_DefClientPacket::INST();
  std::vector<kv_NetPacket> load = richAccount();
  // The same packets are processed in each run, so from the second run on the hooks meet uids that
  // they have already handled.
  measure(state, [&] {
    for (kv_NetPacket& packet : load) {
      // The list holds one packet of the client's own, the request for the items, which has its
      // processor in the other table.
      const bool isAnswer = packet.type().id.direction == kv_MessageId::ToClient;
      (*(isAnswer ? packets.TableS2C() : packets.TableC2S()).Processor(packet.GetID()))(packet.ref(), 1);
    }
  });
  state.counters["items"] = kv_UserDB::ItemModel().GetWareHouseItemCount();
  state.counters["fellows"] = kv_UserDB::FellowModel().GetFellowNum();
}
BENCHMARK(loadOfARichAccount)->Unit(benchmark::kMillisecond);

}  // namespace
