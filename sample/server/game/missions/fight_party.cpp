/*
 * Builds the party that the virtual server fights with from an account's login, buffs and gear,
 * leaving out gear whose stack is not 0.
 */
#include "base/lists/lookup.h"
#include "server/game/missions/fight.h"
#include "vserver/party.h"

namespace {

kv_Ref<kv_EquipItemBase> wornItem(const Account& account, const CItemWData& gear) {
  const auto item = kv_Make<kv_EquipItemBase>(gear.m_cid, gear.m_uid, 1, account.uid());
  item->InitItem();
  item->setSharpness(gear.m_nsharpness);
  item->setEffectData(kv_FirstWith(account.m_vecBonus, &CItemWEffectData::m_uid, gear.m_uid));
  return item;
}

}  // namespace

vs_Party partyOf(const Account& account) {
  vs_Party party{.login = account.m_User, .buffs = account.m_vecBuff};
  auto accessory = party.items.begin() + kv_WornItem::FIRST_ACCESSORY;
  for (const CItemWData& gear : account.m_vecGear) {
    if (gear.m_nstack != 0) continue;
    const auto item = wornItem(account, gear);
    // Other items sit at their slot type, where a later one replaces an earlier; accessories fill
    // the places from FIRST_ACCESSORY on in list order, until none is left.
    if (item->slotType() < kv_WornItem::FIRST_ACCESSORY && item->slotType() != ItemEquipSlotType::Accessory)
      party.items[item->slotType()] = item;
    else if (accessory != party.items.end()) *accessory++ = item;
  }
  return party;
}
