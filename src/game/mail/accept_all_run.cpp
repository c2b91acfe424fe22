/*
 * Decides which present to ask for next while all are being accepted. noteRefusal remembers the
 * refused present and which place is full, and next skips whatever that rules out. next removes
 * nothing itself, so an accepted present must have left the held list before the following call,
 * or it is chosen again.
 */
#include "game/mail/accept_all_run.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/enums/item_types.h"
#include "data/tables/items/item_tables.h"
#include "game/mail/purse_limits.h"

int AcceptAllRun::end() {
  // Copied first, because the reset on the next line clears it too.
  const int refusal = m_lastRefusal;
  *this = {};
  return refusal;
}

const CPresentData* AcceptAllRun::next(const std::deque<CPresentData>& held) const {
  const auto found = std::ranges::find_if(held, [this](const CPresentData& each) { return !isPassedOver(each); });
  return found == held.end() ? nullptr : &*found;
}

void AcceptAllRun::noteRefusal(std::uint32_t uid, int code) {
  constexpr int WAREHOUSE_FULL = -29972, FELLOW_BOX_FULL = -29170,
                AMOUNTS_TOO_HIGH[] = {-31165, -31154, -31151, -31148};
  m_lastRefusal = code;
  m_refused.insert(uid);
  if (code == WAREHOUSE_FULL) m_isBagFull = true;
  if (code == FELLOW_BOX_FULL) m_areFellowsFull = true;
  if (std::ranges::count(AMOUNTS_TOO_HIGH, code) > 0) m_isPurseFull = true;
}

bool AcceptAllRun::isPassedOver(const CPresentData& present) const {
  const int type = present.m_sPresentType;
  if (m_refused.contains(present.m_PresentUID)) return true;
  if (m_areFellowsFull && type == PresentType::Fellow) return true;
  if (m_isPurseFull && isPurseFull(type)) return true;
  // With a full bag, just items that stack are still tried. Other types and unknown items leave
  // item null and are passed over.
  if (!m_isBagFull) return false;
  const auto* const item =
      type == PresentType::Item ? kv_DataFactory::ItemBaseInfo().Get(present.m_PresentCID) : nullptr;
  return !item || item->m_eStack_Type != ItemStackType::Stack_Add;
}
