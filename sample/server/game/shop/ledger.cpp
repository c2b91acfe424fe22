/*
 * All changes pass through enter, which moves balance, bought part and history together; a count
 * of 0 leaves no entry, so spendCash can book both its parts without asking.
 */
#include "server/game/shop/ledger.h"

#include <algorithm>

namespace {

void enter(Account& account, const CashEntry& entry) {
  if (entry.m_nCount == 0) return;
  account.m_Ledger.m_nPaid = paidCash(account) + (entry.m_bPaid ? entry.m_nCount : 0);
  account.m_User.m_StatusInfo.m_nCash += entry.m_nCount;
  account.m_Ledger.m_vecEntry.push_back(entry);
}

}  // namespace

int paidCash(const Account& account) { return std::min(account.m_Ledger.m_nPaid, account.m_User.m_StatusInfo.m_nCash); }

void buyCash(Account& account, int count, const std::string& price, int platform, int date) {
  enter(account, {.m_nDate = date, .m_nCount = count, .m_bPaid = true, .m_strPrice = price, .m_nPlatform = platform});
}

void giveCash(Account& account, int count, int date) {
  enter(account, {.m_nDate = date, .m_nCount = count, .m_nPlatform = account.m_nPlatform});
}

void spendCash(Account& account, int count, int date) {
  // With a balance of 100, 30 of it bought, spending 90 books -70 as given and -20 as bought,
  // which leaves 10, all bought.
  const int given = std::min(count, account.m_User.m_StatusInfo.m_nCash - paidCash(account));
  enter(account, {.m_nDate = date, .m_nCount = -given, .m_nPlatform = account.m_nPlatform});
  enter(account, {.m_nDate = date, .m_nCount = given - count, .m_bPaid = true, .m_nPlatform = account.m_nPlatform});
}
