/*
 * Keeps a player's town: its level, its buildings and its decorations. Requests come in two ways,
 * as a numbered command that obey hands on, or as a separate request for a decoration, and both
 * end in the same functions. Those return a code and send their own message when they succeed, so
 * that the callers only add a refusal or the command's result. putUp and raiseTown check no
 * requirements; whoever calls them must have done so.
 */
#include "server/game/hometown.h"

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/building_tables.h"
#include "protocol/messages/hometown_messages.h"
#include "protocol/messages/login_messages.h"
#include "rules/decorations.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/quests/progress.h"
#include "server/game/refusals.h"

namespace {

void tellTown(Session& session, const CPacket_HOMETOWN_INFO_REQ&) {
  const Account& account = session.account();
  session.send(CPacket_HOMETOWN_INFO_RES{0, account.m_Town, account.m_vecBuilding, account.m_vecDecoration,
                                         account.m_vecResident});
}

// For both the next town level and a level of a building.
bool hasEarned(const Account& account, const auto& row) {
  // A quest of 0 means that none is required.
  return account.m_User.m_UserBasicInfo.m_sLevel >= row.m_nRequire_PCLevel &&
         (row.m_cidRequire_QuestCID == 0 || hasCompletedQuest(account, row.m_cidRequire_QuestCID));
}

// --- Buildings. Each stands at once, where its level's row says. ---

const kv_BuildingLevelInfoType* levelOf(const CHometownBuildingData& building) {
  // Null for an id without a row. The functions below follow the pointer at once, so a building
  // may only be stored with a level that has a row.
  return kv_DataFactory::BuildingLevelInfoData().Get(building.m_BuildingLevelCID);
}

CHometownBuildingData* findBuilding(Account& account, BuildingCID kind) {
  // A building stores only its level, so its kind has to be read from that level's row.
  for (CHometownBuildingData& building : account.m_vecBuilding)
    if (levelOf(building)->m_cidBuildingCID == kind) return &building;
  return nullptr;
}

bool canBuild(Account& account, const kv_BuildingLevelInfoType& level) {
  const auto* const kind = kv_DataFactory::BuildingInfoData().Get(level.m_cidBuildingCID);
  const bool belongsHere = kind && kind->m_eBuildingPosition == BuildPositionType::Hometown;
  // The worker must already live in the town; an id of 0 means that none is needed.
  const bool hasWorker =
      level.m_cidNPC_CID == 0 || kv_FirstWith(account.m_vecResident, &CHometownNPCData::m_NPCCID, level.m_cidNPC_CID);
  const CHometownBuildingData* const standing = findBuilding(account, level.m_cidBuildingCID);
  // A standing building rises one level at a time: at level 2, level 3 passes and level 4 does
  // not.
  const bool isNext = !standing || levelOf(*standing)->m_nBuildingLevel + 1 == level.m_nBuildingLevel;
  return belongsHere && hasWorker && isNext && hasEarned(account, level);
}

int build(Session& session, BuildingLevelCID kind) {
  const auto* const level = kv_DataFactory::BuildingLevelInfoData().Get(kind);
  // The row is tested here because putUp follows it without a test.
  if (!level || !canBuild(session.account(), *level)) return CANNOT_BUILD;
  putUp(session, kind);
  return 0;
}

int tearDown(Session& session, std::uint32_t uid) {
  auto& buildings = session.account().m_vecBuilding;
  // A uid that is not in the town erases nothing, and no notice goes out.
  if (!kv_EraseFound(buildings, kv_FirstWith(buildings, &CHometownBuildingData::m_PropUID, uid))) return NOT_IN_TOWN;
  session.send(CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY{uid});
  return 0;
}

// --- Decorations. What is done to one is told by its own answer, also when a command has asked for it. ---

CHometownAdornmentData* findDecoration(Session& session, std::uint32_t uid) {
  return kv_FirstWith(session.account().m_vecDecoration, &CHometownAdornmentData::m_PropUID, uid);
}

int roomForDecorations(const Account& account) {
  const auto* const level = kv_DataFactory::HometownLevel().Get(account.m_Town.m_sLevel);
  // Below 0 if more decorations stand than the level allows, so callers must test for 0 or less. A
  // town level without a row has no room.
  return level ? level->m_nAdornment_Max - int(account.m_vecDecoration.size()) : 0;
}

std::uint32_t newDecorationUid(const Account& account) {
  std::uint32_t highest = 1000;  // buildings count below it
  for (const CHometownAdornmentData& decoration : account.m_vecDecoration)
    highest = std::max(highest, decoration.m_PropUID);
  // With 1001 and 1005 in the town the next is 1006: gaps are not filled. The first of all gets
  // 1001.
  return highest + 1;
}

void place(Session& session, const CPacket_HOMETOWN_ADORNMENT_SET_REQ& request) {
  Account& account = session.account();
  const auto refuse = [&](int code) { session.send(CPacket_HOMETOWN_ADORNMENT_SET_RES{code}); };
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(request.m_AdornmentCID);
  // The bag holds an item and the town holds a prop, so the request's item is first turned into
  // its prop.
  const auto* const prop = item ? kv_DataFactory::Prop().Get(kv_PropOfItem(*item)) : nullptr;
  if (!prop || prop->m_eProp_Type != PropType::Decoration || held(account, request.m_AdornmentCID) == 0)
    return refuse(NO_SUCH_ITEM);
  if (roomForDecorations(account) <= 0) return refuse(DECORATIONS_FULL);
  // The item is taken only after every check has passed, so a refusal costs nothing.
  takeKind(session, request.m_AdornmentCID, 1);
  account.m_vecDecoration.push_back({newDecorationUid(account), prop->m_cidKey, request.m_vPos});
  // Sends back the stored record, from which the client learns the new uid.
  session.send(CPacket_HOMETOWN_ADORNMENT_SET_RES{0, account.m_vecDecoration.back()});
}

int withdraw(Session& session, std::uint32_t uid) {
  const CHometownAdornmentData* const decoration = findDecoration(session, uid);
  if (!decoration) return NOT_IN_TOWN;
  const ItemCID item = kv_ItemOfProp(*kv_DataFactory::Prop().Get(decoration->m_PropCID));
  // The item is given back first. If that is refused, the decoration stays where it is and is not
  // lost.
  if (const int code = giveItem(session, item).code) return code;
  kv_EraseFound(session.account().m_vecDecoration, decoration);
  session.send(CPacket_HOMETOWN_ADORNMENT_WITHDRAW_RES{0, uid});
  return 0;
}

int destroy(Session& session, std::uint32_t uid) {
  // Unlike withdraw, this gives no item back.
  if (!kv_EraseFound(session.account().m_vecDecoration, findDecoration(session, uid))) return NOT_IN_TOWN;
  session.send(CPacket_HOMETOWN_ADORNMENT_DELETE_RES{0, uid});
  return 0;
}

int move(Session& session, std::uint32_t uid, kv_Point to) {
  CHometownAdornmentData* const decoration = findDecoration(session, uid);
  if (!decoration) return NOT_IN_TOWN;
  decoration->m_vPos = to;
  session.send(CPacket_HOMETOWN_ADORNMENT_MOVE_RES{0, uid, to});
  return 0;
}

void serveWithdrawal(Session& session, const CPacket_HOMETOWN_ADORNMENT_WITHDRAW_REQ& request) {
  const std::uint32_t uid = request.m_AdornmentUID;
  // withdraw has already answered if it succeeded, so only a refusal is sent here, and the client
  // gets one answer. The two handlers below do the same.
  if (const int code = withdraw(session, uid)) session.send(CPacket_HOMETOWN_ADORNMENT_WITHDRAW_RES{code, uid});
}

void serveDeletion(Session& session, const CPacket_HOMETOWN_ADORNMENT_DELETE_REQ& request) {
  const std::uint32_t uid = request.m_AdornmentUID;
  if (const int code = destroy(session, uid)) session.send(CPacket_HOMETOWN_ADORNMENT_DELETE_RES{code, uid});
}

void serveMove(Session& session, const CPacket_HOMETOWN_ADORNMENT_MOVE_REQ& request) {
  const std::uint32_t uid = request.m_AdornmentUID;
  if (const int code = move(session, uid, request.m_vPos)) session.send(CPacket_HOMETOWN_ADORNMENT_MOVE_RES{code, uid});
}

// --- Commands ---

int obey(Session& session, const CPacket_HOMETOWN_COMMAND_REQ& request) {
  // Only building goes by m_ObjectCID, since what is to be built has no uid yet; the others name
  // something that stands in the town. An unlisted number changes nothing and gets
  // BUILDING_STANDS.
  switch (request.m_sCommand) {
    case 1:
      return build(session, BuildingLevelCID(request.m_ObjectCID));
    case 5:
      return tearDown(session, request.m_ObjectUID);
    case 8:
      return withdraw(session, request.m_ObjectUID);
    case 9:
      return destroy(session, request.m_ObjectUID);
    case 10:
      return move(session, request.m_ObjectUID, request.m_vPos);
    default:
      return BUILDING_STANDS;
  }
}

void serveCommand(Session& session, const CPacket_HOMETOWN_COMMAND_REQ& request) {
  const int code = obey(session, request);
  // Sent in any case, and last: a decoration withdrawn by command is told first by its own answer
  // and then by this one, while a refusal is told by this one alone.
  session.send(CPacket_HOMETOWN_COMMAND_RES{code});
}

}  // namespace

