/*
 * Plain structs that fix what client and server tell each other about fellows. Apart from the
 * static ID, each member travels, in the order written and with a width set by its type and name,
 * so moving, renaming or retyping one changes the wire for both sides. Growth, slots and formation
 * go by a request and its answer, joined by no common key. Partner commands add a notice that
 * names the user or actor concerned.
 */
#pragma once

#include "base/maths/geometry.h"
#include "data/actor_records.h"
#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/fellow_records.h"
#include "protocol/records/player_records.h"

// The player's fellows: how they come and go, their growth, the party, and the partner of multiplayer missions.

// Comes unasked. No other message gives the player a fellow.
struct CPacket_ADD_FELLOW_RES {
  static constexpr kv_MessageId ID = toClient(104);
  int m_sErrorCode = 0;
  // Travels after an error code other than 0 too, so the code must be looked at before this record
  // is used.
  CFellowData m_FellowData;
};

// Comes unasked.
struct CPacket_DEL_FELLOW_RES {
  static constexpr kv_MessageId ID = toClient(105);
  int m_sErrorCode = 0;
  std::uint32_t m_FellowUID = 0;
};

// Has no members to send, since ID is static: the number alone is the request.
struct CPacket_UPGRADE_FELLOW_SLOT_REQ {
  static constexpr kv_MessageId ID = toServer(92);
};

struct CPacket_UPGRADE_FELLOW_SLOT_RES {
  static constexpr kv_MessageId ID = toClient(153);
  int m_sErrorCode = 0;
  // Both values travel in two bytes each because of their m_s names; called m_n they would take
  // four.
  int m_sSlotLevel = 0;
  int m_sSlotMaxCount = 0;
};

// The fellows that have grown in a mission.
struct CPacket_FELLOW_REWARD_NOTIFY {
  static constexpr kv_MessageId ID = toClient(97);
  int m_sErrorCode = 0;
  // An empty list is still sent, as a count of 0.
  kv_List<CFellowRewardData> m_FellowRewardDataVec;
};

// Combination.
struct CPacket_FELLOW_BASE_LEVEL_UP_REQ {
  static constexpr kv_MessageId ID = toServer(49);
  std::uint32_t m_FellowUID = 0;
  FellowCID m_FellowCID;
  // Records that name fellows by uid, not whole fellows; the 32-bit count goes before them.
  kv_List<CFellowUIDData> m_MaterialFellowUIDVec;
};

struct CPacket_FELLOW_BASE_LEVEL_UP_RES {
  static constexpr kv_MessageId ID = toClient(98);
  int m_sErrorCode = 0;
  std::uint32_t m_FellowUID = 0;
  FellowCID m_FellowCID;
  // One byte, as for any bool, whatever its prefix.
  bool m_bbBonusExp = false;  // a great success
  int m_nBaseLevel = 0;
  int m_nBaseExp = 0;
  // The answer names the removed fellows itself, so its receiver need not remember the materials
  // of the request.
  kv_List<CFellowUIDData> m_RemovedFellowVec;
};

// Reinforcement.
struct CPacket_FELLOW_CLASS_LEVEL_UP_REQ {
  static constexpr kv_MessageId ID = toServer(50);
  std::uint32_t m_FellowUID = 0;
  FellowCID m_FellowCID;
  kv_List<CFellowUIDData> m_MaterialFellowUIDVec;
};

struct CPacket_FELLOW_CLASS_LEVEL_UP_RES {
  static constexpr kv_MessageId ID = toClient(99);
  int m_sErrorCode = 0;
  std::uint32_t m_FellowUID = 0;
  FellowCID m_FellowCID;
  // Four bytes here, while m_sNewClassLevel in CPacket_FELLOW_CLASS_UPGRADE_RES has two: the same
  // kind of value differs in width between messages.
  int m_nClassLevel = 0;
  int m_sBonusStats = 0;  // FellowBonusStatsType: the bonus that it won
  kv_List<CFellowUIDData> m_RemovedFellowVec;
};

// Breakthrough to the next form.
struct CPacket_FELLOW_CLASS_UPGRADE_REQ {
  static constexpr kv_MessageId ID = toServer(51);
  std::uint32_t m_FellowUID = 0;
};

struct CPacket_FELLOW_CLASS_UPGRADE_RES {
  static constexpr kv_MessageId ID = toClient(100);
  int m_sErrorCode = 0;
  std::uint32_t m_FellowUID = 0;
  // The fellow is named by its uid, since its content id is among the things that this answer
  // replaces.
  FellowCID m_NewFellowCID;
  ClassCID m_NewClassCID;
  int m_sNewClassLevel = 0;
  int m_sNewBaseLevel = 0;
  // Four bytes: m_un is not one of the short prefixes, unlike the m_s of the two levels before it.
  std::uint32_t m_unNewBaseExp = 0;
};

// Turns fellows into fellow points.
struct CPacket_FELLOW_GRIND_REQ {
  static constexpr kv_MessageId ID = toServer(52);
  kv_List<CFellowUIDData> m_FellowUIDVec;
};

