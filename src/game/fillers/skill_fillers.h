#pragma once

#include <string>

#include "game/fillers/panel.h"
#include "ui/core/list_collection_data.h"

struct CFellowData;
struct kv_ClassInfoType;
struct kv_SkillInfoType;

// One row of a skill list. Its type is "auto", "manual", "passive", "multi_passive", "weapon" or "active".
class db_SkillInfo final : public kv_IListCollectionData {
 public:
  db_SkillInfo(const kv_SkillInfoType* skill, const kv_ClassInfoType* itsClass, std::string type)
      : m_pSkillInfo(skill), m_pClassInfo(itsClass), m_SkillType(std::move(type)) {}

  const kv_SkillInfoType* skill() const { return m_pSkillInfo; }
  const kv_ClassInfoType* clsInfo() const { return m_pClassInfo; }
  const std::string& type() const { return m_SkillType; }

 private:
  const kv_SkillInfoType* m_pSkillInfo;
  const kv_ClassInfoType* m_pClassInfo;
  std::string m_SkillType;
};

// Fill a panel's "list_skill". So far they leave it empty.
namespace qd_UIDataSettingHelper {

inline void SetFellowSkillInfo(const Panel&, const CFellowData*) {}

}  // namespace qd_UIDataSettingHelper
