/*
 * Feeds damaged answers straight to the client's packet handlers. The constructor brings the
 * client to its place and learns the numbers in a sample of each answer; say then spoils such a
 * sample, delivers it and sends the true user data after it. When an answer has led the client
 * away, the next openScreen or say brings it back through enter. All choices go through chance,
 * which must be set before either of them is called.
 */
#include "support/journeys/hostile_server.h"

#include "base/debugger.h"
#include "base/maths/geometry.h"
#include "base/misses.h"
#include "data/records/record_type.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/portrait_manager.h"
#include "game/town/step_hometown.h"
#include "protocol/client_packets.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/mission_robot.h"
#include "support/robot/sight.h"
#include "ui/popups/popup_manager.h"

namespace {

constexpr std::uint32_t WOLF = 0x12000001;
// Besides plain words there are an empty text, a lone slash, an unclosed placeholder and an
// unclosed tag, for code that builds paths, formats or reads markup.
constexpr const char* TEXTS[] = {"", "ann", "/", "{0}{9", "<b>&\n", "None"};

using Navi = NaviHandler;
constexpr void (Navi::*SCREENS[])() = {&Navi::OnUI_PCInfo,          &Navi::OnUI_PCClassChange, &Navi::OnUI_Equip,
                                       &Navi::OnUI_DragonPromoto,   &Navi::OnUI_Formation,     &Navi::OnUI_FellowInfo,
                                       &Navi::OnUI_FellowSwitch,    &Navi::OnUI_Reinforce,     &Navi::OnUI_Combine,
                                       &Navi::OnUI_FellowElavation, &Navi::OnUI_FellowGrind,   &Navi::OnUI_Inventory,
                                       &Navi::OnUI_ItemStore,       &Navi::OnUI_Forge,         &Navi::OnUI_Repair,
                                       &Navi::OnUI_Alchemy,         &Navi::OnUI_ItemUpgrade,   &Navi::OnUI_GachaStore,
                                       &Navi::OnUI_FreeStore,       &Navi::OnUI_CouponStore,   &Navi::OnUI_CouponBox,
                                       &Navi::OnUI_FishingMain,     &Navi::OnUI_FishBook,      &Navi::OnUI_FishBox,
                                       &Navi::OnUI_Friend,          &Navi::OnUI_Chat,          &Navi::OnUI_MultiMatch,
                                       &Navi::OnUI_PostBox,         &Navi::OnUI_GuildMenu,     &Navi::OnUI_Deco,
                                       &Navi::OnUI_Building,        &Navi::OnUI_Achievement,   &Navi::OnUI_LoginBonus,
                                       &Navi::OnUI_APCharge,        &Navi::OnUI_MissionBrief};

kv_CorePktTable& table() { return kv_DefClientPacket::INST().TableS2C(); }

// Calls the handler from the table itself, so no socket is needed. There must be one for the
// packet's number, which answers() makes sure of for its types.
void deliver(kv_NetPacket packet) { (*table().Processor(packet.GetID()))(packet.ref(), 1); }

}  // namespace

// m_player is made from the account of m_robot, so m_robot has to stay declared before it. Nothing
// here asks chance, which can't be set yet.
HostileServer::HostileServer(Place place)
    : m_place(place), m_player(CPacket_USER_INFO_RES{.m_LoginUserData = m_robot.account().m_User}) {
  // Each actor goes in twice, so that a number drawn often means someone who exists: 8 of the 19
  // entries then do.
  for (const std::uint32_t actor : {m_robot.playerId(), PartyStage::BO, PartyStage::IDA, WOLF})
    m_numbers.insert(m_numbers.end(), 2, int(actor));
  // Comes before enter and all answers, so that no such report can arrive unexpected.
  expectTrouble();
  enter();
  for (const kv_MessageType* type : answers()) learn(*type->members, table().Cached(type->id.number)->view().body());
}

