// What the members of a fight do for each other, beside the virtual server's combat.

#include "base/lists/lookup.h"
#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/skill_messages.h"
#include "server/game/missions/fight.h"
#include "server/game/refusals.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/skills/effect_param.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/skill_status_info.h"
#include "vserver/virtual_server.h"

namespace {

constexpr int HELP_MS = 3000;
// Two kills light the first rune, four the second, and six all three.
constexpr int RUNES = 3, KILLS_FOR_A_RUNE = 2;
constexpr double SHARE_OF_THE_DRAGON = 0.5;  // of the monsters' hit points at their best
// These numbers go out in the messages, so the gap between dark and lit has to stay.
enum { RUNE_IS_DARK, RUNE_IS_LIT = 2 };
enum { ASKS_FOR_HELP = 1, HELP_BEGINS, HELP_SUCCEEDS, HELP_FAILS };
enum { DRAGON_IS_CALLED = 1, DRAGON_COMES };  // in the requests the second says that it has come

vs_VirtualServer& arena() { return vs_VirtualServer::INST(); }

// An unknown id counts as not fallen, so a true result also promises that findUser finds the user.
bool hasFallen(std::uint32_t uid) {
  const vs_User* const user = arena().findUser(uid);
  return user && !user->IsAlive();
}

// The user's partner helps while it is on the field.
bool canHelp(std::uint32_t uid) {
  const vs_User* const user = arena().findUser(uid);
  if (!user) return false;
  // A user who is found as an actor is on the field and answers for itself. Otherwise its partner
  // is the one who must be alive.
  const vs_User* const partner = vs_FindActor(uid) ? nullptr : user->partner();
  return (partner ? partner : user)->IsAlive();
}

void coolDown(vs_User& user, int skillCid) {
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  user.SkillManager().UpdateCoolDownTime(skillCid, now, kv_DataFactory::Skill().Get(skillCid)->m_nCoolDown_Time);
  vs_SkillStatusInfo status;
  user.SkillManager().GetSkillStatusData(now, status);
  qdvs_NetworkHelper::BroadCastSkillStatusNotify(status);
}

}  // namespace

// --- Partners ---

int Fight::changePlaces(const Member* member, kv_Ref<vs_User> comes) {
  const int skill = kv_ConstVars::FELLOW_SWITCH_SKILL_SHOW_CID;
  const kv_Ref leaves = member && comes ? comes->partner() : nullptr;
  // The leader must be the member itself, so nobody can exchange another player's fighters. The
  // skill is checked on the one who leaves.
  const bool isReady = leaves && comes->leader()->ID() == member->uid && leaves->SkillManager().IsEnableUseSkill(skill);
  // takeTurn makes the exchange, so it is asked last, when nothing else stands against it.
  if (!isReady || !arena().takeTurn(comes->ID())) return PARTNER_NOT_READY;
  handOver(*leaves, *comes, member);
  // Both cool down: the one who has just come is the next to leave, and its own skill is what will
  // be checked then.
  coolDown(*comes, skill);
  coolDown(*leaves, skill);
  deliver();
  return 0;
}

// The exchange runs while the answer is being built, so its notices reach the client before the
// answer does.
void Fight::comeIn(Session& session, const CPacket_SWITCH_PARTNER_SHOW_REQ& request) {
  session.send(CPacket_SWITCH_PARTNER_SHOW_RES{changePlaces(playerOf(session), arena().findUser(request.m_ActorUID))});
}

void Fight::stepBack(Session& session, const CPacket_SWITCH_PARTNER_HIDE_REQ& request) {
  const kv_Ref leaves = arena().findUser(request.m_ActorUID);
  // The request names the one who leaves, so its partner is passed on as the one who comes.
  session.send(CPacket_SWITCH_PARTNER_HIDE_RES{changePlaces(playerOf(session), leaves ? leaves->partner() : nullptr)});
}

// Who has asked for it knows the first half.
void Fight::handOver(const vs_User& leaves, const vs_User& comes, const Member* asked) {
  deliver();  // what they have done until now
  // Without an asking member, as in comeBackFor, everyone hears both halves.
  for (Member& member : m_members)
    if (&member != asked) tell(member, CPacket_SWITCH_PARTNER_HIDE_NOTIFY{leaves.ID()});
  tellAll(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{comes.ID()});
}

// Runs some time after the fall, so it looks everything up again: the partner may have left or
// been revived, and then nothing happens. No cooldown is started for this exchange.
void Fight::comeBackFor(std::uint32_t uid) {
  const kv_Ref partner = arena().findUser(uid);
  const kv_Ref user = partner && !partner->IsAlive() ? partner->partner() : nullptr;
  if (user && arena().takeTurn(user->ID())) handOver(*partner, *user, nullptr);
}

// --- Revival ---

void Fight::askForHelp(Session& session, const CPacket_RESURRECTION_SIGN_REQ&) {
  const Member* const member = playerOf(session);
  if (!member || !hasFallen(member->uid)) return session.send(CPacket_RESURRECTION_SIGN_RES{NOBODY_TO_HELP});
  session.send(CPacket_RESURRECTION_SIGN_RES{});
  tellAll(CPacket_RESURRECTION_SIGN_NOTIFY{member->uid, ASKS_FOR_HELP});
}

