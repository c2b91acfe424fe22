/*
 * Gathers players in rooms, by invitation or by matching, and sends them into a shared fight. The
 * sessions own their room through session.room, while the room points back at them from its member
 * list, so both sides must change together, as they do in enter and leave. The server runs one
 * fight at a time: askToSetOut starts it through setOut or leaves the room Waiting, and the
 * callback given to the fight stores the result and starts a waiting room. After a win the members
 * vote for another run in the same room.
 */
#include "server/game/missions/rooms.h"

#include "base/lists/lookup.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/room_messages.h"
#include "server/game/energy.h"
#include "server/game/features.h"
#include "server/game/fellows/fellows.h"
#include "server/game/metropolis.h"
#include "server/game/missions/fight.h"
#include "server/game/missions/missions.h"
#include "server/game/people/players.h"
#include "server/game/refusals.h"

// A room lives as long as somebody is in it.
struct Room {
  // Goes from Open to Fighting, perhaps by way of Waiting, and ends as Won or Lost. A won room can
  // set out again, a lost one cannot, and no room becomes Open again, so newcomers get in before
  // the first fight or not at all.
  enum State {
    Open,     // for newcomers
    Waiting,  // until the fight of another room has ended
    Fighting,
    Won,
    Lost
  };
  struct Member {
    Session* session;
    int number;  // from 1 on, for as long as it stays
    bool wantsMore = false;
  };
  struct Guest {
    std::string name;
    bool hasAccepted = false;
  };

  std::uint32_t id;
  MissionCID mission;
  bool isForFriends, hasTurnedAutomatic = false, hasFought = false;
  State state = Open;
  std::vector<Member> members = {};  // the leader first
  std::vector<Guest> guests = {};    // who were invited and have not arrived

  Session& leader() const { return *members.front().session; }
  // The room is full with one member more than the constant: a value of 3 lets four in.
  bool isFull() const { return members.size() > std::size_t(kv_ConstVars::MULTIWAITROOM_MAXSLOT); }
};

