/*
 * Runs the fight of a room's members on the virtual server and relays between it and their
 * sessions. After begin, load marks the members as they arrive, and step, called on each poll,
 * starts the run, advances it and ends it. Requests go in through take; notices come out through
 * deliver, which hands them to tell for the members and to hear for the fight's own bookkeeping.
 * m_plan lasts from begin to end, m_run only while the virtual server plays.
 */
#include "server/game/missions/fight.h"

#include "base/events/event_helper.h"
#include "base/events/event_schedule.h"
#include "base/lists/lookup.h"
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/sockets/virtual_socket.h"
#include "server/game/features.h"
#include "server/game/fellows/fellows.h"
#include "server/game/metropolis.h"
#include "vserver/actors/user.h"
#include "vserver/network/notices.h"
#include "vserver/virtual_server.h"

namespace {

constexpr int LONGEST_WAIT_MS = 20'000;  // for the others, once one has loaded
constexpr double FALL_SECONDS = 1.5;     // that a fallen partner is seen

vs_VirtualServer& arena() { return vs_VirtualServer::INST(); }

bool isEnd(kv_MessageView notice) {
  const auto* const state = notice.as<CPacket_MISSION_STATE_NOTIFY>();
  // Relies on the order of the enum: Success and whatever follows it are ends. Only Success itself
  // is a victory, as hear decides.
  return state && state->m_scurrentState >= MissionStateType::Success;
}

CActorBasicData basicsOf(const vs_User& user) {
  CActorBasicData basics = qdvs_NetworkHelper::basicsOf(user);
  basics.m_nMoveSpeed = user.GetCurSpeed();
  return basics;
}

// Fellows count within their account, and all players fight among the same ids.
CPartnerData partnerIn(const Account& account) {
  constexpr std::uint32_t PARTNERS = 0x08000000;  // past the players, below what the fight itself gives out
  CPartnerData partner = partnerOf(account);
  // Account 5 gets the partner id 0x08000005. Zero stays zero, as it means that there is no
  // partner, and both fields have to carry the same id.
  if (partner.m_PartnerUID != 0) partner.m_PartnerUID = partner.m_PartnerBasicInfo.m_uid = account.uid() + PARTNERS;
  return partner;
}

}  // namespace

Fight::Fight(GameServer& server) : m_server(server) {}

// The virtual server outlives this object, so its mission is taken down here; the plan's ended is
// not called.
Fight::~Fight() {
  if (m_run) arena().DestoryMission();
}

// --- From the room to the result ---

void Fight::begin(Plan plan) {
  if (isRunning()) throw std::logic_error("another fight runs");
  m_plan = std::move(plan);
  // Accounts without a session are left out. Should nobody remain, the next step ends the fight as
  // lost.
  for (const std::string& account : m_plan->accounts)
    if (const Session* const session = m_server.sessionOf(account))
      m_members.push_back({.account = account, .uid = session->account().uid()});
}

// The pointer leads into m_members, so it is good only until someone leaves or the fight ends.
Fight::Member* Fight::memberOf(const Session& session) {
  return kv_FirstWith(m_members, &Member::account, session.accountName());
}

Fight::Member* Fight::playerOf(const Session& session) {
  Member* const member = memberOf(session);
  return member && member->state == Member::Playing ? member : nullptr;
}

void Fight::load(Session& session) {
  session.send(CPacket_MISSION_START_RES{});
  Member* const member = memberOf(session);
  // A repeated request gets its answer but neither moves nor calls the member again.
  if (!member || std::exchange(member->hasBegun, true)) return;
  movePlayer(session, Place::Mission);
  // The first to load starts the wait for the rest. While there is no run, nothing more is done
  // here: start catches up those who have loaded.
  if (!m_firstLoadedAt) m_firstLoadedAt = platform::nowMs();
  if (m_run && m_run->way) call(*member);  // the others have gone ahead
  else if (m_run) catchUp(*member);
}

void Fight::step() {
  if (!isRunning()) return;
  if (m_members.empty()) return end(false);
  if (!m_run) return startWhenLoaded();
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  qd_EventHelper::ForceFlush();
  // The schedules count in seconds. The exchange stores the new time while it yields the old one,
  // so 50 ms since the last step give 0.05.
  m_run->schedules->Update(double(now - std::exchange(m_run->lastStep, now)) / 1000);
  arena().loopWithClock();
  qd_EventHelper::ForceFlush();
  deliver();
  watchHelp();
  watchPortals();
  // hear only notes the result, and it is acted on here, because end destroys the run that the
  // calls above are still using.
  if (m_run->result) end(*m_run->result);
}

