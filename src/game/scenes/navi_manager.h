#pragma once

#include <functional>
#include <map>

// A bar or a button of the navigation. So far it only keeps its marks.
class NaviNode {
 public:
  virtual ~NaviNode() = default;
  void setEmergency(bool) {}
  bool Alarm() const { return m_alarm; }
  void setAlarm(bool on) { m_alarm = on; }
  bool Bonus() const { return m_bonus; }
  void setBonus(bool on) { m_bonus = on; }

 private:
  bool m_alarm = false, m_bonus = false;
};

class NaviButton : public NaviNode {
 public:
  void setLockFunc(std::function<bool(NaviButton&)>) {}
};

class NaviManager {
 public:
  static NaviManager& INSTANCE() {
    static NaviManager& instance = *new NaviManager;
    return instance;
  }

  NaviNode* GetNode(int key) { return &m_nodes[key]; }  // callers expect null for a key without a row
  void ActiveNode(int, bool = true) {}
  void InactiveNode(int) {}
  void ClearActiveNode(int) {}
  void ClearActiveNodeAll() {}
  void Restore() {}
  void Destroy() { m_nodes.clear(); }

 private:
  std::map<int, NaviNode> m_nodes;
};
