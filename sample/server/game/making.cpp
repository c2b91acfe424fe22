/*
 * Gives an account without a character its name, looks and first weapon. A uid of 0 marks such an
 * account. The name goes through the same judgement when it is merely checked and when the
 * character is made, so an earlier check reserves nothing. Only after the name and the looks have
 * passed is the starting state set up and the player's choices written over it.
 */
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/items/item_tables.h"
#include "protocol/messages/login_messages.h"
#include "server/game/features.h"
#include "server/game/items/equipment.h"
#include "server/game/people/words.h"
#include "server/game/refusals.h"

// How an account without a character gets one.

namespace {

// --- Names ---

bool isTaken(GameServer& server, const std::string& name) {
  // Both sides are compared in lower case, so names that differ only in case count as the same.
  return std::ranges::any_of(server.world().m_vecAccount, [wanted = lowerCase(name)](const Account& account) {
    return lowerCase(account.m_User.m_UserBasicInfo.m_wstrUserName) == wanted;
  });
}

NameVerdict judge(GameServer& server, const std::string& name) {
  NameVerdict verdict = judgeName(name, kv_ConstantTable::INST().m_Chat_nLimitInputID);
  // The search through the accounts is made only for a name that has passed the other rules, whose
  // refusals thus come first.
  if (verdict.code == 0 && isTaken(server, name)) verdict.code = NAME_TAKEN;
  return verdict;
}

void checkName(Session& session, const CPacket_CHECK_CHARACTER_NAME_REQ& request) {
  const NameVerdict verdict = judge(session.server(), request.m_wstrName);
  session.send(CPacket_CHECK_CHARACTER_NAME_RES{verdict.code, verdict.word});
}

// --- Looks ---

// A gender may have nothing to choose from, but for its classes.
bool isOffered(int category, const CPacket_CHARACTER_MAKING_REQ& made, int appearance) {
  const bool isClass = category == CharacterMakingCategoryType::Class;
  // A class must always be found in the table, while another look may be 0 if its gender has no
  // rows in that category.
  bool mayBeNothing = !isClass;
  for (const kv_CharacterMakingInfoType& row : kv_DataFactory::CharacterMaingInfo()) {
    if (row.m_eCategoryType != category || row.m_eGender != made.m_sGender) continue;
    if (isClass ? row.m_cidBaseClass == made.m_nClass : row.m_cidItemAppearance == appearance) return true;
    // One row for this gender is enough to make the choice compulsory. With hair rows 11 and 12, a
    // 0 is refused; with no hair rows, 0 is the only value that passes.
    mayBeNothing = false;
  }
  return mayBeNothing && appearance == 0;
}

bool isOffered(const CPacket_CHARACTER_MAKING_REQ& made) {
  using Category = CharacterMakingCategoryType;
  // The class is compared with the one in the request, so the 0 passed for it has no effect.
  return isOffered(Category::Class, made, 0) && isOffered(Category::Hair, made, made.m_sHair) &&
         isOffered(Category::Face, made, made.m_sFace) && isOffered(Category::Voice, made, made.m_nVoice);
}

// The starting state is that of another class.
void giveLooks(Account& account, const CPacket_CHARACTER_MAKING_REQ& made) {
  CUserData& user = account.m_User.m_UserBasicInfo;
  // The class needs a class change row, and the character named there a row of its own, since both
  // are used untested.
  const auto* const character =
      kv_DataFactory::PC().Get(kv_DataFactory::PCClassChangeInfo().Get(made.m_nClass)->m_cidChange_PCCID);
  user.m_ActorBasicInfo.m_cid = character->m_cidKey;
  user.m_wstrUserName = made.m_wstrName;
  user.m_nClass = made.m_nClass;
  user.m_sGender = made.m_sGender;
  user.m_sHairStyle = made.m_sHair, user.m_sFaceStyle = made.m_sFace, user.m_nVoice = made.m_nVoice;
  // The starting state must bring at least one piece of gear, whose record becomes the weapon and
  // keeps its uid; at() throws if there is none.
  CItemWData& weapon = account.m_vecGear.at(0);
  // Must follow the character, class and gender set above, because the weapon is tested for fit
  // against them.
  weapon.m_cid = plainestWeapon(account);
  weapon.m_nsharpness = kv_DataFactory::ItemBaseInfo().Get(weapon.m_cid)->m_nSharpness_Value;
}

void makeCharacter(Session& session, const CPacket_CHARACTER_MAKING_REQ& made) {
  const auto answer = [&](int code) { session.send(CPacket_CHARACTER_MAKING_RES{code}); };
  if (session.account().uid() != 0) return answer(HAS_CHARACTER);
  if (const int code = judge(session.server(), made.m_wstrName).code) return answer(code);
  if (!isOffered(made)) return answer(NO_SUCH_LOOKS);
  // Comes before giveLooks(), which replaces parts of this starting state, the first piece of gear
  // among them.
  session.server().world().begin(session.account(), "beginner");
  giveLooks(session.account(), made);
  answer(0);
}

}  // namespace

void serveMaking(GameServer& server) { server.on(checkName, makeCharacter); }
