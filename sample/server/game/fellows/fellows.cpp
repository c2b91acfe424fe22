/*
 * Answers what a client asks about its fellows: the list of them, who stands in the party, room
 * for more, and the partner. Each handler reads or changes the session's Account and then sends
 * its answer, where code 0 means done. The party is a flat list of places, each with a fellow's
 * uid, a formation number and a slot. The partner is kept as a bare uid, from which partnerOf
 * builds the whole record whenever it is needed.
 */
#include "server/game/fellows/fellows.h"

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/login_messages.h"
#include "rules/stats/base_stats.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/missions/rooms.h"
#include "server/game/refusals.h"

namespace {

void listFellows(Session& session, const CPacket_FELLOW_INFO_REQ&) {
  const Account& account = session.account();
  session.sendInParts(account.m_vecFellow, [&](auto part, int left) {
    CPacket_FELLOW_INFO_RES answer{.m_FellowDataVec = part, .m_sRemainCount = left};
    // The places name fellows by uid, so they go only with the part after which none is left.
    if (left == 0) answer.m_FormationDataVec = account.m_vecFormation;
    return answer;
  });
}

// --- The party ---

int checkPlace(const Account& account, const CFormationData& place) {
  // A fellow that the account lacks has its own code. The other failures share PARTY_PLACE_TAKEN,
  // also a slot out of range and a formation other than the active one.
  if (!findFellow(account, place.m_FellowUID)) return NO_SUCH_FELLOW;
  const bool exists = place.m_sNumber == kv_ConstVars::FORMATION_FORMATION_ACTIVE_INDEX && place.m_sSlot >= 1 &&
                      place.m_sSlot <= kv_ConstVars::FORMATION_FORMATION_SLOT_MAX;
  // Within one formation neither a slot nor a fellow may occur twice. With fellow 7 in slot 2,
  // both fellow 8 for slot 2 and fellow 7 for slot 3 are refused.
  const bool isFree = std::ranges::none_of(account.m_vecFormation, [&](const CFormationData& taken) {
    return taken.m_sNumber == place.m_sNumber &&
           (taken.m_sSlot == place.m_sSlot || taken.m_FellowUID == place.m_FellowUID);
  });
  return exists && isFree ? 0 : PARTY_PLACE_TAKEN;
}

void joinParty(Session& session, const CPacket_ADD_FELLOW_FORMATION_REQ& request) {
  Account& account = session.account();
  const CFormationData place{request.m_FellowUID, request.m_sNumber, request.m_sSlot};
  const int code = checkPlace(account, place);
  if (code == 0) account.m_vecFormation.push_back(place);
  session.send(CPacket_ADD_FELLOW_FORMATION_RES{code, place.m_sNumber, place.m_FellowUID, place.m_sSlot});
}

void leaveParty(Session& session, const CPacket_REMOVE_FELLOW_FORMATION_REQ& request) {
  const auto isIt = [&](const CFormationData& place) {
    return place.m_FellowUID == request.m_FellowUID && place.m_sNumber == request.m_sNumber &&
           place.m_sSlot == request.m_sSlot;
  };
  // All three values must match, so a request with an outdated slot removes nothing and is
  // refused.
  const int code = std::erase_if(session.account().m_vecFormation, isIt) == 0 ? NO_SUCH_FELLOW : 0;
  session.send(CPacket_REMOVE_FELLOW_FORMATION_RES{code, request.m_FellowUID, request.m_sNumber, request.m_sSlot});
}

// Two who are in the party exchange their places in the list, and keep their slots.
void exchangePlaces(Session& session, const CPacket_REPLACE_FELLOW_FORMATION_REQ& request) {
  const auto placeOf = [&](std::uint32_t fellow) {
    return std::ranges::find_if(session.account().m_vecFormation, [&](const CFormationData& place) {
      return place.m_FellowUID == fellow && place.m_sNumber == request.m_sNumber;
    });
  };
  const auto added = placeOf(request.m_AddUID), removed = placeOf(request.m_RemoveUID);
  const auto none = session.account().m_vecFormation.end();
  const int code = added == none || removed == none ? NO_SUCH_FELLOW : 0;
  // Whole records are swapped: 7 in slot 1 before 8 in slot 2 becomes 8 in slot 2 before 7 in slot
  // 1. Neither iterator may be the end here, hence the test of the code.
  if (code == 0) std::iter_swap(added, removed);
  session.send(CPacket_REPLACE_FELLOW_FORMATION_RES{code, request.m_sNumber, request.m_AddUID, request.m_RemoveUID});
}

// --- Room for more ---

void extend(Session& session, const CPacket_UPGRADE_FELLOW_SLOT_REQ&) {
  // This comes first because the answer reads the new level and count back from the account.
  const int code = extendStorage(session, UpdateStatusType::MaxFellowSlot);
  if (code != 0) return session.send(CPacket_UPGRADE_FELLOW_SLOT_RES{code});
  const auto& status = session.account().m_User.m_StatusInfo;
  session.send(CPacket_UPGRADE_FELLOW_SLOT_RES{0, status.m_sFellowSlotLevel, status.m_sMaxFellowSlotCount});
}

// --- The partner ---

void tellPartner(Session& session, const CPacket_SWITCH_PARTNER_INFO_REQ&) {
  session.send(CPacket_SWITCH_PARTNER_INFO_RES{.m_PartnerData = partnerOf(session.account())});
}

void choosePartner(Session& session, const CPacket_SELECT_PARTNER_REQ& request) {
  Account& account = session.account();
  // Other commands leave the partner as it is, and are still answered with 0.
  if (request.m_sCmd == SELECT_PARTNER) {
    if (!findFellow(account, request.m_FellowUID))
      return session.send(CPacket_SELECT_PARTNER_RES{NO_SUCH_FELLOW, request.m_sCmd});
    account.m_unPartnerUID = request.m_FellowUID;
  }
  if (request.m_sCmd == SELECT_PARTNER || session.room)  // the others see who is choosing, too
    tellRoom(session, CPacket_SELECT_PARTNER_NOTIFY{account.uid(), request.m_sCmd, partnerOf(account)});
  session.send(CPacket_SELECT_PARTNER_RES{0, request.m_sCmd});
}

}  // namespace

CPartnerData partnerOf(const Account& account) {
  using namespace qd_CharStatsHelper;
  // The user's uid is filled in even when there is no partner; the other fields then keep their
  // defaults.
  CPartnerData partner{.m_UserUID = account.uid()};
  const CFellowData* const fellow = findFellow(account, account.m_unPartnerUID);
  if (!fellow) return partner;  // none, or it has left
  partner.m_PartnerUID = fellow->m_FellowUID;
  partner.m_PartnerData = *fellow;
  CActorBasicData& actor = partner.m_PartnerBasicInfo;
  actor.m_cid = fellow->m_FellowCID;
  actor.m_uid = fellow->m_FellowUID;
  // Current and greatest health get the same number, so the partner sets out unhurt. Without base
  // stats both keep their defaults.
  if (const auto base =
          GetFellowBaseStat(actor.m_cid, fellow->m_sLevel, fellow->m_ClassCID, fellow->m_sClassLevel, fellow))
    actor.m_nHp = actor.m_nMaxHp = kv_ToInt((*base)[E_STAT_TYPE_HP]);
  return partner;
}

void serveFellows(GameServer& server) {
  server.on(listFellows, joinParty, leaveParty, exchangePlaces, extend, tellPartner, choosePartner);
}
