/*
 * Turns the constant facts about a record's members into the list that readers and writers walk,
 * with file names cut from the C++ names and offsets taken from addresses.
 */
#include "data/records/record_type.h"

namespace {

std::string fileName(std::string_view member) {
  // The three that files write in another way.
  if (member == "m_Is_Connect") return "Is_Connected";
  if (member == "m_Linked_FishingPlace") return "Linked_Fishing";
  if (member == "m_eTargetRoleType") return "TargetRole";
  if (member.starts_with("m_")) member.remove_prefix(2);
  // Drops the type prefix: vecGoodsList gives GoodsList, while a name all in small letters, such
  // as uid, stays whole.
  const auto letters = member.find_first_not_of("abcdefghijklmnopqrstuvwxyz");
  return std::string(letters < member.size() ? member.substr(letters) : member);
}

}  // namespace

kv_RecordType kv_Describe(const void* record, std::span<const kv_MemberSource> sources,
                          std::span<const char* const> names) {
  kv_RecordType type;
  for (std::size_t i = 0; i < sources.size(); ++i) {
    const kv_MemberSource& source = sources[i];
    const std::string_view name = kv_NameIn(names[i]);
    kv_Member member{.name = fileName(name), .kind = source.kind};
    // Looks at the C++ name, since fileName() has cut the prefix off.
    member.isShort = name.starts_with("m_s") || name.starts_with("m_us");
    member.offset = std::size_t(static_cast<const char*>(source.address) - static_cast<const char*>(record));
    if (source.addParts) source.addParts(member);
    const std::string first = member.name;
    // An array of three ints m_nCost at offset 8 gives Cost1 at 8, Cost2 at 12 and Cost3 at 16.
    for (std::size_t n = 1; n <= source.count; ++n, member.offset += source.size) {
      if (source.size > 0) member.name = first + std::to_string(n);
      type.push_back(member);
    }
  }
  return type;
}
