/*
 * Serves the mailbox: presents, which can be accepted until they run out, and letters between
 * players. Both lie in the receiver's account. A letter is at first only marked as deleted, and
 * listLetters removes it after listing it once more; find hides marked letters from the handlers
 * in between. datePost runs at login and dates what has no date yet, so that presents start to
 * expire from then on.
 */
#include "base/lists/lookup.h"
#include "protocol/messages/mail_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/people/players.h"
#include "server/game/people/words.h"
#include "server/game/refusals.h"

namespace {

// What an account begins with has been waiting for its first login.
void datePost(Session& session) {
  // A time of 0 means not yet dated. What has a date keeps it, so logging in again does not make a
  // present wait any longer.
  const int now = session.server().wallClock();
  for (Letter& letter : session.account().m_vecLetter)
    if (letter.m_Header.m_nSendTime == 0) letter.m_Header.m_nSendTime = now;
  for (CPresentData& present : session.account().m_vecPresent)
    if (present.m_nSendTime == 0) present.m_nSendTime = now, present.m_nExpireTime = now + PRESENTS_WAIT;
}

// --- Presents ---

void listPresents(Session& session, const CPacket_PRESENT_INFO_REQ&) {
  // A copy, so that the mark for expired presents goes to the client only; nothing is removed from
  // the account.
  auto presents = session.account().m_vecPresent;
  for (CPresentData& present : presents) present.m_bIsDelete = present.m_nExpireTime <= session.server().wallClock();
  session.sendInParts(presents, [](auto part, int partsLeft) {
    return CPacket_PRESENT_INFO_RES{.m_sRemainCount = partsLeft, .m_PresentDataVec = std::move(part)};
  });
}

int checkRoomFor(const Account& account, const CPresentData& present) {
  constexpr int MOST_BREM = 9999999;
  // Subtracting from the limit avoids a sum that could overflow. With 9999900 held, a present of
  // 99 still fits and one of 100 is refused.
  if (present.m_sPresentType == PresentType::Brem)
    return present.m_nPresentCount > MOST_BREM - account.m_User.m_StatusInfo.m_nBrem ? TOO_MUCH_BREM : 0;
  if (present.m_sPresentType == PresentType::Item)
    return checkRoom(account, present.m_PresentCID, present.m_nPresentCount);
  return present.m_sPresentType == PresentType::Fellow ? checkRoomForFellow(account, present.m_PresentCID) : 0;
}

void acceptPresent(Session& session, const CPacket_PRESENT_ACCEPT_REQ& request) {
  auto& presents = session.account().m_vecPresent;
  const auto held = std::ranges::find(presents, request.m_PresentUID, &CPresentData::m_PresentUID);
  // The end is tested before held is read. A present that expires at 1000 can be accepted at 999
  // and is gone at 1000, as in listPresents.
  const bool isThere = held != presents.end() && held->m_nExpireTime > session.server().wallClock();
  if (const int refusal = isThere ? checkRoomFor(session.account(), *held) : PRESENT_GONE)
    return session.send(CPacket_PRESENT_ACCEPT_RES{refusal, request.m_PresentUID});
  // Copied, because erase invalidates held. A refusal above leaves the present in place for a
  // later try.
  const CPresentData present = *held;
  presents.erase(held);
  givePresent(session, PresentType(present.m_sPresentType), present.m_PresentCID, present.m_nPresentCount);
  session.send(CPacket_PRESENT_ACCEPT_RES{0, present.m_PresentUID});
}

// --- Letters ---

constexpr int LONGEST_TITLE = 60, LONGEST_LETTER = 200;  // an answer's title outgrows what can be typed
constexpr int MOST_LETTERS = 200;                        // as the mailbox says

// A letter marked as deleted counts as missing, so it cannot be read, locked or deleted again.
Letter* find(Account& account, std::uint32_t uid) {
  const auto found =
      std::ranges::find(account.m_vecLetter, uid, [](const Letter& letter) { return letter.m_Header.m_MsgUID; });
  return found == account.m_vecLetter.end() || found->m_Header.m_bIsDelete ? nullptr : &*found;
}

// A deleted letter stands in one more list, as the answer to its deletion may have been lost.
void listLetters(Session& session, const CPacket_MSG_INFO_REQ&) {
  kv_List<Letter>& letters = session.account().m_vecLetter;
  kv_List<CMsgData> headers;
  for (const Letter& letter : letters) headers.push_back(letter.m_Header);
  session.sendInParts(headers, [](auto part, int) { return CPacket_MSG_INFO_RES{.m_MsgDataVec = std::move(part)}; });
  // Only after the headers have been copied, or the client would not see the deletion.
  std::erase_if(letters, [](const Letter& letter) { return letter.m_Header.m_bIsDelete; });
}

void showLetter(Session& session, const CPacket_MSG_VIEW_REQ& request) {
  Letter* const letter = find(session.account(), request.m_MsgUID);
  if (!letter) return session.send(CPacket_MSG_VIEW_RES{NO_SUCH_LETTER, request.m_MsgUID});
  // The first view sets the time; later ones report the same.
  if (letter->m_Header.m_nViewTime == 0) letter->m_Header.m_nViewTime = session.server().wallClock();
  session.send(CPacket_MSG_VIEW_RES{0, request.m_MsgUID, letter->m_Header.m_nViewTime, letter->m_strText});
}

void lockLetter(Session& session, const CPacket_MSG_LOCK_REQ& request) {
  Letter* const letter = find(session.account(), request.m_MsgUID);
  if (letter) letter->m_Header.m_bIsLock = request.m_bIsLock;
  session.send(CPacket_MSG_LOCK_RES{letter ? 0 : NO_SUCH_LETTER, request.m_MsgUID, request.m_bIsLock});
}

void deleteLetter(Session& session, const CPacket_MSG_DELETE_REQ& request) {
  Letter* const letter = find(session.account(), request.m_MsgUID);
  // A locked letter gets the same code as a missing one.
  if (!letter || letter->m_Header.m_bIsLock)
    return session.send(CPacket_MSG_DELETE_RES{NO_SUCH_LETTER, request.m_MsgUID});
  letter->m_Header.m_bIsDelete = true;
  session.send(CPacket_MSG_DELETE_RES{0, request.m_MsgUID});
}

// Nobody reads those of players who never log in.
void deliverLetter(Session& session, const CPacket_MSG_SEND_REQ& request) {
  if (!findProfile(session.server(), request.m_wstrReceiveUserName))
    return session.send(CPacket_MSG_SEND_RES{NO_SUCH_USER});
  if (!fits(request.m_wstrTitle, LONGEST_TITLE) || !fits(request.m_wstrContent, LONGEST_LETTER))
    return session.send(CPacket_MSG_SEND_RES{TEXT_TOO_LONG});
  // Null for a player who has a profile but no account: the checks above still apply, nothing is
  // stored, and the sender gets the usual answer.
  Account* const receiver = accountOf(session.server(), request.m_wstrReceiveUserName);
  // Letters marked as deleted count until the next listing removes them. With 199 in the box the
  // letter is taken, with 200 it is refused.
  if (receiver && receiver->m_vecLetter.size() >= MOST_LETTERS) return session.send(CPacket_MSG_SEND_RES{MAILBOX_FULL});
  if (receiver)
    receiver->m_vecLetter.push_back({{.m_MsgUID = session.server().world().newUID(),
                                      .m_wstrName = nameOf(session.account()),
                                      .m_wstrTitle = request.m_wstrTitle,
                                      .m_nSendTime = session.server().wallClock()},
                                     request.m_wstrContent});
  session.send(CPacket_MSG_SEND_RES{});
}

}  // namespace

void serveMail(GameServer& server) {
  server.atLogin.push_back(datePost);
  server.on(listPresents, acceptPresent, listLetters, showLetter, lockLetter, deleteLetter, deliverLetter);
}