namespace {

// --- Rooms and members ---

template <class IsIt>
std::shared_ptr<Room> findRoom(GameServer& server, IsIt isIt) {
  // There is no list of rooms; they are reached through the sessions inside them. A room that
  // everybody has left can therefore not be found.
  for (const Session& session : server.sessions())
    if (session.room && isIt(*session.room)) return session.room;
  return nullptr;
}

void tell(const Room& room, kv_MessageView message) {
  for (const Room::Member& member : room.members) member.session->send(message);
}

// Gives the lowest number not in use: with 1 and 3 taken the newcomer gets 2. The others keep
// theirs.
int freeNumber(const Room& room) {
  int number = 1;
  while (kv_FirstWith(room.members, &Room::Member::number, number)) ++number;
  return number;
}

void introduce(const Room& room, const Room::Member& member, Session& to) {
  const CPacket_USER_NOTIFY portrait = portraitOf(*member.session);
  to.send(CPacket_WAITINGROOM_USER_ENTER_NOTIFY{.m_HostUID = room.leader().account().uid(),
                                                .m_sUserNumber = member.number,
                                                .m_UserData = portrait.m_UserData,
                                                .m_EquipItemListVec = portrait.m_EquipItemListVec});
  const CPartnerData partner = partnerOf(member.session->account());
  // Sent after the member itself, and left out for a member without a partner.
  if (partner.m_PartnerUID != 0) to.send(CPacket_SELECT_PARTNER_NOTIFY{partner.m_UserUID, SELECT_PARTNER, partner});
}

// The answer comes first: it opens the screen that the notices fill.
template <class Answer>
void enter(Session& session, const std::shared_ptr<Room>& room, Answer answer) {
  session.room = room;
  // The number is chosen before the newcomer is in the list. The reference stays good because the
  // list does not grow again in this function.
  const Room::Member& newcomer = room->members.emplace_back(Room::Member{&session, freeNumber(*room)});
  answer.m_sUserNumber = newcomer.number;
  session.send(answer);
  // The newcomer hears of everybody, itself included, and the others hear just of the newcomer.
  // The third to enter gets three introductions, the other two get one each.
  for (const Room::Member& member : room->members) {
    introduce(*room, member, session);
    if (member.session != &session) introduce(*room, newcomer, *member.session);
  }
  if (room->hasTurnedAutomatic) session.send(CPacket_MISSION_CHANGE_MATCHING_NOTIFY{true});
}

// The next member leads, but friends who have not set out go with their leader.
void leave(Session& session) {
  // The local pointer keeps the room alive to the end of this function, even when the last member
  // goes. A second call finds no room and does nothing.
  const std::shared_ptr<Room> room = std::exchange(session.room, nullptr);
  if (!room) return;
  const std::uint32_t uid = session.account().uid();
  // Asked before the member is erased, because leader() is whoever stands first in the list.
  const bool hadLed = &room->leader() == &session;
  kv_EraseFound(room->members, kv_FirstWith(room->members, &Room::Member::session, &session));
  // Comes before the check for an empty room, so the last member leaves the fight as well.
  session.server().fight->leave(session);
  if (room->members.empty()) return;
  const bool ends = hadLed && room->isForFriends && !room->hasFought;
  // If the room ends, the one who left is named as host; otherwise it is the member who leads from
  // now on.
  tell(*room, CPacket_WAITINGROOM_USER_EXIT_NOTIFY{uid, ends ? uid : room->leader().account().uid()});
  // A won room that already waits for its next run falls back to Won and has to ask again. A room
  // waiting for its first fight keeps its turn.
  if (room->state == Room::Won || (room->hasFought && room->state == Room::Waiting)) {
    room->state = Room::Won;
    tell(*room, CPacket_MISSION_CONSECUTIVE_NOTIFY{room->mission, uid, false, true});
  }
  if (!ends) return;
  for (const Room::Member& member : room->members) member.session->room = nullptr;
}

void leaveRoom(Session& session, const CPacket_MISSION_WAITINGROOM_EXIT_REQ&) {
  leave(session);
  session.send(CPacket_MISSION_WAITINGROOM_EXIT_RES{});
}

void listMembers(Session& session, const CPacket_MISSION_ROOM_MEMBER_LIST_REQ&) {
  CPacket_MISSION_ROOM_MEMBER_LIST_RES answer;
  if (session.room)
    for (const Room::Member& member : session.room->members)
      answer.m_MemberUIDListVec.push_back({member.session->account().uid()});
  session.send(answer);
}

// --- Invitations ---

// All of them, since a visitor may have invited as well.
void tellReply(const Room& room, const std::string& guest, bool accepts) {
  // True while some guest has not replied. Those who have accepted stay in the list until they
  // join, but no longer count here.
  const bool isOpen = kv_FirstWith(room.guests, &Room::Guest::hasAccepted, false);
  tell(room, CPacket_HOST_RCV_INVITE_RESULT_RES{0, guest, accepts, isOpen});
}

void strikeOut(Room& room, const std::string& guest) {
  // Erased before the reply is told, so that this guest does not count as one still to be waited
  // for.
  kv_EraseFound(room.guests, kv_FirstWith(room.guests, &Room::Guest::name, guest));
  tellReply(room, guest, false);
}

CPacket_INVITE_GUEST_CONFIRM_REQ invitationTo(const Room& room) {
  const Account& host = room.leader().account();
  return {.m_Mission = room.mission,
          .m_sDifficulty = kv_DataFactory::MissionEx().Get(room.mission)->m_eDifficulty,
          .m_WaitingRoom = room.id,
          .m_wstrHostName = nameOf(host),
          .m_BattlePartner = partnerOf(host).m_PartnerData.m_FellowCID};
}

// Whoever is away declines, and so does who has come meanwhile.
void invite(GameServer& server, Room& room, const kv_List<CGuestFriendData>& friends) {
  std::vector<std::string> absent;
  for (const auto& [name] : friends) {
    // Skips names that are already invited, including doubles within the same request, so a name
    // stands at most once in the list.
    if (kv_FirstWith(room.guests, &Room::Guest::name, name)) continue;
    room.guests.push_back({name});
    Session* const guest = sessionOfPlayer(server, name);
    if (guest && guest->room.get() != &room) guest->send(invitationTo(room));
    else absent.push_back(name);
  }
  // Done after the loop, when all the guests are listed. If the first of two is away and the
  // second is asked, the first one's refusal still reports that a reply is open.
  for (const std::string& name : absent) strikeOut(room, name);
}

void replyToInvitation(Session& session, const CPacket_INVITE_GUEST_CONFIRM_RES& reply) {
  const std::string& name = nameOf(session.account());
  const auto room = findRoom(session.server(), [&](const Room& other) { return other.id == reply.m_WaitingRoom; });
  // Replies from players who are not on the list, and second replies after accepting, are ignored.
  Room::Guest* const guest = room ? kv_FirstWith(room->guests, &Room::Guest::name, name) : nullptr;
  if (!guest || guest->hasAccepted) return;
  if (!reply.m_bAccept) return strikeOut(*room, name);
  // The guest stays listed, because joinFriend looks for the name there.
  guest->hasAccepted = true;
  tellReply(*room, name, true);
}

int checkJoining(Session& session, const Room& room) {
  if (room.isFull()) return ROOM_FULL;
  return checkEntry(session, room.mission);
}

void joinFriend(Session& session, const CPacket_MISSION_JOIN_V3_REQ& request) {
  const std::string name = nameOf(session.account());
  // The room must still be Open and have the player on its list. Whether the invitation was
  // accepted before is not asked.
  const auto room = findRoom(session.server(), [&](const Room& other) {
    return other.id == request.m_WaitingRoom && other.state == Room::Open &&
           kv_FirstWith(other.guests, &Room::Guest::name, name);
  });
  const int code = room ? checkJoining(session, *room) : int(ROOM_GONE);
  if (code != 0) {
    session.send(CPacket_MISSION_JOIN_V3_RES{code, request.m_Mission});
    // A guest who cannot get in counts as having declined, so the room does not go on waiting for
    // it.
    if (room) strikeOut(*room, name);
    return;
  }
  // The old room must be left first: enter overwrites session.room, and the old member list would
  // keep an entry for this session.
  leave(session);
  kv_EraseFound(room->guests, kv_FirstWith(room->guests, &Room::Guest::name, name));
  enter(session, room, CPacket_MISSION_JOIN_V3_RES{0, room->mission});
}

// --- Matching ---

std::shared_ptr<Room> newRoom(GameServer& server, MissionCID mission, bool isForFriends) {
  return std::make_shared<Room>(Room{server.world().newUID(), mission, isForFriends});
}

// Rooms of friends that have turned automatic are found as well, since they are no longer marked
// as for friends.
std::shared_ptr<Room> match(GameServer& server, MissionCID mission) {
  const auto room = findRoom(server, [&](const Room& other) {
    return other.mission == mission && !other.isForFriends && other.state == Room::Open && !other.isFull();
  });
  return room ? room : newRoom(server, mission, false);
}

// Missions that are not for several players are refused as if they did not exist.
int checkMission(Session& session, MissionCID cid) {
  const auto* const mission = kv_DataFactory::MissionEx().Get(cid);
  return mission && mission->m_eMultiPlay == MissionPlayType::Multi ? checkEntry(session, cid) : int(NO_SUCH_MISSION);
}

void openRoom(Session& session, const CPacket_CREATE_MISSION_V3_REQ& request) {
  GameServer& server = session.server();
  const bool invites = !request.m_GuestFriendNameVec.empty();
  // Inviting from inside a room adds guests to that room. Its own mission counts then, not the one
  // in the request.
  if (invites && session.room) {
    const auto* const member = kv_FirstWith(session.room->members, &Room::Member::session, &session);
    session.send(CPacket_CREATE_MISSION_V3_RES{0, member->number});
    if (!session.room->isForFriends || session.room->state != Room::Open) return;  // too late to invite
  } else {
    // Checked before leaving, so a refusal keeps the player in the present room.
    if (const int code = checkMission(session, request.m_Mission))
      return session.send(CPacket_CREATE_MISSION_V3_RES{code});
    leave(session);
    enter(session, invites ? newRoom(server, request.m_Mission, true) : match(server, request.m_Mission),
          CPacket_CREATE_MISSION_V3_RES{});
  }
  if (invites) invite(server, *session.room, request.m_GuestFriendNameVec);
}

void turnAutomatic(Session& session, const CPacket_MISSION_CHANGE_MATCHING_REQ&) {
  Room* const room = session.room.get();
  // Only the leader of a friends' room that is still Open can do this. Guests invited earlier may
  // still join afterwards, but strangers can be matched in too.
  if (!room || !room->isForFriends || room->state != Room::Open || &room->leader() != &session) return;
  room->isForFriends = false;
  room->hasTurnedAutomatic = true;
  tell(*room, CPacket_MISSION_CHANGE_MATCHING_NOTIFY{true});
}

// --- The fight ---

void openRun(Session& session, MissionCID mission) {
  session.account().m_Run = {.m_Mission = mission};
  const int energy = session.account().m_User.m_StatusInfo.m_sEnergy;
  // The energy may have fallen since the player came in, so at most what is left is taken: with 3
  // left and a cost of 5 it takes 3, and nobody is turned away at this point.
  changeEnergy(session, -std::min(energy, kv_DataFactory::MissionEx().Get(mission)->m_Condition.m_nEntering_Ap));
}

void setOut(GameServer& server, const std::shared_ptr<Room>& room) {
  // Once the room is no longer Waiting, the search at the end of a fight does not pick it again.
  room->state = Room::Fighting;
  room->hasFought = true;
  room->guests.clear();
  Fight::Plan plan{.mission = room->mission};
  for (Room::Member& member : room->members) {
    // Old votes are cleared, so another run needs new ones from everybody.
    member.wantsMore = false;
    openRun(*member.session, room->mission);
    plan.accounts.push_back(member.session->accountName());
  }
  // Holds the room weakly, so the fight does not keep a deserted room alive. Even if the room is
  // gone, the next one waiting is still started.
  plan.ended = [&server, fought = std::weak_ptr(room)](bool won) {
    if (const auto room = fought.lock()) {
      room->state = won ? Room::Won : Room::Lost;
      // Takes the latest start among the members and gives it to those who have none, since a run
      // without a start date is refused its reward. With starts of 100, 104 and 0 the third gets
      // 104.
      int began = 0;  // for whoever still loads
      for (const Room::Member& member : room->members)
        began = std::max(began, member.session->account().m_Run.m_nStartDate);
      for (const Room::Member& member : room->members) {
        MissionRun& run = member.session->account().m_Run;
        run.m_bWonTogether = won;
        if (run.m_nStartDate == 0) run.m_nStartDate = began;
      }
    }
    if (const auto next = findRoom(server, [](const Room& other) { return other.state == Room::Waiting; }))
      setOut(server, next);
  };
  // The fight is set up before the members are told, so that their requests to start find it
  // there.
  server.fight->begin(std::move(plan));
  tell(*room, CPacket_MISSION_READY_CHECK_NOTIFY{room->leader().account().uid()});
}

// All who have voted for another run ask for it, but one is enough.
void askToSetOut(Session& session, const CPacket_MISSION_READY_CHECK_REQ&) {
  const std::shared_ptr<Room> room = session.room;
  if (!room) return;
  // An Open room needs its leader to ask, a Won one the votes of all its members. The first
  // request that succeeds changes the state, so the ones that follow are dropped here.
  const bool isAgreed = room->state == Room::Open  ? &room->leader() == &session
                        : room->state == Room::Won ? std::ranges::all_of(room->members, &Room::Member::wantsMore)
                                                   : false;
  if (!isAgreed) return;
  // The room's turn comes from the callback of the running fight, which looks for a Waiting room
  // when it ends.
  if (session.server().fight->isRunning()) room->state = Room::Waiting;
  else setOut(session.server(), room);
}

void vote(Session& session, const CPacket_MISSION_CONSECUTIVE_REQ& request) {
  Room* const room = session.room.get();
  if (!room || room->state != Room::Won) return session.send(CPacket_MISSION_CONSECUTIVE_RES{ROOM_GONE});
  // The member is found without a check, because a session that holds a room is also in its list.
  kv_FirstWith(room->members, &Room::Member::session, &session)->wantsMore = request.m_bAccept;
  session.send(CPacket_MISSION_CONSECUTIVE_RES{});
  tell(*room, CPacket_MISSION_CONSECUTIVE_NOTIFY{room->mission, session.account().uid(), request.m_bAccept, false});
}

}  // namespace

// Without a room the message goes to the player alone.
void tellRoom(Session& session, kv_MessageView message) {
  if (session.room) tell(*session.room, message);
  else session.send(message);
}

void serveRooms(GameServer& server) {
  server.on(openRoom, turnAutomatic, replyToInvitation, joinFriend, leaveRoom, listMembers, askToSetOut, vote);
  // Moving to a place outside the missions gives up the room, as if the player had asked to leave
  // it.
  server.atMoved.push_back([](Session& session) {
    if (session.place != Place::Mission) leave(session);
  });
  server.atLeaving.push_back([](Session& session) {
    const std::string name = nameOf(session.account());
    // Several rooms may have invited this player. Each pass strikes the name from one of them, so
    // the loop ends when none is left, and no host goes on waiting for the reply.
    const auto hasInvited = [&](const Room& room) { return kv_FirstWith(room.guests, &Room::Guest::name, name); };
    while (const auto room = findRoom(session.server(), hasInvited)) strikeOut(*room, name);
  });
}
