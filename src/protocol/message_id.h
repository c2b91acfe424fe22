#pragma once

// A message is declared once, for the client and for every server: a plain struct as data/record.h wants it, with its
// id and with its members in the order of the wire.
//   struct CPacket_RESELL_ITEM_REQ {
//     static constexpr kv_MessageId ID = toServer(33);
//     StoreCID m_StoreCID;
//     std::uint32_t m_ItemUID = 0;
//     int m_nItemStack = 0;
//   };
// The type of a member says how it travels, little-endian and without anything between:
//   int, a content id, std::uint32_t    four bytes; two if its name begins with m_s or m_us (so never m_size)
//   bool                                one byte
//   std::string                         a 16-bit count of bytes, then UTF-8
//   kv_Point                            two ints, cut towards zero
//   double                              an int of ten-thousandths, rounded
//   a record                            its members in place
//   kv_List<Record>                     a 32-bit count, then the records
// An answer begins with m_sErrorCode: 0, or a row of the error table. It travels whole whatever its code. Dates are
// seconds since 1970 UTC, 0 for none. Prefixes aside, names are the server's, misspelt ones too.
//
// How to add a message. 1. Write it into the header of its area in protocol/messages, its records into
// protocol/records. 2. Add its line to the source file beside that header.

// Each direction has numbers of its own. The direction counts, not the ending of the name.
struct kv_MessageId {
  enum Direction { ToServer, ToClient };
  Direction direction;
  int number;
  bool operator==(const kv_MessageId&) const = default;
};

constexpr kv_MessageId toServer(int number) { return {kv_MessageId::ToServer, number}; }
constexpr kv_MessageId toClient(int number) { return {kv_MessageId::ToClient, number}; }

template <class T>
concept kv_Message = requires(kv_MessageId id) {
  id = T::ID;
};

// The messages that pass only between the client and the virtual server. Their numbers leave room for new ones of the
// real server, and may change. Every number of a direction lies below its MAX.
struct vs_C2S {
  enum : int {
    MOVE_FOR_READER_REQ = 500,
    ATTACK_FOR_READER_REQ,
    FELLOW_SKILL_BEGIN_REQ,
    FRIEND_SKILL_BEGIN_REQ,
    VS_MISSION_RETIRE_REQ,
    MAX
  };
};
struct vs_S2C {
  enum : int { FELLOW_SKILL_BEGIN_RES = 500, FRIEND_SKILL_BEGIN_RES, VS_MISSION_RETIRE_RES, FELLOW_NOTIFY, MAX };
};
