#include <algorithm>

#include "base/numbers.h"
#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/shop_messages.h"
#include "rules/stats/base_stats.h"
#include "server/game/features.h"

namespace {

void restoreHitPoints(CUserData& user) {
  using namespace qd_CharStatsHelper;
  CActorBasicData& actor = user.m_ActorBasicInfo;
  if (const auto base = GetPlayerBaseStat(actor.m_cid, user.m_sLevel, user.m_nClass, user.m_sClassLevel))
    actor.m_nHp = actor.m_nMaxHp = kv_ToInt((*base)[E_STAT_TYPE_HP]);
}

void tellUser(Session& session, const CPacket_USER_INFO_REQ&) {
  restoreHitPoints(session.account().m_User.m_UserBasicInfo);
  session.send(CPacket_USER_INFO_RES{.m_LoginUserData = session.account().m_User});
}

void listFormerClasses(Session& session, const CPacket_PC_PREV_CLASS_INFO_REQ&) {
  session.send(CPacket_PC_PREV_CLASS_INFO_RES{.m_PCPrevClassDataListVec = session.account().m_vecFormerClass});
}

void listSeenGuides(Session& session, const CPacket_INFORMATION_INFO_REQ&) {
  session.send(CPacket_INFORMATION_INFO_RES{.m_InfoDataVec = session.account().m_vecSeenGuide});
}

void completeGuide(Session& session, const CPacket_INFORMATION_COMPLETE_REQ& request) {
  auto& seen = session.account().m_vecSeenGuide;
  if (kv_DataFactory::InformationGroup().has(request.m_GroupCID) &&
      std::ranges::find(seen, request.m_GroupCID, &CInformationData::m_GroupCID) == seen.end())
    seen.push_back({.m_GroupCID = request.m_GroupCID});
  session.send(CPacket_INFORMATION_COMPLETE_RES{.m_GroupCID = request.m_GroupCID});
}

void tellBuffs(Session& session) { session.send(CPacket_UPDATE_BUFF_NOTIFY{session.account().m_vecBuff}); }

}  // namespace

void serveCharacter(GameServer& server) {
  server.on(tellUser, listFormerClasses, listSeenGuides, completeGuide);
  server.atLoadComplete.push_back(tellBuffs);
}