// The wait counts from the first load, not from begin. Those who are late stay members, and their
// notices are queued until they load.
void Fight::startWhenLoaded() {
  if (!m_firstLoadedAt) return;
  const bool isLate = platform::nowMs() - *m_firstLoadedAt > LONGEST_WAIT_MS;
  if (isLate || std::ranges::all_of(m_members, &Member::hasBegun)) start();
}

void Fight::start() {
  const auto* const mission = kv_DataFactory::MissionEx().Get(m_plan->mission);
  if (!mission) throw std::logic_error("there is no such mission");
  // Must exist before the first deliver, since hear writes into it.
  m_run = {.schedules = kv_Make<kv_EventScheduleMgr>(), .lastStep = qd_TimeHelper::GetTickCount()};
  for (Member& member : m_members) {
    // Expects a session for each member; one who goes has been dropped by leave, through atMoved.
    Session& session = *m_server.sessionOf(member.account);
    // Portrait and partner are taken only now, since they may change until the start.
    member.portrait = portraitOf(session);
    member.partner = partnerIn(session.account());
    vs_Party party = partyOf(session.account());
    if (member.partner.m_PartnerUID != 0) party.partner = member.partner;
    // The first party creates the mission, and the later ones join the stage that then exists.
    const bool isMade =
        arena().MissionStage()
            ? arena().addUser(std::move(party)) != nullptr
            : arena().CreateFromMission(std::uint32_t(int(mission->m_cidKey)), vs_VirtualServer::NORMAL_REWARD_BOXES,
                                        vs_VirtualServer::BOSS_REWARD_BOXES, mission->m_eDifficulty, std::move(party));
    if (!isMade) throw std::logic_error("this fight cannot be made");
  }
  // A loop of its own, because catchUp looks up each other member's user, and these are complete
  // only now.
  for (Member& member : m_members)
    if (member.hasBegun) catchUp(member);
  arena().Loaded_Event();
  arena().MissionTimerStart();
  arena().Start();
  deliver();
  tellRunes();
}

void Fight::end(bool won) {
  if (m_run) {
    arena().DestoryMission();
    m_run->schedules->dispose();
  }
  m_run.reset();
  m_members.clear();
  m_firstLoadedAt.reset();
  // The plan is moved out and all state cleared before ended is called, so the callback finds no
  // fight running and may begin the next.
  const Plan plan = std::move(*m_plan);
  m_plan.reset();
  if (plan.ended) plan.ended(won);
}

void Fight::leave(Session& session) {
  const Member* const member = memberOf(session);
  if (!member) return;
  if (m_run) arena().removeUser(member->uid);
  // Nobody else can finish this member's call. If the summoner stayed set, noteKill would count no
  // further kills.
  if (m_run && m_run->runes.summoner == member->uid) m_run->runes = {};
  kv_EraseFound(m_members, member);
}

// --- Requests ---

void Fight::take(Session& session, kv_MessageView request) {
  if (const Member* const member = playerOf(session)) arena().Socket().SendC2S(request, member->uid);
}

// --- What the members hear ---

// It has loaded: whoever is there comes before all that has happened meanwhile.
void Fight::catchUp(Member& member) {
  // Comes first, as tell would otherwise put everything below back into the queue.
  member.state = Member::Playing;
  for (const Member& other : m_members) {
    if (&other == &member) continue;
    CPacket_USER_NOTIFY notice = other.portrait;
    // The portrait dates from the start of the fight, so its position and condition are replaced
    // with those of now.
    notice.m_UserData.m_ActorBasicInfo = basicsOf(*arena().findUser(other.uid));
    tell(member, notice);
  }
  // Unlike the loop above, this one includes the member itself, which has to hear of its own
  // partner too. A partner that the server does not find is sent as it was stored.
  for (const Member& other : m_members) {
    CPacket_PARTNER_NOTIFY notice{other.partner};
    if (const vs_User* const partner = arena().findUser(other.partner.m_PartnerUID)) {
      CActorBasicData& basics = notice.m_PartnerData.m_PartnerBasicInfo;
      basics = basicsOf(*partner);
      basics.m_cid = other.partner.m_PartnerData.m_FellowCID;
    }
    tell(member, notice);
  }
  for (const kv_NetPacket& notice : std::exchange(member.waiting, {})) tell(member, notice.view());
}

