/*
 * Keeps the shared city: where its players stand, who sees whom, and how they enter, walk, change
 * sector or channel and leave. Visibility rests on the session's place and on the channel and
 * sector in its city record; areTogether compares them, and forEachOther builds the broadcasts on
 * that test. A change of these therefore sends removals to the old neighbours first, then writes
 * the new values, and then, for a player who is in the city, sends portraits to the new
 * neighbours. Arrival points and collision grids are read from the map files that the zone table
 * names.
 */
#include "server/game/metropolis.h"

#include <map>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "files/pack_factory.h"
#include "protocol/messages/channel_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/features.h"
#include "server/game/items/equipment.h"
#include "server/game/missions/fight.h"
#include "server/game/refusals.h"
#include "world/maps/collision_grid.h"
#include "world/maps/entity_layers.h"
#include "world/maps/map_file.h"
#include "world/paths/world_helper.h"

// The city that players share, and the ways into and out of the towns.

namespace {

constexpr int WALKING_SPEED = 300;
// The entry at index n belongs to channel n + 1, so channel 4 starts with 61 users and channel 6
// with 100. The length also decides how many channels are listed and accepted: a further entry
// opens a further channel.
constexpr int PHANTOMS[] = {3, 12, 0, 61, 8, 100, 0, 27, 0};  // who fill the channels, so that one is busy and one full

// The zone is reached through the city's mission row. Null when that row is missing, so callers
// check before they use it.
const kv_ZoneExInfoType* city() {
  const auto* mission = kv_DataFactory::MissionEx().Get(MissionCID::names().value("Metropolis"));
  return mission ? kv_DataFactory::ZoneEx().Get(mission->m_cidZone) : nullptr;
}

struct Arrival {
  kv_Point at;  // where the player's own client puts them
  kv_CollisionGrid ground;
};

// Keeps two kinds of failure apart: a sector or destination that does not exist gives nullopt,
// which the handlers turn into a refusal, while map files that cannot be read throw.
std::optional<Arrival> arrivalAt(int sector, int destination) {
  const kv_ZoneExInfoType* const zone = city();
  // The cast turns a negative index into a huge one, so a single comparison refuses both ends of
  // the range.
  if (!zone || std::size_t(sector) >= zone->m_vecZoneSector.size()) return std::nullopt;
  kv_PackFactory& files = kv_PackFactory::INST();
  kv_MapFile map;
  kv_MapEntityLayerPack layers;
  // The order counts: the path of the entity layers is known only after the map itself has been
  // read.
  if (!map.read(files.OpenFile(zone->m_vecZoneSector[std::size_t(sector)].m_Resource)) ||
      !layers.read(files.OpenFile(map.entityLayerPath)))
    throw std::runtime_error("the city has no map");
  const auto place = layers.FindDestinationPosition(std::uint32_t(destination), false);
  if (!place) return std::nullopt;
  Arrival arrival{{place->x, place->y}, kv_CollisionGrid(map.size)};
  if (!arrival.ground.read(files.OpenFile(map.collisionPath), map.collisionPath))
    throw std::runtime_error("the city has no ground");
  return arrival;
}

// Keeps each sector's grid after its first use, because walk needs one per step and arrivalAt
// opens several files. Destination 0 serves only to get at the grid, so the sector must have one.
// The map is never destroyed, and its nodes do not move, so the references stay valid.
const kv_CollisionGrid& groundOf(int sector) {
  static auto& grounds = *new std::map<int, kv_CollisionGrid>;
  const auto known = grounds.find(sector);
  return known != grounds.end() ? known->second : grounds.emplace(sector, arrivalAt(sector, 0)->ground).first->second;
}

// --- Who sees whom ---

template <class Tell>
void forEachOther(Session& session, Tell tell) {
  for (Session& other : session.server().sessions())
    if (&other != &session && areTogether(session, other)) tell(other);
}

// Every client puts its own player on the very spot of the arrival, so that the others have to stand beside it.
kv_Point spotBeside(Session& session, const Arrival& arrival) {
  constexpr double STEP = 120;  // names and guilds have room beside each other
  const auto isFree = [&](kv_Point spot) {
    bool isFree = arrival.ground.Check(spot.x, spot.y) == kv_CollisionGrid::FREE;
    forEachOther(session, [&](Session& other) {
      // The others walk freely and need not stand on multiples of STEP, so a spot counts as taken
      // when someone is nearer than 60.
      isFree &= std::hypot(other.city.at.x - spot.x, other.city.at.y - spot.y) >= STEP / 2;
    });
    return isFree;
  };
  // Tries up to 20 spots, the arrival's own row first and the nearer columns first. From (1000,
  // 500) these are (880, 500), (1120, 500), (760, 500), (1240, 500), and then the row at 620.
  for (const double down : {0, 1, -1, 2, -2})
    for (const double right : {-1, 1, -2, 2})
      if (const kv_Point spot{arrival.at.x + right * STEP, arrival.at.y + down * STEP}; isFree(spot)) return spot;
  // With each spot blocked or taken, the player shares the arrival point rather than being
  // refused.
  return arrival.at;
}

// Call it after the position is set too, since the portrait that the others get carries it.
void appear(Session& session) {
  forEachOther(session, [&](Session& other) {
    session.send(portraitOf(other));
    other.send(portraitOf(session));
  });
}

// Once more, for a client that has lost sight of them.
void listOthers(Session& session, const CPacket_REGION_ACTOR_LIST_REQ&) {
  forEachOther(session, [&](Session& other) { session.send(portraitOf(other)); });
  session.send(CPacket_REGION_ACTOR_LIST_RES{});
}

// The player stays in the city, and sees the others go.
void disappear(Session& session) {
  forEachOther(session, [&](Session& other) {
    session.send(CPacket_DELETE_OBJECT_NOTIFY{other.account().uid()});
    other.send(CPacket_DELETE_OBJECT_NOTIFY{session.account().uid()});
  });
}

// --- Travelling ---

void enterCity(Session& session, const CPacket_GOTO_METROPOLIS_REQ&) {
  const kv_ZoneExInfoType* const zone = city();
  const auto start = zone ? arrivalAt(zone->m_nStart_SectorIndex, zone->m_nStart_DestinationIndex) : std::nullopt;
  // Refusals come before movePlayer, so a player who is turned away stays where it was.
  if (!start || session.account().uid() == 0) return session.send(CPacket_GOTO_METROPOLIS_RES{NO_SUCH_PLACE});
  movePlayer(session, Place::Metropolis);
  // Replaces the whole record, which also puts the channel back to its default. The position
  // follows in a step of its own because spotBeside reads the new sector.
  session.city = {.sector = zone->m_nStart_SectorIndex};
  session.city.at = spotBeside(session, *start);
  session.send(CPacket_GOTO_METROPOLIS_RES{});
  session.send(CPacket_CHANNEL_ENTER_NOTIFY{session.city.channel});
  appear(session);
}

void goHome(Session& session, const CPacket_GOTO_HOMETOWN_REQ&) {
  session.account().m_Angling = {};
  movePlayer(session, Place::HomeTown);
  session.send(CPacket_GOTO_HOMETOWN_RES{});
}

// Also the way out of a fight: movePlayer runs atMoved, where the fight drops a member whose place
// is no longer the mission.
void takeRoadHome(Session& session, const CPacket_MISSION_RETIRE_REQ&) {
  movePlayer(session, Place::HomeTown);
  session.send(CPacket_MISSION_RETIRE_RES{});
}

void takePortal(Session& session, const CPacket_MISSION_PORTAL_EX_REQ& request) {
  const auto arrival = session.place == Place::Metropolis
                           ? arrivalAt(request.m_sZoneSectorIdx, request.m_sDestinationIdx)
                           : std::nullopt;
  if (!arrival) return session.send(CPacket_MISSION_PORTAL_EX_RES{.m_sErrorCode = NO_SUCH_PLACE});
  // The client gets the exact arrival point, while the server notes the spot beside it, which the
  // others will see.
  session.send(CPacket_MISSION_PORTAL_EX_RES{.m_ZoneCID = city()->m_cidKey,
                                             .m_sZoneSectorIdx = request.m_sZoneSectorIdx,
                                             .m_sDestinationIdx = request.m_sDestinationIdx,
                                             .m_vDestPos = arrival->at});
  disappear(session);
  session.city.sector = request.m_sZoneSectorIdx;
  session.city.at = spotBeside(session, *arrival);
  appear(session);
}

void walk(Session& session, const CPacket_MOVE_REQ& request) {
  if (session.place == Place::Mission) return session.server().fight->take(session, request);
  const std::uint32_t uid = session.account().uid();
  const kv_Point from = request.m_vCurPos, to = request.m_vDestPos;
  const kv_CollisionGrid& ground = groundOf(session.city.sector);
  // The goal is stored at once, not when it is reached, so whoever appears meanwhile sees the
  // walker already there.
  session.city.at = to;
  if (ground.Check(to.x, to.y) != kv_CollisionGrid::FREE) {  // whoever taps a house stops before it
    const kv_Vector3D end = qd_WorldHelper::Get_WalkablePositionBetween(ground, {from.x, from.y}, {to.x, to.y});
    session.city.at = {end.x, end.y};
  }
  // The answer and the notices carry the corrected goal, not the requested one, so that all
  // clients stop the walker at the same spot.
  session.send(CPacket_MOVE_RES{.m_UserUID = uid, .m_vDestPos = session.city.at, .m_nMoveSpeed = WALKING_SPEED});
  forEachOther(session, [&](Session& other) {
    other.send(CPacket_MOVE_NOTIFY{.m_UserUID = uid,
                                   .m_vCurPos = request.m_vCurPos,
                                   .m_vDestPos = session.city.at,
                                   .m_nMoveSpeed = WALKING_SPEED});
  });
}

// --- Channels ---

int usersIn(GameServer& server, int channel) {
  return PHANTOMS[channel - 1] + int(std::ranges::count_if(server.sessions(), [&](const Session& session) {
           return session.loggedIn() && session.place == Place::Metropolis && session.city.channel == channel;
         }));
}

void listChannels(Session& session, const CPacket_CHANNEL_INFO_REQ&) {
  CPacket_CHANNEL_INFO_RES answer;
  for (int channel = 1; channel <= int(std::size(PHANTOMS)); ++channel)
    answer.m_ChannelListVec.push_back({std::uint32_t(channel), usersIn(session.server(), channel)});
  session.send(answer);
}

void changeChannel(Session& session, const CPacket_CHANNEL_CHANGE_REQ& request) {
  const int channel = request.m_CHANNELCID;
  // The range is tested before usersIn, which relies on it.
  if (session.place != Place::Metropolis || channel < 1 || channel > int(std::size(PHANTOMS)) ||
      usersIn(session.server(), channel) >= kv_ConstVars::CHANNEL_MAX_ENTERPEOPLE)
    return session.send(CPacket_CHANNEL_CHANGE_RES{CHANNEL_CLOSED});
  session.send(CPacket_CHANNEL_CHANGE_RES{.m_nChannel = channel});
  disappear(session);
  // Sector and position stay as they are; only the company changes.
  session.city.channel = channel;
  appear(session);
}

}  // namespace