struct CPacket_FELLOW_GRIND_RES {
  static constexpr kv_MessageId ID = toClient(101);
  int m_sErrorCode = 0;
  int m_nAddedFellowPoint = 0;
};

// Eight bytes on the wire: four for the uid, then two each for number and slot.
struct CPacket_ADD_FELLOW_FORMATION_REQ {
  static constexpr kv_MessageId ID = toServer(44);
  std::uint32_t m_FellowUID = 0;
  int m_sNumber = 0;
  int m_sSlot = 0;
};

struct CPacket_ADD_FELLOW_FORMATION_RES {
  static constexpr kv_MessageId ID = toClient(79);
  int m_sErrorCode = 0;
  // The number stands before the uid here, but after it in the request and in
  // CPacket_REMOVE_FELLOW_FORMATION_RES. The order must stay, or the reader takes bytes of one for
  // the other.
  int m_sNumber = 0;
  std::uint32_t m_FellowUID = 0;
  int m_sSlot = 0;
};

struct CPacket_REMOVE_FELLOW_FORMATION_REQ {
  static constexpr kv_MessageId ID = toServer(45);
  std::uint32_t m_FellowUID = 0;
  int m_sNumber = 0;
  int m_sSlot = 0;
};

struct CPacket_REMOVE_FELLOW_FORMATION_RES {
  static constexpr kv_MessageId ID = toClient(80);
  int m_sErrorCode = 0;
  std::uint32_t m_FellowUID = 0;
  int m_sNumber = 0;
  int m_sSlot = 0;
};

// One message carries both uids, so a replacement needs no removal followed by an addition.
struct CPacket_REPLACE_FELLOW_FORMATION_REQ {
  static constexpr kv_MessageId ID = toServer(46);
  std::uint32_t m_AddUID = 0;
  std::uint32_t m_RemoveUID = 0;
  int m_sNumber = 0;
  int m_sSlot = 0;
};

struct CPacket_REPLACE_FELLOW_FORMATION_RES {
  static constexpr kv_MessageId ID = toClient(81);
  // The answer has no slot, unlike those for adding and removing; whoever needs it must keep it
  // from the request.
  int m_sErrorCode = 0;
  int m_sNumber = 0;
  std::uint32_t m_AddUID = 0;
  std::uint32_t m_RemoveUID = 0;
};

struct CPacket_SWITCH_PARTNER_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(116);
};

struct CPacket_SWITCH_PARTNER_INFO_RES {
  static constexpr kv_MessageId ID = toClient(193);
  int m_sErrorCode = 0;
  CPartnerData m_PartnerData;
};

struct CPacket_SELECT_PARTNER_REQ {
  static constexpr kv_MessageId ID = toServer(117);
  int m_sCmd = 0;                 // 1 begins to choose, 2 chooses, 3 stops
  // Sent with every command, so the members always take six bytes; the receiver must read m_sCmd
  // first and use the uid only with 2.
  std::uint32_t m_FellowUID = 0;  // with 1 and 3 whatever was sent last
};

struct CPacket_SELECT_PARTNER_RES {
  static constexpr kv_MessageId ID = toClient(194);
  int m_sErrorCode = 0;
  // Tells which command is answered, as the answer carries no uid.
  int m_sCmd = 0;
};

// A user, the player too, does what the command of the request says.
struct CPacket_SELECT_PARTNER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(190);
  std::uint32_t m_UserUID = 0;
  int m_sCmd = 0;
  // In place and whole with every command, so the layout does not depend on m_sCmd.
  CPartnerData m_PartnerData;
};

// The partner takes the player's place.
struct CPacket_SWITCH_PARTNER_SHOW_REQ {
  static constexpr kv_MessageId ID = toServer(119);
  std::uint32_t m_ActorUID = 0;  // who comes in
  // Fractions are lost on the way: (12.9, -3.7) arrives as (12, -3). With uid and direction the
  // request takes 16 bytes.
  kv_Point m_vActorPos;
  int m_rActorDir = 0;
};

struct CPacket_SWITCH_PARTNER_SHOW_RES {
  static constexpr kv_MessageId ID = toClient(196);
  int m_sErrorCode = 0;
};

// Carries no position or direction, though the request does.
struct CPacket_SWITCH_PARTNER_SHOW_NOTIFY {
  static constexpr kv_MessageId ID = toClient(192);
  std::uint32_t m_ActorUID = 0;  // who comes in
};

// Only the uid goes out, without the place that the request to show sends.
struct CPacket_SWITCH_PARTNER_HIDE_REQ {
  static constexpr kv_MessageId ID = toServer(118);
  std::uint32_t m_ActorUID = 0;
};

struct CPacket_SWITCH_PARTNER_HIDE_RES {
  static constexpr kv_MessageId ID = toClient(195);
  int m_sErrorCode = 0;
};

struct CPacket_SWITCH_PARTNER_HIDE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(191);
  // Four bytes, laid out just like the notice for showing; only the message number, 191 against
  // 192, tells the two apart.
  std::uint32_t m_ActorUID = 0;  // who leaves the field
};