void Fight::deliver() {
  while (auto notice = arena().Socket().ReadS2C()) {
    if (notice->type().id.number >= vs_S2C::FELLOW_SKILL_BEGIN_RES) continue;  // known to no client outside
    // The client is told seconds: 15000 becomes 15.
    if (auto* const form = notice->ref().as<CPacket_DRAGON_FORM_NOTIFY>()) form->m_sLimitSecTime /= 1000;
    for (Member& member : m_members)
      if (notice->user == vs_Socket::ALL_USERS || notice->user == member.uid) tell(member, notice->view());
    // Once per notice, however many members it was for, so that a kill is not counted twice.
    hear(notice->view());
  }
}

void Fight::hear(kv_MessageView notice) {
  if (const auto* const death = notice.as<CPacket_DIE_NOTIFY>()) {
    const vs_User* const fallen = arena().findUser(death->m_UserUID);
    // Whoever is not found among the users counts as a killed monster.
    if (!fallen) noteKill();
    else if (fallen->isPartner())
      m_run->schedules->RegistDuration(FALL_SECONDS, [this, uid = fallen->ID()] { comeBackFor(uid); });
  }
  if (isEnd(notice))
    m_run->result = notice.as<CPacket_MISSION_STATE_NOTIFY>()->m_scurrentState == MissionStateType::Success;
}

void Fight::tell(Member& member, kv_MessageView notice) {
  // Clients know this answer in another form. It skips the queue, so a member that is not playing
  // gets it at once.
  if (const auto* const way = notice.as<CPacket_MISSION_PORTAL_EX_RES>())
    return send(member,
                CPacket_MISSION_PORTAL_V3_RES{way->m_sErrorCode, way->m_sZoneSectorIdx, way->m_sDestinationIdx});
  // The fight is gone by the time that whoever loads now would hear of its end.
  if (member.state != Member::Playing && !isEnd(notice)) return void(member.waiting.emplace_back(notice));
  send(member, notice);
}

void Fight::tellAll(kv_MessageView notice) {
  for (Member& member : m_members) tell(member, notice);
}

void Fight::send(const Member& member, kv_MessageView message) {
  if (Session* const session = m_server.sessionOf(member.account)) session->send(message);
}

// --- Handlers ---

namespace {

template <class Request>
void passOn(Session& session, const Request& request) {
  session.server().fight->take(session, request);
}

// Turns a method of Fight into a free function with the shape of the other handlers.
template <class Request, void (Fight::*serve)(Session&, const Request&)>
void handle(Session& session, const Request& request) {
  (session.server().fight.get()->*serve)(session, request);
}

}  // namespace

void serveFight(GameServer& server) {
  server.fight = std::make_shared<Fight>(server);
  // Move requests are not among these: the city's walk receives them and passes on those from a
  // mission.
  server.on(passOn<CPacket_ATTACK_BEGIN_REQ>, passOn<CPacket_SKILL_BEGIN_REQ>, passOn<CPacket_SKILL_CANCEL_REQ>,
            passOn<CPacket_INSTANCE_ITEM_REQ>, passOn<CPacket_DRAGON_FORM_REQ>);
  server.on(
      handle<CPacket_MISSION_PORTAL_PREPARE_REQ, &Fight::stepOnPortal>,
      handle<CPacket_MISSION_PORTAL_V3_REQ, &Fight::travel>, handle<CPacket_SWITCH_PARTNER_SHOW_REQ, &Fight::comeIn>,
      handle<CPacket_SWITCH_PARTNER_HIDE_REQ, &Fight::stepBack>,
      handle<CPacket_RESURRECTION_SIGN_REQ, &Fight::askForHelp>, handle<CPacket_RESURRECTION_REQ, &Fight::askToLive>,
      handle<CPacket_RESURRECTION_CAST_REQ, &Fight::help>, handle<CPacket_SUMMON_DRAGON_REQ, &Fight::summonDragon>);
  server.atPoll.push_back([&server] { server.fight->step(); });
  // Runs for each session that moves; leave ignores those who are not in the fight.
  server.atMoved.push_back([&server](Session& session) {
    if (session.place != Place::Mission) server.fight->leave(session);
  });
}
