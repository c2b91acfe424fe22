#pragma once

#include "data/records/record_type.h"
#include "protocol/message_type.h"

// For the source files of the areas alone: only they take messages apart, which costs time to compile.

// All of it is constant, so a message adds data to the program and three small functions.
struct kv_MessageSource {
  kv_MessageId id;
  const char* printedName;  // a text of the compiler's that ends in the name of the struct
  const void* room;         // these three are for kv_Describe
  const kv_MemberSource* members;
  const char* const* memberNames;
  std::size_t memberCount;
  void* (*make)();
  void (*copy)(void* to, const void* from);
  void (*destroy)(void* message);
};
using kv_MessageArea = std::span<const kv_MessageSource>;

template <class T>
struct kv_MessageLife {
  static void* make() { return new T{}; }
  static void copy(void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); }
  static void destroy(void* message) { delete static_cast<T*>(message); }
};

template <kv_Message T>
consteval kv_MessageSource kv_DescribeMessage() {
  return {T::ID,
          __PRETTY_FUNCTION__,
          &kv_room<T>.record,
          kv_memberSources<T>.data(),
          kv_printedMembers<T>.data(),
          kv_memberSources<T>.size(),
          kv_MessageLife<T>::make,
          kv_MessageLife<T>::copy,
          kv_MessageLife<T>::destroy};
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