// It has no answer. Nobody stands up alone, so the others hear of it.
void Fight::askToLive(Session& session, const CPacket_RESURRECTION_REQ&) {
  const Member* const member = playerOf(session);
  if (member && hasFallen(member->uid)) tellAll(CPacket_RESURRECTION_SIGN_NOTIFY{member->uid, ASKS_FOR_HELP});
}

void Fight::help(Session& session, const CPacket_RESURRECTION_CAST_REQ& request) {
  const Member* const member = playerOf(session);
  const std::uint32_t fallen = request.m_TargetUID;
  // A fallen player has one helper at a time, and a second is refused. m_run is there because a
  // member plays only after catchUp, which needs a run.
  if (!member || !canHelp(member->uid) || !hasFallen(fallen) || kv_FirstWith(m_run->help, &Help::fallen, fallen))
    return session.send(CPacket_RESURRECTION_CAST_RES{NOBODY_TO_HELP});
  m_run->help.push_back({member->uid, fallen, platform::nowMs()});
  session.send(CPacket_RESURRECTION_CAST_RES{});
  tellAll(CPacket_RESURRECTION_CAST_NOTIFY{member->uid, fallen, HELP_BEGINS});
}

void Fight::watchHelp() {
  std::erase_if(m_run->help, [this](const Help& help) {
    // Checked on each step, so the help fails as soon as the helper falls or the fallen one is
    // gone or already up, without waiting for the time to pass.
    const bool isPossible = canHelp(help.helper) && hasFallen(help.fallen);
    if (isPossible && platform::nowMs() - help.since < HELP_MS) return false;
    tellAll(CPacket_RESURRECTION_CAST_NOTIFY{help.helper, help.fallen, isPossible ? HELP_SUCCEEDS : HELP_FAILS});
    if (isPossible) arena().findUser(help.fallen)->Resurrection(false, SHARE_OF_THE_FALLEN);
    return true;
  });
  // Sends what the revival has caused, after the members have heard of its success.
  deliver();
}

// --- The great dragon ---

void Fight::tellRunes() {
  const auto& dragons = kv_DataFactory::SummonDragonInfo();
  // Takes the first row with a key other than 0; without one, no runes are announced.
  const auto dragon = std::ranges::find_if(dragons, [](const auto& row) { return row.m_cidKey != 0; });
  if (dragon == dragons.end()) return;
  // Rounds down: five kills give two lit runes, and the third stays dark.
  const int lit = m_run->runes.kills / KILLS_FOR_A_RUNE;
  const auto rune = [lit](int number) { return number <= lit ? RUNE_IS_LIT : RUNE_IS_DARK; };
  tellAll(CPacket_SUMMON_DRAGON_INFO_NOTIFY{dragon->m_cidKey, rune(1), rune(2), rune(3)});
}

void Fight::noteKill() {
  // Kills are not saved up: none count while a dragon is on its way or once all runes are lit.
  if (m_run->runes.summoner != 0 || m_run->runes.kills == RUNES * KILLS_FOR_A_RUNE) return;
  // The members are told only when a rune changes: the third kill is silent, the fourth lights the
  // second rune.
  if (++m_run->runes.kills % KILLS_FOR_A_RUNE == 0) tellRunes();
}

// A summons takes two requests from the same member: the first spends the runes and notes the
// summoner, the second, once the dragon has come, strikes.
void Fight::summonDragon(Session& session, const CPacket_SUMMON_DRAGON_REQ& request) {
  const Member* const member = playerOf(session);
  if (member && request.m_sStatus == DRAGON_COMES && m_run->runes.summoner == member->uid) return strikeWithDragon();
  // Of two who call at once, one is too late: the dragon comes for both.
  if (member && (request.m_sStatus == DRAGON_COMES || m_run->runes.summoner != 0))
    return session.send(CPacket_SUMMON_DRAGON_RES{});
  if (!member || request.m_sStatus != DRAGON_IS_CALLED || m_run->runes.kills < RUNES * KILLS_FOR_A_RUNE)
    return session.send(CPacket_SUMMON_DRAGON_RES{RUNES_NOT_LIT});
  // Naming the summoner also sets the kills back to 0, as the whole record is replaced.
  m_run->runes = {.summoner = member->uid};
  session.send(CPacket_SUMMON_DRAGON_RES{});
  tellAll(CPacket_SUMMON_DRAGON_NOTIFY{DRAGON_COMES});
}

void Fight::strikeWithDragon() {
  // Cleared before the blows, so a repeated request does not strike again, and monsters that the
  // dragon kills count towards the next runes.
  const kv_Ref summoner = arena().findUser(std::exchange(m_run->runes.summoner, 0));
  for (const auto& monster : qdvs_EntityHelper::Find_ByEntityType(EntityType::MONSTER)) {
    vs_ActorEntity& actor = *monster->asServerActor();
    // The blow is measured by the maximum, not by what is left: with at most 9001 hit points it is
    // 4500, the fraction being cut off.
    if (summoner->CheckEnemy(actor))
      actor.blows().OnDamageFrom(int(actor.Stats().Get(kv_EStatsBasic::MAXHP) * SHARE_OF_THE_DRAGON), summoner.get(),
                                 vs_Reason::SET, 0, kv_EffectParam());
  }
  deliver();
  // Comes after deliver, which has counted the dragon's kills by then.
  tellRunes();
}
