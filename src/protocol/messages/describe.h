#pragma once

#include "data/records/record_type.h"
#include "protocol/message_type.h"

// For the source files of the areas alone: only they take messages apart, which costs time to compile.

// All of it is constant, so a message adds data to the program and little code.
struct kv_MessageSource {
  kv_MessageId id;
  const char* printedName;  // a text of the compiler's that ends in the name of the struct
  const kv_RecordType& (*members)();
  void* (*make)();
  void (*copy)(void* to, const void* from);
  void (*destroy)(void* message);
};
using kv_MessageArea = std::span<const kv_MessageSource>;

template <kv_Message T>
constexpr kv_MessageSource kv_DescribeMessage() {
  return {T::ID,
          __PRETTY_FUNCTION__,
          kv_TypeOf<T>,
          []() -> void* { return new T{}; },
          [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); },
          [](void* message) { delete static_cast<T*>(message); }};
}

kv_MessageArea kv_SystemMessages();
kv_MessageArea kv_LoginMessages();
kv_MessageArea kv_ChannelMessages();
kv_MessageArea kv_EntityMessages();
kv_MessageArea kv_SkillMessages();
kv_MessageArea kv_DragonMessages();
kv_MessageArea kv_EnergyMessages();
kv_MessageArea kv_MissionMessages();
kv_MessageArea kv_RoomMessages();
kv_MessageArea kv_FellowMessages();
kv_MessageArea kv_ItemMessages();
kv_MessageArea kv_ShopMessages();
kv_MessageArea kv_QuestMessages();
kv_MessageArea kv_FriendMessages();
kv_MessageArea kv_GuildMessages();
kv_MessageArea kv_ChatMessages();
kv_MessageArea kv_MailMessages();
kv_MessageArea kv_HometownMessages();
kv_MessageArea kv_FishingMessages();
