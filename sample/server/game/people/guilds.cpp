/*
 * Runs guilds: founding, ranks, invitations, talk and the member list. A player's guild is found
 * by searching the member lists for the name, and the rules here go by that; the guild name in the
 * account is a copy that join and leave keep in step. Whoever leaves stays in the list at level
 * None, marked with the guild's revision, so that a client can be told who has gone since it last
 * asked. Handlers that let a player in or out change the list first, then answer, then notify the
 * others.
 */
#include "base/lists/lookup.h"
#include "data/enums/screen_types.h"
#include "protocol/messages/guild_messages.h"
#include "server/game/features.h"
#include "server/game/metropolis.h"
#include "server/game/people/players.h"
#include "server/game/people/words.h"
#include "server/game/refusals.h"

namespace {

using Level = GuildMemberLevelType;

constexpr int LONGEST_NAME = 12, LONGEST_MESSAGE = 272, MOST_MEMBERS = 30;

// --- Members ---

bool isMember(const GuildMember& member) { return member.m_nLevel != Level::None; }

// A player who left and came back has an old entry at level None in front of the new one, so
// entries of former members must be passed over rather than end the search.
GuildMember* findMember(Guild& guild, std::string_view player) {
  for (GuildMember& member : guild.m_vecMember)
    if (isMember(member) && member.m_strName == player) return &member;
  return nullptr;
}

GuildMember* findMember(Guild& guild, std::uint32_t id) {
  GuildMember* const member = kv_FirstWith(guild.m_vecMember, &GuildMember::m_unId, id);
  return member && isMember(*member) ? member : nullptr;
}

int countMembers(const Guild& guild) { return int(std::ranges::count_if(guild.m_vecMember, isMember)); }

// A player's guild and place in it, or two nulls.
struct Membership {
  // Both are set or both are null, so whoever passes isMaster has a guild as well. They point into
  // the world's lists and are to be used before entries are added or removed there.
  Guild* guild = nullptr;
  GuildMember* self = nullptr;
  bool isMaster() const { return self && self->m_nLevel == Level::Master; }
};
Membership membershipOf(GameServer& server, std::string_view player) {
  for (Guild& guild : server.world().m_vecGuild)
    if (GuildMember* const member = findMember(guild, player)) return {&guild, member};
  return {};
}
Membership membershipOf(Session& session) { return membershipOf(session.server(), nameOf(session.account())); }

// The members, the player and those who see the player in the metropolis.
void tell(GameServer& server, Guild& guild, std::string_view player, kv_MessageView notice) {
  // Null when the player is offline. The subject has to be tested apart from the members, because
  // after leave it is no longer one of them.
  const Session* const subject = sessionOfPlayer(server, player);
  for (Session& other : server.sessions())
    if (other.loggedIn() &&
        (&other == subject || findMember(guild, nameOf(other.account())) || (subject && areTogether(*subject, other))))
      other.send(notice);
}

// Adds an entry with a fresh id, also for someone who was here before. It checks neither the size
// of the guild nor another membership; that is up to the caller.
void join(Session& session, Guild& guild, int level) {
  Account& account = session.account();
  guild.m_vecMember.push_back({session.server().world().newUID(), nameOf(account), level});
  ++guild.m_unRevision;
  account.m_User.m_UserBasicInfo.m_wstrGuildName = guild.m_strName;
}

void tellJoined(Session& session, Guild& guild) {
  tell(session.server(), guild, nameOf(session.account()),
       CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY{session.account().uid(), guild.m_strName});
}

// Whoever is absent learns of it at the next login.
void leave(GameServer& server, Guild& guild, GuildMember& member) {
  member.m_nLevel = Level::None;
  // The revision at which the member left is what listMembers compares with. From revision 7 the
  // guild goes to 8 and the entry gets 8: a client that knows 7 is told of the departure, one that
  // knows 8 is not.
  member.m_unLeftAt = ++guild.m_unRevision;
  if (Account* const account = accountOf(server, member.m_strName))
    account->m_User.m_UserBasicInfo.m_wstrGuildName.clear();
}

void tellLeft(GameServer& server, Guild& guild, const std::string& player, bool isKicked) {
  const Account* const account = accountOf(server, player);
  tell(server, guild, player, CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY{account ? account->uid() : 0, isKicked});
}

// --- The guild ---

NameVerdict judgeGuild(GameServer& server, const std::string& name) {
  // Case makes no difference between guild names: with a guild called River, RIVER is taken. The
  // list is searched only if judgeName finds nothing wrong, so that its own code and word are
  // kept.
  NameVerdict verdict = judgeName(name, LONGEST_NAME);
  const auto isSame = [&](const Guild& guild) { return lowerCase(guild.m_strName) == lowerCase(name); };
  if (verdict.code == 0 && std::ranges::any_of(server.world().m_vecGuild, isSame)) verdict.code = NAME_TAKEN;
  return verdict;
}

void checkName(Session& session, const CPacket_GUILD_CHECK_NAME_REQ& request) {
  const NameVerdict verdict = judgeGuild(session.server(), request.m_wstrName);
  session.send(CPacket_GUILD_CHECK_NAME_RES{verdict.code, verdict.word});
}

void found(Session& session, const CPacket_GUILD_MAKE_REQ& request) {
  GameServer& server = session.server();
  const int code = membershipOf(session).guild ? HAS_GUILD : judgeGuild(server, request.m_wstrName).code;
  if (code != 0) return session.send(CPacket_GUILD_MAKE_RES{code, request.m_wstrName});
  Guild& guild = server.world().m_vecGuild.emplace_back(
      Guild{.m_strName = request.m_wstrName, .m_nCreatedDate = server.settings().date()});
  join(session, guild, Level::Master);
  session.send(CPacket_GUILD_MAKE_RES{0, guild.m_strName});
  tellJoined(session, guild);
}

void disband(Session& session, const CPacket_GUILD_BREAK_REQ&) {
  const Membership own = membershipOf(session);
  if (!own.isMaster()) return session.send(CPacket_GUILD_BREAK_RES{RANK_TOO_LOW});
  if (countMembers(*own.guild) > 1) return session.send(CPacket_GUILD_BREAK_RES{GUILD_NOT_EMPTY});
  leave(session.server(), *own.guild, *own.self);
  session.send(CPacket_GUILD_BREAK_RES{});
  tellLeft(session.server(), *own.guild, nameOf(session.account()), false);
  // The guild is erased last: tellLeft still reads it, and own points into the list that changes
  // here.
  kv_EraseFound(session.server().world().m_vecGuild, own.guild);
}

void setMessage(Session& session, const CPacket_GUILD_SET_MESSAGE_REQ& request) {
  const Membership own = membershipOf(session);
  // The rank comes first. A code of 0 thus implies a master, and with it a guild to write to.
  const int code = !own.isMaster() ? RANK_TOO_LOW : fits(request.m_wstrMessage, LONGEST_MESSAGE) ? 0 : TEXT_TOO_LONG;
  if (code == 0) own.guild->m_strMessage = request.m_wstrMessage;
  session.send(CPacket_GUILD_SET_MESSAGE_RES{code, request.m_wstrMessage});
}

void tellGuild(Session& session, const CPacket_GUILD_INFO_REQ&) {
  const Guild* const guild = membershipOf(session).guild;
  if (!guild) return session.send(CPacket_GUILD_INFO_RES{});
  session.send(CPacket_GUILD_INFO_RES{0, guild->m_strName, guild->m_strMessage, guild->m_nCreatedDate,
                                      countMembers(*guild), MOST_MEMBERS});
}

void listMembers(Session& session, const CPacket_GUILD_MEMBER_LIST_REQ& request) {
  const Guild* const guild = membershipOf(session).guild;
  if (!guild) return session.send(CPacket_GUILD_MEMBER_LIST_RES{NO_GUILD});
  CPacket_GUILD_MEMBER_LIST_RES answer{.m_unmemberListRevision = guild->m_unRevision};
  for (const GuildMember& member : guild->m_vecMember) {
    // Has to come before former members are skipped. Departures are sent as a difference from the
    // client's revision, while present members with a profile are sent in full.
    if (member.m_unLeftAt > request.m_unmemberListRevision) answer.m_LeaveMembersVec.push_back({member.m_unId});
    const auto profile = findProfile(session.server(), member.m_strName);
    if (!isMember(member) || !profile) continue;
    CGuildMember& entry = answer.m_GuildMembersVec.emplace_back(recordOf<CGuildMember>(*profile));
    entry.m_GuildMemberId = member.m_unId;
    entry.m_sGuildMemberLevel = member.m_nLevel;
  }
  session.send(answer);
}

// --- Ranks ---

// What a master asks about another member.
int checkMaster(const Membership& own, const GuildMember* member) {
  if (!own.isMaster()) return RANK_TOO_LOW;
  return !member || member == own.self ? NO_SUCH_MEMBER : 0;
}

void setLevel(Session& session, const CPacket_GUILD_SET_MEMBER_LEVEL_REQ& request) {
  const Membership own = membershipOf(session);
  GuildMember* const member = own.guild ? findMember(*own.guild, request.m_MemberId) : nullptr;
  const int level = request.m_sMemberLevel;
  int code = checkMaster(own, member);
  // None is not accepted as a level: it would end the membership without the mark and the cleared
  // guild name that leave takes care of.
  if (code == 0 && level != Level::Master && level != Level::Manager && level != Level::Regular) code = RANK_TOO_LOW;
  if (code == 0) {
    member->m_nLevel = level;
    // Whoever hands over the top rank becomes a regular member, so that the guild does not gain a
    // second master.
    if (level == Level::Master) own.self->m_nLevel = Level::Regular;
    ++own.guild->m_unRevision;
  }
  session.send(CPacket_GUILD_SET_MEMBER_LEVEL_RES{code, request.m_MemberId, level});
}

void dismiss(Session& session, const CPacket_GUILD_KICK_GUILD_MEMBER_REQ& request) {
  const Membership own = membershipOf(session);
  GuildMember* const member = own.guild ? findMember(*own.guild, request.m_MemberId) : nullptr;
  const int code = checkMaster(own, member);
  if (code == 0) leave(session.server(), *own.guild, *member);
  session.send(CPacket_GUILD_KICK_GUILD_MEMBER_RES{code, request.m_MemberId});
  // The entry outlives leave, which only marks it, so the name can still be read.
  if (code == 0) tellLeft(session.server(), *own.guild, member->m_strName, true);
}

void dropOut(Session& session, const CPacket_GUILD_LEAVE_REQ&) {
  const Membership own = membershipOf(session);
  if (!own.guild) return session.send(CPacket_GUILD_LEAVE_RES{NO_GUILD});
  if (own.isMaster()) return session.send(CPacket_GUILD_LEAVE_RES{MASTER_STAYS});
  leave(session.server(), *own.guild, *own.self);
  session.send(CPacket_GUILD_LEAVE_RES{});
  tellLeft(session.server(), *own.guild, nameOf(session.account()), false);
}

// --- Invitations ---

int checkInvitation(Session& session, const std::string& player) {
  // Used by both checkInvitee and invite, as things may change between the two requests. A guild
  // of 29 may still invite, one of 30 may not. Players who have a profile but no account pass as
  // existing and end at PLAYER_OFFLINE.
  const Membership own = membershipOf(session);
  if (!own.isMaster() && !(own.self && own.self->m_nLevel == Level::Manager)) return RANK_TOO_LOW;
  if (!findProfile(session.server(), player)) return NO_SUCH_USER;
  if (membershipOf(session.server(), player).guild) return PLAYER_HAS_GUILD;
  if (countMembers(*own.guild) >= MOST_MEMBERS) return GUILD_FULL;
  return sessionOfPlayer(session.server(), player) ? 0 : PLAYER_OFFLINE;
}

void checkInvitee(Session& session, const CPacket_GUILD_CHECK_INVITE_REQ& request) {
  if (const int code = checkInvitation(session, request.m_wstrUserName))
    return session.send(CPacket_GUILD_CHECK_INVITE_RES{code});
  const auto profile = findProfile(session.server(), request.m_wstrUserName);
  session.send(CPacket_GUILD_CHECK_INVITE_RES{0, recordOf<CGuildInvitee>(*profile)});
}

void invite(Session& session, const CPacket_GUILD_INVITE_REQ& request) {
  const int code = checkInvitation(session, request.m_wstrUserName);
  session.send(CPacket_GUILD_INVITE_RES{code});
  if (code != 0) return;
  Session& invitee = *sessionOfPlayer(session.server(), request.m_wstrUserName);
  // The name is kept rather than a pointer, so a guild that is disbanded in the meantime is simply
  // not found. A later invitation overwrites this one.
  invitee.guildInvitation = membershipOf(session).guild->m_strName;
  invitee.send(CPacket_GUILD_INVITE_NOTIFY{invitee.guildInvitation});
}

// It answers the latest invitation.
void answerInvitation(Session& session, const CPacket_GUILD_INVITE_RESPONSE_REQ& request) {
  // Taken out whatever the answer is, so one invitation cannot be answered twice.
  const std::string name = std::exchange(session.guildInvitation, "");
  Guild* const guild = kv_FirstWith(session.server().world().m_vecGuild, &Guild::m_strName, name);
  int code = 0;
  // Checked again, because since the invitation the guild may have gone or filled up, and the
  // player may have entered another. Declining needs none of this and gets code 0.
  if (request.m_bIsYes) {
    if (!guild) code = INVITATION_OVER;
    else if (membershipOf(session).guild) code = HAS_GUILD;
    else if (countMembers(*guild) >= MOST_MEMBERS) code = GUILD_FULL;
  }
  const bool joins = request.m_bIsYes && code == 0;
  if (joins) join(session, *guild, Level::Regular);
  session.send(CPacket_GUILD_INVITE_RESPONSE_RES{code, request.m_bIsYes});
  if (joins) tellJoined(session, *guild);
}

// --- Talk ---

void talk(Session& session, const CPacket_GUILD_CHAT_REQ& request) {
  if (!canBeSaid(request.m_wstrMessage)) return;
  const std::string& name = nameOf(session.account());
  Guild* const guild = membershipOf(session).guild;
  // The speaker gets the line back in the answer and is left out of the loop, or would receive it
  // twice. Without a guild the answer is NO_GUILD and the loop sends nothing.
  session.send(CPacket_GUILD_CHAT_RES{guild ? 0 : NO_GUILD, name, request.m_wstrMessage});
  for (Session& other : session.server().sessions())
    if (guild && &other != &session && other.loggedIn() && findMember(*guild, nameOf(other.account())))
      other.send(CPacket_GUILD_CHAT_NOTIFY{name, request.m_wstrMessage});
}

// --- Starting states ---

// Unless somebody has founded it already.
void foundStartingGuild(Session& session) {
  Account& account = session.account();
  World& world = session.server().world();
  // The exchange empties the field, so the guild is used up at one login, also when its name turns
  // out to be taken.
  Guild guild = std::exchange(account.m_StartingGuild, {});
  if (guild.m_strName.empty() || kv_FirstWith(world.m_vecGuild, &Guild::m_strName, guild.m_strName)) return;
  for (GuildMember& member : guild.m_vecMember) member.m_unId = world.newUID();
  // The guild moves into the world before join, which has to write to the stored one. The player
  // is added as master behind the members it came with.
  world.m_vecGuild.push_back(std::move(guild));
  join(session, world.m_vecGuild.back(), Level::Master);
}

}  // namespace

void serveGuilds(GameServer& server) {
  server.on(checkName, found, disband, setMessage, tellGuild, listMembers, setLevel, dismiss, dropOut);
  server.on(checkInvitee, invite, answerInvitation, talk);
  server.atLogin.push_back(foundStartingGuild);
}