void putUp(Session& session, BuildingLevelCID level) {
  Account& account = session.account();
  // The level must have a row, as it is read without a test.
  const BuildingCID kind = kv_DataFactory::BuildingLevelInfoData().Get(level)->m_cidBuildingCID;
  if (CHometownBuildingData* const standing = findBuilding(account, kind)) {
    // Only the level changes: the building keeps its uid and its place in the list, and there is
    // still one of its kind.
    standing->m_BuildingLevelCID = level;
    return session.send(CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY{*standing});
  }
  account.m_vecBuilding.push_back({kv_NextBuildingUid(account.m_vecBuilding, account.m_vecDecoration), level});
  session.send(CPacket_HOMETOWN_ADD_BUILDING_NOTIFY{kind, level});
}

void raiseTown(Session& session, int level) {
  int& present = session.account().m_Town.m_sLevel;
  // A town never falls, and an equal level sends no notice.
  if (level <= present) return;
  present = level;
  session.send(CPacket_HOMETOWN_LEVELUP_NOTIFY{level});
}

void growTown(Session& session) {
  int level = session.account().m_Town.m_sLevel;
  // Climbs while the next level has a row and is earned. From level 2, with 3 and 4 earned but not
  // 5, it ends at 4, and raiseTown tells that in a single notice.
  const auto* next = kv_DataFactory::HometownLevel().Get(level + 1);
  while (next && hasEarned(session.account(), *next)) next = kv_DataFactory::HometownLevel().Get(++level + 1);
  raiseTown(session, level);
}

void serveHometown(GameServer& server) {
  server.on(tellTown, serveCommand, place, serveWithdrawal, serveDeletion, serveMove);
}