bool HostileServer::isThere() const {
  const bool runs = m_place == TOWN ? bool(Step_Hometown::running()) : MissionRobot::isPlayed();
  return runs && !qd_LoadingBarHelper::NowLoading();
}

// Some answers lead away, to where no sound server waits. That ends, however far it has come.
void HostileServer::enter() {
  // An answer may have broken off a scene in the middle of its loading. As isThere counts loading
  // as being away, the bar and the arrival are cleared before it is asked.
  qd_LoadingBarHelper::reset();
  qd_LoadingBarHelper::init();
  CityArrival::end(false);
  if (isThere()) return;
  m_robot.client().LeaveRunning();
  if (!logIn(m_robot.server, "ann")) m_robot.fail("the login has failed");
  if (m_place == TOWN) Step_Hometown::SwitchStepToHometown();
  else fillMission();
  // The socket closes only after this wait, because the login and the filling of the mission need
  // the server. What say brings later goes through deliver.
  m_robot.until([this] { return isThere(); });
  kv_NetworkUtil::PhysicalSocket().Close();
}

void HostileServer::fillMission() {
  m_robot.enter({PartyStage::BO, PartyStage::IDA});
  m_robot.push(m_robot.userNotice(PartyStage::BO, 120));
  m_robot.push(m_robot.userNotice(PartyStage::IDA, -120));
  // The wolf stands 100 from the player in y. Its number is one of those in m_numbers, so spoilt
  // answers can speak of it.
  const kv_Vector3D place = m_robot.player().CurPos();
  m_robot.push(CPacket_MONSTER_NOTIFY{{.m_ActorBasicInfo = {.m_cid = MonsterCID::names().value("wolf"),
                                                            .m_uid = WOLF,
                                                            .m_nMaxHp = 1000,
                                                            .m_nHp = 1000,
                                                            .m_vPos = {place.x, place.y + 100}},
                                       .m_sAlliance = AllianceType::Red,
                                       .m_sLevel = 1,
                                       .m_sGrade = MonsterSpawnGradeType::Normal}});
}

const std::vector<const kv_MessageType*>& HostileServer::answers() {
  // Runs once, at the first call. Types without a handler are left out, because deliver would have
  // nothing to call. The list holds pointers into kv_MessageTypes(), which must outlive it.
  static const auto all = [] {
    std::vector<const kv_MessageType*> types;
    for (const kv_MessageType& type : kv_MessageTypes())
      if (type.id.direction == kv_MessageId::ToClient && table().Processor(type.id.number) &&
          type.id != CPacket_DISCONNECT_NOTIFY::ID)  // whose popup ends the application: none would open after it
        types.push_back(&type);
    return types;
  }();
  return all;
}

// Bad words may lead to these reports. Which of them do is chance, so each comes once now.
void HostileServer::expectTrouble() {
  m_robot.expect(Trouble::FATAL, "has no row");
  kv_Debugger::FatalPrint(kv_BugReportCategory::Unknown, "this has no row");
  m_robot.expect(Trouble::LABEL, "");
  kv_Misses::report(kv_MissKind::LABEL, "whatever");
  m_robot.expect(Trouble::TEXT, "");
  kv_Misses::report(kv_MissKind::TEXT, "whatever");
  // A spoilt text can end up as a file name, so each of them needs an expectation of its own.
  for (const char* text : TEXTS) {
    m_robot.expect(Trouble::FILE, text);
    kv_Misses::report(kv_MissKind::FILE, text);
  }
}

void HostileServer::openScreen() {
  if (!isThere()) enter();
  for (kv_CoreLayerUI* const layer : sight::openLayers())
    kv_PopupManager::INST->Close(dynamic_cast<kv_PopupWindow*>(layer));
  // Screens are opened only in the town. In a mission the open layers are closed and a step
  // passes.
  if (m_place == TOWN) {
    if (TownRobot::seesStory()) PortraitMgr::INST->TryToLeave();  // no screen opens over it
    NaviHandler::INSTANCE().OnUI_Root();
    (NaviHandler::INSTANCE().*SCREENS[chance(std::size(SCREENS))])();
  }
  m_robot.step();
}

