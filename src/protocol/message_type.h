#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "protocol/message_id.h"

struct kv_Member;

// What code that handles messages of any type knows of each. Descriptions last for the whole run.
struct kv_MessageType {
  kv_MessageId id;
  std::string_view name;  // without "CPacket_"
  const std::vector<kv_Member>* members;
  void* (*make)();
  void (*copy)(void* to, const void* from);
  void (*destroy)(void* message);
};

std::span<const kv_MessageType> kv_MessageTypes();

// For numbers from outside: null when no message has that one.
const kv_MessageType* kv_FindMessageType(kv_MessageId id);

// For the ID of a message. Throws when its area's source file lacks its line.
const kv_MessageType& kv_MessageTypeOf(kv_MessageId id);
