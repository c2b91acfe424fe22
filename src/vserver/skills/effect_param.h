#pragma once

struct kv_SkillInfoType;

// What comes along with one application of an effect, or with the blow of a normal attack.
class kv_EffectParam {
 public:
  explicit kv_EffectParam(int actionKey = 0) : m_actionKey(actionKey) {}

  int GetActionKey() const { return m_actionKey; }
  void SetActionKey(int key) { m_actionKey = key; }

  const kv_SkillInfoType* pSkillInfo = nullptr;  // that it comes from; null for a normal attack

 private:
  int m_actionKey;
};
