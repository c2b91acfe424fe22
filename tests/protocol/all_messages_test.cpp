/*
 * Runs the same checks on every message type by walking its member descriptions, so a new message
 * is covered without a test of its own. fill() gives a body predictable values, filled() wraps
 * that in a packet, and bytesOf() and xmlOf() turn packets into text that can be compared. The
 * tests then send these through the wire format, through XML and through copying, and also check
 * ids, names and the refusal of short input.
 */
#include <gtest/gtest.h>

#include <pugixml.hpp>
#include <random>
#include <set>
#include <sstream>

#include "base/bytes.h"
#include "base/maths/geometry.h"
#include "data/records/xml_record.h"
#include "protocol/net_packet.h"

// What holds for every message, by a walk over the descriptions.

namespace {

// Gives every member a value of its own, which needs all the bytes that the member has on the wire.
void fill(kv_Members members, void* record, std::size_t entries, int& next) {
  for (const kv_Member& member : members) {
    // Records and lists use up a number too, and the count runs on through nested ones, so the
    // same arguments always give the same contents.
    const int n = ++next;
    if (member.kind == kv_Member::Record) {
      fill(*member.record, member.in(record), entries, next);
    } else if (member.kind == kv_Member::List) {
      // Nested lists get the same number of entries, so with 0 nothing inside a list is filled.
      member.list.make(member.in(record), entries);
      for (std::size_t i = 0; i < entries; ++i)
        fill(*member.list.record, member.list.at(member.in(record), i), entries, next);
    } else if (member.kind == kv_Member::Flag) member.as<bool>(record) = n % 2;
    else if (member.kind == kv_Member::Text) member.as<std::string>(record) = " <竜>\n\"&" + std::to_string(n);
    else if (member.kind == kv_Member::Point) member.as<kv_Point>(record) = {70000.0 + n, -70000.0 - n};
    else if (member.kind == kv_Member::Real) member.as<double>(record) = n + 0.0625;
    else if (member.isShort) member.setNumber(record, member.kind == kv_Member::Uint ? 40000 + n : -300 - n);
    else member.setNumber(record, -100000 - n);
  }
}

kv_NetPacket filled(const kv_MessageType& type, std::size_t entries = 2, int first = 0) {
  kv_NetPacket packet(type);
  fill(*type.members, packet.ref().body(), entries, first);
  return packet;
}

std::string bytesOf(const kv_NetPacket& packet) {
  kv_ByteWriter out;
  packet.view().Write(out);
  return out.bytes;
}

std::string xmlOf(const kv_NetPacket& packet) {
  pugi::xml_document xml;
  kv_XmlOut(xml.append_child("Message").internal_object()).write(*packet.type().members, packet.view().body());
  std::ostringstream text;
  xml.save(text);
  return text.str();
}

// Up to the last number of the real server, behind which there is room before the virtual one's.
std::set<int> gapsIn(const std::set<int>& numbers, int virtualOnes) {
  std::set<int> gaps;
  // Looks up to the highest number below the virtual ones, which must exist. For {1, 2, 4, 100}
  // and 100 that is 4, and the gaps are 0 and 3.
  for (int number = 0; number < *std::prev(numbers.lower_bound(virtualOnes)); ++number)
    if (!numbers.contains(number)) gaps.insert(number);
  return gaps;
}

TEST(AllMessages, HaveTheServersIdsAndNamesOfTheirOwn) {
  std::set<int> numbers[2];
  std::set<std::string_view> names;
  for (const kv_MessageType& type : kv_MessageTypes()) {
    EXPECT_TRUE(numbers[type.id.direction].insert(type.id.number).second) << type.name;
    EXPECT_TRUE(names.insert(type.name).second) << type.name;
    // Compares addresses: the lookup must hand out the very description in the list.
    EXPECT_EQ(kv_FindMessageType(type.id), &type);
  }
  EXPECT_EQ(gapsIn(numbers[kv_MessageId::ToServer], vs_C2S::MOVE_FOR_READER_REQ), (std::set<int>{16}));
  EXPECT_EQ(gapsIn(numbers[kv_MessageId::ToClient], vs_S2C::FELLOW_SKILL_BEGIN_RES),
            (std::set<int>{0, 18, 106, 127, 167}));
  // The same number means different messages in the two directions.
  EXPECT_EQ(kv_MessageTypeOf(toServer(17)).name, "ATTACK_BEGIN_REQ");
  EXPECT_EQ(kv_MessageTypeOf(toClient(17)).name, "MOVE_NOTIFY");
  for (const kv_MessageId id : {toServer(-1), toServer(16), toServer(vs_C2S::MAX), toClient(0), toClient(32767)})
    EXPECT_EQ(kv_FindMessageType(id), nullptr) << id.number;
}

TEST(AllMessages, AnswersBeginWithTheirCode) {
  std::set<std::string_view> others;
  for (const kv_MessageType& type : kv_MessageTypes()) {
    if (type.id.direction != kv_MessageId::ToClient || !type.name.ends_with("_RES")) continue;
    if (type.members->empty() || type.members->front().name != "ErrorCode" || !type.members->front().isShort)
      others.insert(type.name);
  }
  // An exact set, so the test fails both when another answer lacks the code and when one of these
  // gains it.
  EXPECT_EQ(others, (std::set<std::string_view>{"CURRENT_DATE_RES", "MISSION_ROOM_MEMBER_LIST_RES", "MOVE_RES"}));
}

TEST(AllMessages, SurviveTheWireAndLeaveNothingOfTheLastOne) {
  for (const kv_MessageType& type : kv_MessageTypes()) {
    for (const std::size_t entries : {0, 2}) {
      const kv_NetPacket sent = filled(type, entries);
      // Starts with longer lists and other numbers, so anything that Read leaves behind shows in
      // the XML. The odd start also flips the first flags.
      kv_NetPacket received = filled(type, 3, 501);
      // Bytes after the end of the message do not make Read fail.
      EXPECT_TRUE(received.ref().Read(bytesOf(sent) + "more")) << type.name;
      EXPECT_EQ(xmlOf(received), xmlOf(sent)) << type.name;
    }
  }
}

TEST(AllMessages, RefuseEveryTruncation) {
  for (const kv_MessageType& type : kv_MessageTypes()) {
    kv_NetPacket packet = filled(type);
    const std::string bytes = bytesOf(packet);
    for (std::size_t size = 0; size < bytes.size(); ++size)
      EXPECT_FALSE(packet.ref().Read(std::string_view(bytes).substr(0, size))) << type.name << " " << size;
  }
}

TEST(AllMessages, TakeDamagedBytesAndHoldWhatCanBeSentAgain) {
  // A fixed seed repeats the same damage on every run.
  std::mt19937 dice(19);
  for (const kv_MessageType& type : kv_MessageTypes()) {
    kv_NetPacket packet = filled(type), again(type);
    const std::string sound = bytesOf(packet);
    for (int round = 0; round < 20 && !sound.empty(); ++round) {
      std::string bytes = sound;
      for (int i = 0; i < 3; ++i) bytes[dice() % bytes.size()] = char(dice());
      // Damage may be refused. If it is accepted, what the packet now holds must be written and
      // read again without a change.
      if (!packet.ref().Read(bytes)) continue;
      EXPECT_TRUE(again.ref().Read(bytesOf(packet))) << type.name;
      EXPECT_EQ(bytesOf(again), bytesOf(packet)) << type.name;
    }
  }
}

// Fails, too, where two members have the same name in a file.
TEST(AllMessages, SurviveAFile) {
  for (const kv_MessageType& type : kv_MessageTypes()) {
    const kv_NetPacket saved = filled(type);
    pugi::xml_document xml;
    ASSERT_TRUE(xml.load_string(xmlOf(saved).c_str())) << type.name;
    kv_NetPacket loaded(type);
    kv_Words words;
    kv_XmlIn(xml.document_element().internal_object(), words, kv_XmlForm::Saved)
        .read(*type.members, loaded.ref().body());
    // Bytes are compared rather than XML, since a value missing from the file would be missing
    // from both XML texts.
    EXPECT_EQ(bytesOf(loaded), bytesOf(saved)) << type.name;
  }
}

TEST(AllMessages, CopiesShareNothingWithTheirSource) {
  // Goes through all types in turn, so it is also assigned from a type other than its own.
  kv_NetPacket recycled(kv_MessageTypes().back());
  for (const kv_MessageType& type : kv_MessageTypes()) {
    kv_NetPacket source = filled(type);
    const std::string bytes = bytesOf(source);
    const kv_NetPacket copy = source;
    recycled = source;
    int next = 700;
    // Overwrites the source in place; a copy that shared a string or list with it would change
    // too.
    fill(*type.members, source.ref().body(), 1, next);
    EXPECT_EQ(bytesOf(copy), bytes) << type.name;
    EXPECT_EQ(bytesOf(recycled), bytes) << type.name;

    const void* const memory = recycled.view().body();
    recycled = source;
    // Assigning a packet of the same type must reuse the body already allocated.
    EXPECT_EQ(recycled.view().body(), memory) << type.name;
    EXPECT_EQ(bytesOf(recycled), bytesOf(source)) << type.name;
  }
}

}  // namespace
