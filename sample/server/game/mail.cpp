/*
 * Serves a player's presents and letters, both kept in the account and found by uid. The search
 * covers only the session's own account, so a uid from another box is not found; sending a letter
 * is the one step that writes to the account of a named receiver. Accepting a present checks its
 * date and the room, removes it from the box and then gives its contents.
 */
#include "base/lookup.h"
#include "protocol/messages/mail_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/players.h"
#include "server/game/refusals.h"

namespace {

// --- Presents ---

void listPresents(Session& session, const CPacket_PRESENT_INFO_REQ&) {
  // Each response says how many parts are still to come after it.
  session.sendInParts(session.account().m_vecPresent, [](auto part, int partsLeft) {
    return CPacket_PRESENT_INFO_RES{.m_sRemainCount = partsLeft, .m_PresentDataVec = std::move(part)};
  });
}

// Only items and fellows need room; a present of any other type passes.
int checkRoomFor(const Account& account, const CPresentData& present) {
  if (present.m_sPresentType == PresentType::Item)
    return checkRoom(account, present.m_PresentCID, present.m_nPresentCount);
  return present.m_sPresentType == PresentType::Fellow ? checkRoomForFellow(account, present.m_PresentCID) : 0;
}

void acceptPresent(Session& session, const CPacket_PRESENT_ACCEPT_REQ& request) {
  auto& presents = session.account().m_vecPresent;
  const auto held = std::ranges::find(presents, request.m_PresentUID, &CPresentData::m_PresentUID);
  // A present is gone from the very second of its expiry. It is refused then like one that never
  // existed, but it is not erased here.
  const bool isThere = held != presents.end() && held->m_nExpireTime > session.server().settings().date();
  if (const int refusal = isThere ? checkRoomFor(session.account(), *held) : PRESENT_GONE)
    return session.send(CPacket_PRESENT_ACCEPT_RES{refusal, request.m_PresentUID});
  // A copy, since erasing makes the iterator invalid while the fields are still needed for the
  // giving and for the answer.
  const CPresentData present = *held;
  presents.erase(held);
  givePresent(session, PresentType(present.m_sPresentType), present.m_PresentCID, present.m_nPresentCount);
  session.send(CPacket_PRESENT_ACCEPT_RES{0, present.m_PresentUID});
}

// --- Letters ---

Letter* find(Account& account, std::uint32_t uid) {
  // The pointer leads into the vector, so it holds only until a letter is added or erased.
  const auto found =
      std::ranges::find(account.m_vecLetter, uid, [](const Letter& letter) { return letter.m_Header.m_MsgUID; });
  return found == account.m_vecLetter.end() ? nullptr : &*found;
}

void listLetters(Session& session, const CPacket_MSG_INFO_REQ&) {
  CPacket_MSG_INFO_RES answer;
  // The list carries headers only; a letter's text is sent when it is opened.
  for (const Letter& letter : session.account().m_vecLetter) answer.m_MsgDataVec.push_back(letter.m_Header);
  session.send(answer);
}

void showLetter(Session& session, const CPacket_MSG_VIEW_REQ& request) {
  Letter* const letter = find(session.account(), request.m_MsgUID);
  if (!letter) return session.send(CPacket_MSG_VIEW_RES{NO_SUCH_LETTER, request.m_MsgUID});
  // A view time of 0 means unread. Only the first opening sets it, and later ones send the same
  // time again.
  if (letter->m_Header.m_nViewTime == 0) letter->m_Header.m_nViewTime = session.server().settings().date();
  session.send(CPacket_MSG_VIEW_RES{0, request.m_MsgUID, letter->m_Header.m_nViewTime, letter->m_strText});
}

void lockLetter(Session& session, const CPacket_MSG_LOCK_REQ& request) {
  Letter* const letter = find(session.account(), request.m_MsgUID);
  if (letter) letter->m_Header.m_bIsLock = request.m_bIsLock;
  // The answer repeats the wanted lock state even when there is no such letter, so the code alone
  // tells whether it was set.
  session.send(CPacket_MSG_LOCK_RES{letter ? 0 : NO_SUCH_LETTER, request.m_MsgUID, request.m_bIsLock});
}

void deleteLetter(Session& session, const CPacket_MSG_DELETE_REQ& request) {
  const Letter* const letter = find(session.account(), request.m_MsgUID);
  // A locked letter must be unlocked first; until then it gets the same refusal as a missing one.
  if (!letter || letter->m_Header.m_bIsLock)
    return session.send(CPacket_MSG_DELETE_RES{NO_SUCH_LETTER, request.m_MsgUID});
  // Compared by address, so exactly the letter that was found goes.
  std::erase_if(session.account().m_vecLetter, [&](const Letter& each) { return &each == letter; });
  session.send(CPacket_MSG_DELETE_RES{0, request.m_MsgUID});
}

void deliverLetter(Session& session, const CPacket_MSG_SEND_REQ& request) {
  Account* const receiver = accountOf(session.server(), request.m_wstrReceiveUserName);
  if (!receiver) return session.send(CPacket_MSG_SEND_RES{NO_SUCH_USER});
  // The sender's name and the time come from the server's own state and not from the request. The
  // uid has the same source as that of upgraded gear.
  receiver->m_vecLetter.push_back({{.m_MsgUID = session.server().world().newUID(),
                                    .m_wstrName = nameOf(session.account()),
                                    .m_wstrTitle = request.m_wstrTitle,
                                    .m_nSendTime = session.server().settings().date()},
                                   request.m_wstrContent});
  session.send(CPacket_MSG_SEND_RES{});
}

}  // namespace

void serveMail(GameServer& server) {
  server.on(listPresents, acceptPresent, listLetters, showLetter, lockLetter, deleteLetter, deliverLetter);
}
