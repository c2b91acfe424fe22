/*
 * Compares the bytes of messages and records with literals, so that a field which is moved,
 * widened or dropped shows up. Records go through a writer to a byte string and from there to hex
 * text. Where the order of fields matters, the values differ from field to field; elsewhere the
 * size alone is compared. The last tests cut such bytes back into frames and try the limits of the
 * size field.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "data/records/binary_record.h"
#include "protocol/frame.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/records/shop_records.h"

// The bytes that the real server knows. A round trip cannot see a wrong order, and the sample's server would share it.

namespace {

// Gives the body alone, without the size and number that framed puts in front.
template <class T>
std::string wire(const T& record) {
  kv_ByteWriter out;
  kv_BinaryOut(out, kv_BinaryForm::Message).write(record);
  return out.bytes;
}

// The header is a 16-bit size, which counts its own four bytes, and a 16-bit number, both low byte
// first.
std::string framed(kv_MessageView message) {
  kv_ByteWriter out;
  EXPECT_TRUE(kv_AppendFrame(out, message));
  return out.bytes;
}

std::string hex(std::string_view bytes) {
  std::string text;
  // The cast keeps a byte such as 0xFF from being taken as a negative number where char is signed.
  for (const char byte : bytes) text += fmt::format("{:02X}", std::uint8_t(byte));
  return text;
}

// The same facts for each of the profiles. By assignment, since an initialiser would repeat the struct's order.
template <class T>
T profile() {
  // Each number is used for one field, so two swapped fields of the same width still change the
  // bytes.
  T p;
  p.m_PCCID = 0x11, p.m_sGender = 0x12, p.m_nClass = 0x13, p.m_sLevel = 0x14, p.m_sClassLevel = 0x15;
  p.m_nEquipWeaponItemCID = 0x16, p.m_sDragonLv = 0x17, p.m_sDragonTier = 0x18;
  // The profiles do not share all their fields. In a template, a branch whose field is missing is
  // dropped at compile time, so one function fills them all.
  if constexpr (requires { p.m_wstrUserName; }) p.m_wstrUserName = "N";
  else p.m_wstrOtherUserName = "N";
  if constexpr (requires { p.m_wstrComment; }) p.m_wstrComment = "C";
  if constexpr (requires { p.m_bIsOnline; }) p.m_bIsOnline = true;
  if constexpr (requires { p.m_nLastLoginTime; }) p.m_nLastLoginTime = 0x19;
  // 65535 fills both bytes with FF, which shows that the status keeps its full unsigned range.
  if constexpr (requires { p.m_usFriendStatus; }) p.m_usFriendStatus = 65535, p.m_nSkillRemainTime = 0x1A;
  if constexpr (requires { p.m_GuildMemberId; }) p.m_GuildMemberId = 0x1B, p.m_sGuildMemberLevel = 9;
  return p;
}

std::string userBehindItsActor() {
  CUserData u;
  u.m_nClass = 2, u.m_sClassLevel = 3, u.m_sLevel = 4, u.m_nExp = 5, u.m_sGender = 6, u.m_sHairStyle = 7;
  u.m_sFaceStyle = 8, u.m_nVoice = 9, u.m_wstrUserName = "", u.m_wstrGuildName = "G", u.m_sItemElemental = 12;
  u.m_sDragonLv = 13, u.m_nDragonExp = 14, u.m_sDragonTier = 15, u.m_wstrComment = "C", u.m_nReceiveFriendPoint = 17;
  // 40000 is 0x9C40, written 40 9C, and is too large for a signed 16-bit number.
  u.m_usFriendPointReceiveCount = 40000, u.m_sFishingLevel = 19, u.m_nFishingExp = 20, u.m_nFishingLureCID = 21;
  // The actor's part comes first in the record, so cutting off its length leaves the fields set
  // above.
  return wire(u).substr(wire(u.m_ActorBasicInfo).size());
}

TEST(WireLayout, Bytes) {
  // The resale shows the header: 4 bytes and three numbers of 4 make 16, or 1000, and 2100 is
  // number 33. The item 258 is 0x0102 and becomes 02010000. A text has a 16-bit length in front, a
  // list a 32-bit count. The point loses its fractions towards zero, so 1.9 and -1.9 become 1 and
  // -1.
  const struct {
    const char* what;
    std::string bytes, expected;
  } cases[] = {
      {"version",
       wire(CPacket_VERSION_REQ{.m_usC2S = PacketData::C2S,
                                .m_usS2C = PacketData::S2C,
                                .m_usPacketData = PacketData::VERSION,
                                .m_wstrReleaseNo = "1.0",
                                .m_sPlatform = 3,
                                .m_sChannel = 2,
                                .m_bInviteFriend = true}),
       "2001 BD01 4601 0300312E30 0300 0200 01"},
      {"resale", framed(CPacket_RESELL_ITEM_REQ{.m_StoreCID = 5, .m_ItemUID = 258, .m_nItemStack = 1}),
       "1000 2100 05000000 02010000 01000000"},
      {"no body", framed(CPacket_UPGRADE_ITEM_SLOT_REQ{}), "0400 2200"},
      {"point",
       wire(
           CPacket_MISSION_PORTAL_EX_REQ{.m_sZoneSectorIdx = 40000, .m_sDestinationIdx = 2, .m_vDestPos = {1.9, -1.9}}),
       "409C 0200 01000000 FFFFFFFF"},
      {"code in third place", wire(CPacket_MOVE_RES{.m_UserUID = 1, .m_sErrorCode = -2, .m_nMoveSpeed = 3}),
       "01000000 00000000 FEFF 0000000000000000 00000000 03000000"},
      {"list", wire(CPacket_FELLOW_GRIND_REQ{.m_FellowUIDVec = {{7}, {0xFFFFFFFF}}}), "02000000 07000000 FFFFFFFF"},
      {"text", wire(CGuestFriendData{"abc"}), "0300 616263"},
      {"user", userBehindItsActor(),
       "02000000 0300 0400 05000000 0600 0700 0800 09000000 0000 010047 0C00 0D00 0E000000 0F00 010043 11000000 409C "
       "1300 14000000 15000000"},
      {"friend", wire(profile<CFriendData>()),
       "FFFF 00 01004E 11000000 1200 13000000 1400 1500 16000000 1700 1800 01 19000000 1A000000 010043"},
      {"other user", wire(profile<COtherUserData>()),
       "13000000 1500 1400 1200 11000000 01004E 010043 00 01 16000000 1700 1800"},
      {"guild member", wire(profile<CGuildMember>()),
       "1B000000 0900 01004E 11000000 1200 13000000 1500 1400 16000000 1800 1700 01 19000000"},
      {"invitee", wire(profile<CGuildInvitee>()), "01004E 11000000 1200 13000000 1500 1400 16000000 1800 1700"},
  };
  // Taken by value, since the expected text is changed below.
  for (auto [what, bytes, expected] : cases) {
    // The blanks merely group the fields for reading.
    std::erase(expected, ' ');
    EXPECT_EQ(hex(bytes), expected) << what;
  }
}

// An empty text still takes the 2 bytes of its length and an empty list the 4 of its count. A size
// reveals a field that is missing or has the wrong width, but not two that changed places.
TEST(WireLayout, SizesWithEmptyTextsAndLists) {
  EXPECT_EQ(wire(CUserStatusData{}).size(), 44u);
  EXPECT_EQ(wire(CClassData{}).size(), 10u);
  EXPECT_EQ(wire(CChannelData{}).size(), 8u);
  EXPECT_EQ(wire(CMissionRewardData{}).size(), 30u);
  EXPECT_EQ(wire(CMissionRewardSlotData{}).size(), 10u);
  EXPECT_EQ(wire(CMissionHistoryData{}).size(), 9u);
  EXPECT_EQ(wire(CMissionMonsterData{}).size(), 7u);
  EXPECT_EQ(wire(CFormationData{}).size(), 8u);
  EXPECT_EQ(wire(CItemSData{}).size(), 12u);
  EXPECT_EQ(wire(CItemWEffectData{}).size(), 28u);
  EXPECT_EQ(wire(CEquipItemData{}).size(), 12u);
  EXPECT_EQ(wire(CCashItemData{}).size(), 16u);
  EXPECT_EQ(wire(CCashItemEventData{}).size(), 54u);
  EXPECT_EQ(wire(CCouponData{}).size(), 8u);
  EXPECT_EQ(wire(CFellowData{}).size(), 38u);
  EXPECT_EQ(wire(CFellowUIDData{}).size(), 4u);
  EXPECT_EQ(wire(CFellowRewardData{}).size(), 12u);
  EXPECT_EQ(wire(CQuestActionData{}).size(), 8u);
  EXPECT_EQ(wire(CNPCInteractionData{}).size(), 4u);
  EXPECT_EQ(wire(CAchievementData{}).size(), 16u);
  EXPECT_EQ(wire(CPacket_FINISH_MISSION_SINGLE_REQ{}).size(), 20u);
  EXPECT_EQ(wire(CPacket_FELLOW_BASE_LEVEL_UP_RES{}).size(), 23u);
  EXPECT_EQ(wire(CPacket_FELLOW_CLASS_LEVEL_UP_RES{}).size(), 20u);
  EXPECT_EQ(wire(CPacket_FELLOW_CLASS_UPGRADE_RES{}).size(), 22u);
  EXPECT_EQ(wire(CPacket_UPDATE_QUEST_DELETE_NOTIFY{}).size(), 5u);
  EXPECT_EQ(wire(CPacket_FRIEND_INFO_RES{}).size(), 7u);
}

TEST(Frames, AreTakenOnlyWhenWhole) {
  const std::string first = framed(CPacket_CHAT_MESSAGE_REQ{"hello"}), both = first + framed(CPacket_LOGOUT_REQ{});
  // The first frame has 4 + 2 + 5 = 11 bytes, so sizes 0 to 10 are all too few.
  for (std::size_t size = 0; size < first.size(); ++size) {
    std::string_view part(both.data(), size);
    EXPECT_EQ(kv_TakeFrame(part).state, kv_Frame::Incomplete);
    // An incomplete frame must leave the view as it was, so that the caller can try again from the
    // same place when more bytes have come.
    EXPECT_EQ(part.size(), size);
  }
  std::string_view bytes = both;
  // The order counts: each call moves the view past the frame it took, so the second finds the
  // logout.
  const kv_Frame chat = kv_TakeFrame(bytes), logout = kv_TakeFrame(bytes);
  // The body starts behind the header, here with the text length 5.
  EXPECT_EQ(std::tuple(chat.state, chat.number, hex(chat.body)), std::tuple(kv_Frame::Whole, 14, "050068656C6C6F"));
  EXPECT_EQ(std::tuple(logout.state, logout.number, hex(logout.body)), std::tuple(kv_Frame::Whole, 5, ""));
  EXPECT_TRUE(bytes.empty());
}

TEST(Frames, ASizeBelowTheHeaderIsBroken) {
  // The sizes are 0, 3 and 32768. The length 4 is passed along because a zero byte would otherwise
  // end the text.
  for (const char* header : {"\0\0\1\0", "\3\0\1\0", "\0\x80\1\0"}) {
    std::string_view bytes(header, 4);
    EXPECT_EQ(kv_TakeFrame(bytes).state, kv_Frame::Broken);
  }
}

TEST(Frames, AMessageThatIsTooLongLeavesTheStreamAlone) {
  kv_ByteWriter out;
  // 4 + 2 + 32761 gives 32767, the largest size a frame may have.
  EXPECT_TRUE(kv_AppendFrame(out, CPacket_CHAT_MESSAGE_REQ{std::string(32761, 'a')}));
  // 32762 is one too many. 65530 makes a frame of 65536, which would be 0 in 16 bits, and 70000
  // does not fit the text's own length either.
  for (const std::size_t size : {32762, 65530, 70000})
    EXPECT_FALSE(kv_AppendFrame(out, CPacket_CHAT_MESSAGE_REQ{std::string(size, 'a')})) << size;
  std::string_view bytes = out.bytes;
  // The body is the text and its 2 length bytes. Nothing follows it, so the refused messages left
  // no partial frame behind.
  EXPECT_EQ(kv_TakeFrame(bytes).body.size(), 32763u);
  EXPECT_TRUE(bytes.empty());
}

}  // namespace