CPacket_USER_NOTIFY portraitOf(const Session& session) {
  const Account& account = session.account();
  CPacket_USER_NOTIFY notice{.m_UserData = account.m_User.m_UserBasicInfo};
  // The position comes from the session, not from the account's stored data. A fight replaces this
  // part with its own.
  notice.m_UserData.m_ActorBasicInfo.m_vPos = session.city.at;
  notice.m_UserData.m_ActorBasicInfo.m_nMoveSpeed = WALKING_SPEED;
  for (const CItemWData& gear : account.m_vecGear)
    if (isShown(account, gear)) notice.m_EquipItemListVec.push_back({gear.m_cid, gear.m_uid, account.uid()});
  return notice;
}

bool areTogether(const Session& one, const Session& other) {
  const auto isInCity = [](const Session& session) { return session.loggedIn() && session.place == Place::Metropolis; };
  return isInCity(one) && isInCity(other) && one.city.channel == other.city.channel &&
         one.city.sector == other.city.sector;
}

void tellAround(Session& session, kv_MessageView message) {
  session.send(message);
  forEachOther(session, [&](Session& other) { other.send(message); });
}

// The others are told while the old place still holds, as afterwards areTogether would find
// nobody. The listeners of atMoved come last, because they read the new place.
void movePlayer(Session& session, Place place) {
  forEachOther(session,
               [uid = session.account().uid()](Session& other) { other.send(CPacket_DELETE_OBJECT_NOTIFY{uid}); });
  session.place = place;
  session.server().atMoved(session);
}

void serveMetropolis(GameServer& server) {
  server.on(enterCity, goHome, takeRoadHome, takePortal, walk, listOthers, listChannels, changeChannel);
  // A session that ends is moved home first, so its neighbours and its fight let go of it by the
  // usual path.
  server.atLeaving.push_back([](Session& session) { movePlayer(session, Place::HomeTown); });
}
