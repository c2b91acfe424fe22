#pragma once

#include <deque>

#include "protocol/records/mail_records.h"

struct CPacket_MSG_INFO_RES;

// The headers of the player's letters, the newest first. They are asked for each minute of play, in whatever place.
namespace MailHelper {

const std::deque<CMsgData>& Letters();
const CMsgData* find(std::uint32_t uid);

void MailInfoReq_OneMinuteCycle(double elapsed);  // every frame of a place

// --- For the hooks. Each tells the HUD and the mailbox. ---

void CopyMailInfoList(const CPacket_MSG_INFO_RES& answer);
void LockMail(std::uint32_t uid, bool isLocked);  // a locked one cannot be deleted
void DeleteMail(std::uint32_t uid);
void markAsRead(std::uint32_t uid, int viewTime);

}  // namespace MailHelper
