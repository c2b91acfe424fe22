#include "data/enums/character_types.h"
#include "protocol/messages/friend_messages.h"
#include "server/game/features.h"

namespace {

struct Stranger {
  const char *name, *classKey;
  int gender, level, classLevel;
};
constexpr Stranger STRANGERS[] = {
    {"Hazel", "witch", GenderType::Female, 9, 3},     {"Corin", "swordsman", GenderType::Male, 12, 4},
    {"Tansy", "ruffian", GenderType::Female, 6, 2},   {"Aldous", "pikewoman", GenderType::Male, 15, 5},
    {"Linnet", "minstrel", GenderType::Female, 4, 1}, {"Wilfred", "archer", GenderType::Male, 20, 5},
};

// Six is the least that the client keeps without asking again.
void listStrangers(Session& session, const CPacket_OTHER_USER_INFO_LIST_REQ&) {
  CPacket_OTHER_USER_INFO_LIST_RES answer;
  for (const Stranger& who : STRANGERS) {
    const ClassCID kind = ClassCID::names().value(who.classKey);
    answer.m_OtherUserDataListVec.push_back({.m_nClass = kind,
                                             .m_sClassLevel = who.classLevel,
                                             .m_sLevel = who.level,
                                             .m_sGender = who.gender,
                                             .m_PCCID = PCCID(int(kind)),
                                             .m_wstrOtherUserName = who.name,
                                             .m_bIsOnline = true});
  }
  session.send(answer);
}

}  // namespace

void serveFriends(GameServer& server) { server.on(listStrangers); }
