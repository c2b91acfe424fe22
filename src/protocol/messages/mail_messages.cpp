/*
 * Gathers the descriptions of the mailbox and gift box messages into one table, which
 * kv_MailMessages hands out. A message that the header declares but this list leaves out is absent
 * from the table.
 */
#include "protocol/messages/mail_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_MailMessages() {
  // Static storage keeps the table alive after the function has returned.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_MSG_INFO_REQ>(),       kv_DescribeMessage<CPacket_MSG_INFO_RES>(),
      kv_DescribeMessage<CPacket_MSG_VIEW_REQ>(),       kv_DescribeMessage<CPacket_MSG_VIEW_RES>(),
      kv_DescribeMessage<CPacket_MSG_LOCK_REQ>(),       kv_DescribeMessage<CPacket_MSG_LOCK_RES>(),
      kv_DescribeMessage<CPacket_MSG_DELETE_REQ>(),     kv_DescribeMessage<CPacket_MSG_DELETE_RES>(),
      kv_DescribeMessage<CPacket_MSG_SEND_REQ>(),       kv_DescribeMessage<CPacket_MSG_SEND_RES>(),
      kv_DescribeMessage<CPacket_PRESENT_INFO_REQ>(),   kv_DescribeMessage<CPacket_PRESENT_INFO_RES>(),
      kv_DescribeMessage<CPacket_PRESENT_ACCEPT_REQ>(), kv_DescribeMessage<CPacket_PRESENT_ACCEPT_RES>(),
  };
  return messages;
}