void HostileServer::say(const kv_MessageType& type) {
  if (!isThere()) openScreen();
  // The name is announced before the delivery, so that a failure in the handler comes after the
  // name of its answer.
  m_robot.announce(std::string(type.name));
  kv_NetPacket packet(table().Cached(type.id.number)->view());
  spoil(*type.members, packet.ref().body());
  deliver(std::move(packet));
  deliver(m_player);
}

void HostileServer::step() {
  constexpr int LONG_FRAME_MS = 200;
  if (!m_robot.rig().step(LONG_FRAME_MS)) m_robot.fail("what an answer has begun never ends");
}

// Walks through nested records and lists and files each number under its member's name alone,
// whatever the message. A number seen as m_cid in one answer can thus come back as m_cid in
// another. Zeros are left out, as m_numbers has one already; duplicates stay and make a frequent
// number likelier.
void HostileServer::learn(Members members, const void* record) {
  for (const kv_Member& member : members) {
    if (member.kind == kv_Member::Record) learn(*member.record, member.in(record));
    else if (member.kind == kv_Member::List)
      for (std::size_t i = 0; i < member.list.count(member.in(record)); ++i)
        learn(*member.list.record, member.list.at(member.in(record), i));
    else if (member.kind == kv_Member::Int || member.kind == kv_Member::Uint || member.kind == kv_Member::Word)
      if (const int number = member.number(record)) m_known[member.name].push_back(number);
  }
}

// Records and lists are always entered, while any other member keeps its value half of the time.
// So an answer stays partly sound and gets further into its handler.
void HostileServer::spoil(Members members, void* record) {
  for (const kv_Member& member : members) {
    // The last branches fit a number to a short member: INT_MAX becomes 65535 in an unsigned one
    // by the mask, and 32767 in the others by the clamp.
    if (member.kind == kv_Member::Record) spoil(*member.record, member.in(record));
    else if (member.kind == kv_Member::List) spoilList(member, record);
    else if (chance(2) == 0) continue;
    else if (member.kind == kv_Member::Flag) member.as<bool>(record) = chance(2);
    else if (member.kind == kv_Member::Text) member.as<std::string>(record) = TEXTS[chance(std::size(TEXTS))];
    else if (member.kind == kv_Member::Point)
      member.as<kv_Point>(record) = {double(number(member)), double(number(member))};
    else if (member.kind == kv_Member::Real) member.as<double>(record) = number(member);
    else if (!member.isShort) member.setNumber(record, number(member));
    else if (member.kind == kv_Member::Uint) member.setNumber(record, number(member) & 0xFFFF);
    else member.setNumber(record, std::clamp(number(member), SHRT_MIN, SHRT_MAX));
  }
}

void HostileServer::spoilList(const kv_Member& member, void* record) {
  void* const list = member.in(record);
  // Half of the time the list is made anew with 0 to 3 entries; otherwise it keeps the length it
  // had.
  if (chance(2) == 0) member.list.make(list, chance(4));
  // The count is asked after that, since it may have changed. Entries from the fifth on stay as
  // they are, which bounds the work on long lists.
  for (std::size_t i = 0; i < std::min<std::size_t>(member.list.count(list), 4); ++i)
    spoil(*member.list.record, member.list.at(list, i));
}

// A name with known numbers draws from them two times in three, given an even chance, and else
// from m_numbers. A name without any always draws from m_numbers. Lists in m_known are born with
// their first number, so the limit is never 0.
int HostileServer::number(const kv_Member& member) {
  const auto known = m_known.find(member.name);
  if (known == m_known.end() || chance(3) == 0) return m_numbers[chance(m_numbers.size())];
  return known->second[chance(known->second.size())];
}
