#pragma once

#include <string_view>

struct kv_SkillInfoType;

// Whose skill an actor uses. The auras and passive effects of one owner can be taken away together.
struct vs_ESkillOwnerType {
  enum : int { Self, Partner, Dragon, MAX };

  static constexpr std::string_view toString(int type) {
    constexpr std::string_view NAMES[MAX] = {"Self", "Partner", "Dragon"};
    return type >= 0 && type < MAX ? NAMES[type] : "";
  }
};

// A skill in an actor's book.
class vs_SkillOwnerInfo {
 public:
  vs_SkillOwnerInfo(int ownerType, const kv_SkillInfoType& skill) : m_eOwnerType(ownerType), m_pSkillInfoType(&skill) {}

  int GetOwnerType() const { return m_eOwnerType; }
  const kv_SkillInfoType& GetSkillInfoType() const { return *m_pSkillInfoType; }

 private:
  int m_eOwnerType;
  const kv_SkillInfoType* m_pSkillInfoType;
};
