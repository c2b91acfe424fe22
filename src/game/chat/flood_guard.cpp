/*
 * Limits sending with a sliding window of times: old ones drop out of m_sent, and if too many
 * remain, a block of fixed length begins. A refusal is reported to the player as a system message
 * in the current chat.
 */
#include "game/chat/flood_guard.h"

#include <cmath>

#include "base/time/time_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/constant_table.h"
#include "data/text_l10n.h"
#include "game/chat/chat_manager.h"

namespace {

constexpr double SECOND = 0.001;

}  // namespace

bool FloodGuard::maySend() {
  const kv_ConstantTable& limits = kv_ConstantTable::INST();
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  if (m_isBlocked) {
    const double left = limits.m_Chat_fBlockTime - double(now - m_blockedSince);
    // Rounds up to whole seconds: with 2500 ms left the player is told 3.
    if (left >= 0) return tell(std::int64_t(left * SECOND) + 1), false;
    m_isBlocked = false;
  }
  while (!m_sent.empty() && double(now - m_sent.front()) > limits.m_Chat_fBlockCheckTime) m_sent.pop_front();
  // With a limit of 5, the sixth line within the check time starts the block, and it is not
  // recorded itself.
  if (std::ssize(m_sent) >= limits.m_Chat_nBlockCountMax) {
    m_isBlocked = true;
    m_blockedSince = now;
    return tell(std::llround(limits.m_Chat_fBlockTime * SECOND)), false;
  }
  m_sent.push_back(now);
  return true;
}

void FloodGuard::tell(std::int64_t seconds) const {
  const kv_TextL10N& texts = kv_TextL10N::INST();
  Chatting_Mgr& chat = Chatting_Mgr::INST();
  chat.SetPushChattingMsg(texts.Get(std::uint32_t(kv_ConstTIDs::CHATTING_BLOCK_TITLE)),
                          texts.GetFormat(std::uint32_t(kv_ConstTIDs::CHATTING_BLOCK_MESSAGE), double(seconds)),
                          chat.CurrentChat(), Chatting_Mgr::SYSTEM_MESSAGE);
}
