/*
 * Gathers the message lists of the areas into one catalogue and answers look-ups by direction and
 * number. The first use of any of the three public functions builds it: all types go into one
 * vector, then a table for each direction is filled with pointers into that vector. Afterwards it
 * is only read. A number used twice or outside its table stops the build with an exception, which
 * reaches that first caller.
 */
#include "protocol/message_type.h"

#include <fmt/format.h>

#include <algorithm>
#include <deque>
#include <stdexcept>
#include <string>

#include "protocol/messages/describe.h"

namespace {

// The messages of an area missing here would be unknown to every look-up, even with their lines in
// place.
constexpr kv_MessageArea (*AREAS[])() = {kv_SystemMessages, kv_LoginMessages,    kv_ChannelMessages, kv_EntityMessages,
                                         kv_SkillMessages,  kv_DragonMessages,   kv_EnergyMessages,  kv_MissionMessages,
                                         kv_RoomMessages,   kv_FellowMessages,   kv_ItemMessages,    kv_ShopMessages,
                                         kv_QuestMessages,  kv_FriendMessages,   kv_GuildMessages,   kv_ChatMessages,
                                         kv_MailMessages,   kv_HometownMessages, kv_FishingMessages};

// A name that ends in "CPacket_MOVE_REQ" gives "MOVE_REQ".
std::string_view nameIn(std::string_view printed) {
  const std::string_view name = kv_NameIn(printed);
  return name.substr(name.rfind("CPacket_") + std::string_view("CPacket_").size());
}

class Catalogue {
 public:
  Catalogue() {
    for (const auto area : AREAS)
      for (const kv_MessageSource& source : area()) add(source);
    // This needs a pass of its own: while m_types still grew, the pointers kept here could be left
    // dangling. The exchange returns what the slot held before, so anything but null is a number
    // taken twice.
    for (const kv_MessageType& type : m_types)
      if (const auto* other = std::exchange(m_byNumber[type.id.direction].at(std::size_t(type.id.number)), &type))
        throw std::logic_error(fmt::format("{} has the number of {}: the next free one is {}", type.name, other->name,
                                           nextNumber(type.id.direction)));
  }

  std::span<const kv_MessageType> types() const { return m_types; }
  const kv_MessageType* find(kv_MessageId id) const {
    const auto& types = m_byNumber[id.direction];
    // Null has two causes: a number outside the table, or an empty slot within it.
    return id.number >= 0 && std::size_t(id.number) < types.size() ? types[std::size_t(id.number)] : nullptr;
  }

 private:
  // Of the real server.
  int nextNumber(kv_MessageId::Direction direction) const {
    const int end =
        direction == kv_MessageId::ToServer ? int(vs_C2S::MOVE_FOR_READER_REQ) : int(vs_S2C::FELLOW_SKILL_BEGIN_RES);
    // One past the highest number in use below the virtual server's; gaps are not filled. With 96,
    // 97 and 142 taken it is 143.
    int next = 0;
    for (const kv_MessageType& type : m_types)
      if (type.id.direction == direction && type.id.number < end) next = std::max(next, type.id.number + 1);
    return next;
  }

  void add(const kv_MessageSource& source) {
    const std::size_t count = source.memberCount;
    m_members.push_back(kv_Describe(source.room, {source.members, count}, {source.memberNames, count}));
    m_types.push_back(
        {source.id, nameIn(source.printedName), &m_members.back(), source.make, source.copy, source.destroy});
  }

  using ByNumber = std::vector<const kv_MessageType*>;
  // A deque leaves its elements in place as it grows, and m_types keeps their addresses.
  std::deque<kv_RecordType> m_members;
  std::vector<kv_MessageType> m_types;
  // Indexed by Direction, so the tables must stand in the order of that enum.
  ByNumber m_byNumber[2] = {ByNumber(vs_C2S::MAX), ByNumber(vs_S2C::MAX)};
};

const Catalogue& catalogue() {
  // Never deleted, so what the look-ups hand out stays valid even while other statics are
  // destroyed at exit.
  static const Catalogue& all = *new Catalogue;
  return all;
}

}  // namespace

std::span<const kv_MessageType> kv_MessageTypes() { return catalogue().types(); }

const kv_MessageType* kv_FindMessageType(kv_MessageId id) { return catalogue().find(id); }

const kv_MessageType& kv_MessageTypeOf(kv_MessageId id) {
  if (const kv_MessageType* type = kv_FindMessageType(id)) return *type;
  throw std::logic_error(fmt::format("message {} has no line in the source file of its area", id.number));
}
