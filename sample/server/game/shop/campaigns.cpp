/*
 * Serves the one campaign: the game server lists it, opens its form and gives the present, while
 * the web server only compares a code and an id with the campaign's. Only the giving reads and
 * sets the account's used flag, so the web check still calls a code right after the account has
 * spent it.
 */
#include "server/game/shop/campaigns.h"

#include "data/enums/item_types.h"
#include "protocol/messages/shop_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/refusals.h"
#include "server/web_server.h"

namespace {

constexpr int NEW_YEAR_2031 = 1924992000;

void tellWhetherCodesMayBeEntered(Session& session, const CPacket_ACCOUNT_RESTRICT_INFO_REQ&) {
  session.send(CPacket_ACCOUNT_RESTRICT_INFO_RES{});
}

void listCampaigns(Session& session, const CPacket_CAMPAIGN_LIST_REQ&) {
  session.send(CPacket_CAMPAIGN_LIST_RES{.m_CampaignListVec = {{Campaign::ID, NEW_YEAR_2031, "The harvest festival"}}});
}

// No page: the client's own form does.
void showCampaign(Session& session, const CPacket_CAMPAIGN_CONTENTS_REQ& request) {
  session.send(CPacket_CAMPAIGN_CONTENTS_RES{.m_sErrorCode = request.m_unCampaignDBID == Campaign::ID ? 0 : CODE_USED});
}

// A spent code, another campaign and a wrong code all get the same refusal. The flag is set before
// the present is left, so a repeated request gives nothing.
void givePresent(Session& session, const CPacket_CAMPAIGN_PRESENT_REQ& request) {
  Account& account = session.account();
  if (account.m_bUsedCampaignCode || request.m_unCampaignDBID != Campaign::ID ||
      request.m_wstrCampaignCode != Campaign::CODE)
    return session.send(CPacket_CAMPAIGN_PRESENT_RES{.m_sErrorCode = CODE_USED});
  account.m_bUsedCampaignCode = true;
  leavePresent(session.server(), account, PresentType::Brem, 0, 500, "Thank you for the harvest!");
  session.send(CPacket_CAMPAIGN_PRESENT_RES{});
}

}  // namespace

void serveCampaigns(GameServer& server) {
  server.on(tellWhetherCodesMayBeEntered, listCampaigns, showCampaign, givePresent);
}

void serveCampaignCheck(WebServer& web) {
  web.on("/api/campaign_code/check", [](const WebServer::Request& request) {
    // The id is compared as text: "1" matches, "01" does not.
    const bool isRight = WebServer::field(request, "code") == Campaign::CODE &&
                         WebServer::field(request, "id") == std::to_string(Campaign::ID);
    return WebServer::Reply{.body = isRight ? R"({"code": "000"})" : R"({"code": "003"})"};
  });
}
