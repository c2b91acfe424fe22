/*
 * Restores the sharpness of gear for money and wears it down after a won mission. Both work on the
 * sharpness in the account's gear records and report changed pieces by the same notice. Repair
 * answers a request, while the wearing down hangs on the server's list of mission hooks.
 */
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/mission_messages.h"
#include "rules/growth_cost.h"
#include "rules/repair_price.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/refusals.h"

namespace {

// Sometimes the smith does more than was asked for.
int drawBonus(GameServer& server) {
  // The rate counts in ten-thousandths. At a rate of 500, a dice of 0.04 gives 400 and wins, while
  // 0.06 gives 600 and does not.
  constexpr double CERTAIN = 10000;
  const auto& constants = kv_ConstantTable::INST();
  const bool isWon = server.settings().dice() * CERTAIN < constants.m_fSharpness_Bonus_Success_Rate;
  return isWon ? int(constants.m_fSharpness_Bonus_Point) : 0;
}

void repair(Session& session, const CPacket_RECOVER_ITEM_REQ& request) {
  const auto refuse = [&](int code) { session.send(CPacket_RECOVER_ITEM_RES{code, request.m_ItemUID}); };
  CItemWData* const gear = findGear(session.account(), request.m_ItemUID);
  const auto* const row = gear ? kv_DataFactory::ItemBaseInfo().Get(gear->m_cid) : nullptr;
  if (!row) return refuse(NO_SUCH_ITEM);
  if (!kv_CanRepair(*row, gear->m_nsharpness)) return refuse(SHARP_ALREADY);
  // The price depends on the present sharpness, so it must be worked out before that is
  // overwritten.
  const int price = limitedInt(kv_RepairPrice(*row, gear->m_nsharpness));
  // This both checks and takes the price, so no refusal may come after it.
  if (const int code = pay(session, UpdateStatusType::Brem, price)) return refuse(code);
  const int bonus = drawBonus(session.server());
  // Set and not added to, so what was left of the old edge does not count. A bonus goes above the
  // row's value: 100 with a bonus of 10 gives 110.
  gear->m_nsharpness = row->m_nSharpness_Value + bonus;
  session.send(CPacket_UPDATE_ITEM_W_NOTIFY{0, {*gear}});
  session.send(CPacket_RECOVER_ITEM_RES{0, request.m_ItemUID, bonus > 0});
}

// A mission takes the edge off what is worn. Rods lose theirs by the water.
void wearDown(Session& session, const CPacket_FINISH_MISSION_SINGLE_REQ&) {
  const int points = int(kv_ConstantTable::INST().m_fSharpness_Mission_Point);
  CPacket_UPDATE_ITEM_W_NOTIFY worn;
  for (CItemWData& gear : session.account().m_vecGear) {
    const auto* const row = kv_DataFactory::ItemBaseInfo().Get(gear.m_cid);
    // Passes over gear that is not worn, gear that is already blunt and rods, so the notice holds
    // only pieces that the loop has handled.
    if (gear.m_nstack > 0 || gear.m_nsharpness <= 0 || row->m_eLink_EquipSlot == ItemEquipSlotType::FishingRod)
      continue;
    // Stops at 0: with 3 left, a loss of 5 gives 0 and not -2.
    gear.m_nsharpness = std::max(gear.m_nsharpness - points, 0);
    worn.m_ItemDataVec.push_back(gear);
  }
  if (!worn.m_ItemDataVec.empty()) session.send(worn);
}

}  // namespace

void serveRepairs(GameServer& server) {
  server.on(repair);
  server.atMissionWon.push_back(wearDown);
}
