#pragma once

// A change of hit points that the server has announced, and that is shown as the blows of its action land. While some
// are pending, an actor's HP is its HP_DONE plus what each shows; one that is complete goes into HP_DONE, which ends up
// at HP_SERVER. A plain value: the actor's list keeps its room, so a hit allocates nothing.
class kv_UpdateHPData {
 public:
  kv_UpdateHPData() = default;
  kv_UpdateHPData(int startHp, int endHp, int actionKey, int subKey, int reason) {
    Reset(startHp, endHp, actionKey, subKey, reason);
  }

  void Reset(int startHp, int endHp, int actionKey, int subKey, int reason) {  // the progress stays
    m_change = int(unsigned(endHp) - unsigned(startHp));
    m_actionKey = actionKey;
    m_subKey = subKey;
    m_reason = reason;
  }
  void Clear() { *this = {}; }
  void Update(double progress) { m_progress = progress; }

  int actionKey() const { return m_actionKey; }
  int subKey() const { return m_subKey; }  // tells apart the pending changes of one action key
  int reasonType() const { return m_reason; }
  double calcultedHP() const { return m_change * m_progress; }  // negative for damage
  bool isComplete() const { return (1 - m_progress) * 1'000'000 < 1; }

 private:
  double m_progress = 0;
  int m_change = 0, m_actionKey = 0, m_subKey = 0, m_reason = 0;
};
