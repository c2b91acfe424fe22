/*
 * Keeps the player's energy and the clock that refills it. m_nEnergyDate is the time from which
 * the next point counts, and all waiting times are worked out from it. Points come at login
 * through recover, one at a time through givePoint, or for Cash through refill, and the last two
 * go through changeEnergy, which sends the notices.
 */
#include "server/game/energy.h"

#include "data/constants/const_vars.h"
#include "protocol/messages/energy_messages.h"
#include "protocol/messages/entity_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"

namespace {

int stepTime() { return kv_ConstVars::ENERGYGAUGE_REQ_TIME; }
int dateOf(Session& session) { return session.server().settings().date(); }

bool isFull(const Account& account) {
  return account.m_User.m_StatusInfo.m_sEnergy >= account.m_User.m_StatusInfo.m_sMaxEnergy;
}

// Seconds to the next point.
int remainingTime(Session& session) {
  const Account& account = session.account();
  if (isFull(account)) return stepTime();
  // With a step of 300 seconds, a date of 1000 and the time at 1120, 180 seconds remain. An
  // overdue point gives 0, and the wait is never longer than one step.
  return std::clamp(account.m_nEnergyDate + stepTime() - dateOf(session), 0, stepTime());
}

void tellGauge(Session& session) {
  session.send(CPacket_CHANGE_ENERGY_RES{.m_nCurrentValue = session.account().m_User.m_StatusInfo.m_sEnergy,
                                         .m_nRemainTime = remainingTime(session)});
}

// The points of the time in which the player was away.
void recover(Session& session) {
  Account& account = session.account();
  const int date = dateOf(session),
            points = account.m_nEnergyDate == 0 ? 0 : (date - account.m_nEnergyDate) / stepTime();
  // A date of 0 means that the clock has not started: it starts now and gives no points.
  if (account.m_nEnergyDate == 0) account.m_nEnergyDate = date;
  if (points <= 0) return;
  auto& status = account.m_User.m_StatusInfo;
  if (!isFull(account)) status.m_sEnergy = std::min(status.m_sEnergy + points, status.m_sMaxEnergy);
  // Moves on by whole steps only, so the rest is kept. With steps of 300, a date of 1000 and the
  // time at 1750, there are 2 points, the date becomes 1600 and 150 seconds count already. It
  // moves also when the energy was full.
  account.m_nEnergyDate += points * stepTime();
}

void tellEnergy(Session& session, const CPacket_ENERGY_INFO_REQ&) {
  const auto& status = session.account().m_User.m_StatusInfo;
  session.send(CPacket_ENERGY_INFO_RES{.m_nCoolTime = stepTime(),
                                       .m_nCurrentValue = status.m_sEnergy,
                                       .m_nMaxValue = status.m_sMaxEnergy,
                                       .m_nRemainTime = remainingTime(session)});
}

void givePoint(Session& session, const CPacket_CHANGE_ENERGY_REQ&) {
  if (isFull(session.account()) || remainingTime(session) > 0) return tellGauge(session);
  // Must come before changeEnergy, whose gauge notice works out the remaining time from this date.
  session.account().m_nEnergyDate += stepTime();  // what is left counts for the next one
  changeEnergy(session, 1);
}

void refill(Session& session, const CPacket_RECOVER_ENERGY_REQ&) {
  if (const int code = pay(session, UpdateStatusType::Cash, kv_ConstVars::ENERGYGAUGE_CHARGE_CASH))
    return session.send(CPacket_RECOVER_ENERGY_RES{code});
  // Adds a whole maximum to what is left, so the value may pass the maximum. isFull allows for
  // that.
  changeEnergy(session, session.account().m_User.m_StatusInfo.m_sMaxEnergy);
  session.send(CPacket_RECOVER_ENERGY_RES{});
}

}  // namespace

void changeEnergy(Session& session, int by) {
  Account& account = session.account();
  auto& status = account.m_User.m_StatusInfo;
  // Asked before the value changes, because time spent at full energy must not count towards the
  // next point.
  if (isFull(account)) account.m_nEnergyDate = dateOf(session);  // from now on time counts
  status.m_sEnergy += by;
  session.send(CPacket_UPDATE_STATUS{.m_UserUID = account.uid(),
                                     .m_usType = UpdateStatusType::Energy,
                                     .m_nParam1 = status.m_sEnergy,
                                     .m_nParam2 = status.m_sMaxEnergy});
  tellGauge(session);
}

void serveEnergy(GameServer& server) {
  server.on(tellEnergy, givePoint, refill);
  server.atLogin.push_back(recover);
}
