#pragma once

#include "protocol/records/profile_records.h"
#include "ui/core/list_collection_data.h"

// A member as a row of the guild's lists. It keeps a copy, since the model may let go of all members at any time.
class GuildMember_Data final : public kv_IListCollectionData {
 public:
  explicit GuildMember_Data(CGuildMember member) : m_member(std::move(member)) {}
  const CGuildMember& DATA() const { return m_member; }
  void SetData(const CGuildMember& member) { m_member = member; }

 private:
  CGuildMember m_member;
};
