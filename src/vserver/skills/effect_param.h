#pragma once

class vs_SkillEffectData;
class vs_StateEffectData;
struct kv_SkillInfoType;

// What comes along with one application of an effect, or with the blow of a normal attack. These are values; what they
// point to lasts as long as the mission.
class kv_EffectParam {
 public:
  enum : int { ATTACK = 1, SKILL, INSTANCE_ITEM };

  explicit kv_EffectParam(int actionKey = 0) : m_actionKey(actionKey) {}

  int Type() const { return m_type; }  // says which of the classes below it is
  int GetActionKey() const { return m_actionKey; }
  void SetActionKey(int key) { m_actionKey = key; }

  const kv_SkillInfoType* pSkillInfo = nullptr;  // that it comes from; null for a normal attack

 protected:
  kv_EffectParam(int type, int actionKey) : m_type(type), m_actionKey(actionKey) {}

 private:
  int m_type = ATTACK, m_actionKey;
};

class kv_SkillEffectParam : public kv_EffectParam {
 public:
  explicit kv_SkillEffectParam(int actionKey = 0, const kv_SkillInfoType* skill = nullptr)
      : kv_EffectParam(SKILL, actionKey) {
    pSkillInfo = skill;
  }

  // One of the two.
  const vs_SkillEffectData* pSkillEffectData = nullptr;
  const vs_StateEffectData* pStateEffectData = nullptr;
};

// So many pick-ups of one group act at once.
class kv_InstanceItemEffectParam : public kv_EffectParam {
 public:
  kv_InstanceItemEffectParam(int actionKey, int groupCid, int count)
      : kv_EffectParam(INSTANCE_ITEM, actionKey), cidInstanceItemGroup(groupCid), nInstanceItemCount(count) {}

  int cidInstanceItemGroup, nInstanceItemCount;
};
