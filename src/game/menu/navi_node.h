#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "ui/screens/layer_ui.h"

struct kv_NaviInfoType;

struct kv_EventType_Navigation {
  // Of a node, by a late call, each time it has computed that mark, also with the same result.
  static inline const kv_EventType<> CHANGE_NOTI{"navichangenoti"}, CHANGE_ALARM{"navichangealarm"};
  static inline const kv_EventType<> CHANGE_EMERGENCY{"navichangeemergency"}, CHANGE_BONUS{"navichangebonus"};
  static inline const kv_EventType<int> BUTTON_FUNC{"navibuttonfunc"};  // of NaviManager, at once: the button's key
};

// A bar, a popup or a button of the menu: one row of the navigation table. NaviManager makes, opens and activates them.
// Anybody may set a node's marks; they climb to the root, so a button also shows those of all that it leads to.
class NaviNode : public kv_EventDispatcher {
 public:
  void dispose() override;
  virtual void Init();  // once, when all its children are attached

  const kv_NaviInfoType& Data() const { return m_Data; }
  int key() const;

  // Makes the screen of a node that has a layout. Null when that fails, and for a button whose row no tile shows.
  kv_CoreLayerUI* ControlUI();
  virtual void setControlUI(kv_CoreLayerUI* screen);
  kv_CoreLayerUI* screen() const;  // makes none

  virtual void OnFunc() {}

  // --- The tree ---

  using Nodes = std::vector<kv_Ref<NaviNode>>;
  NaviNode* Parent() const { return m_Parent.lock().get(); }
  void setParent(NaviNode* parent) { m_Parent = parent; }
  bool AddChild(NaviNode& child);  // refuses one that has a parent, a key that it has, and a link that closes a ring
  const Nodes& children() const { return m_Child; }  // by key
  NaviNode* GetChildByCID(int key) const;
  NaviNode* GetChildByIndex(int index) const;
  int GetChildCount() const { return int(m_Child.size()); }

  // --- State. Setting what it has does nothing. ---

  bool IsOpened() const { return m_bOpened; }        // it is part of the open menu
  bool IsActivated() const { return m_bActivated; }  // it is the active one of its type
  bool IsEnabled() const { return m_bEnabled; }
  void setIsOpened(bool opened);
  void setIsActivated(bool activated);
  void setIsEnabled(bool enabled);

  // --- Marks: its own, and computed with those of all below it ---

  std::uint32_t NotiCount() const { return m_NotiCount; }
  bool Alarm() const { return m_Alarm.own; }
  bool Emergency() const { return m_Emergency.own; }
  bool Bonus() const { return m_Bonus.own; }
  void setNotiCount(std::uint32_t count);
  void setAlarm(bool on);
  void setEmergency(bool on);
  void setBonus(bool on);

  std::uint32_t CalcNotiCount() const { return m_CalcNotiCount; }
  bool CalcAlarm() const { return m_Alarm.computed; }
  bool CalcEmergency() const { return m_Emergency.computed; }
  bool CalcBonus() const { return m_Bonus.computed; }

 protected:
  explicit NaviNode(const kv_NaviInfoType& row) : m_Data(row) {}

  virtual void InitUI() {}
  virtual bool IsInitializedUI() const { return screen() != nullptr; }

  virtual void OnChangeOpen();
  virtual void OnChangeActivate();
  virtual void OnChangeEnable() {}
  virtual void OnChangeNotiCount();
  virtual void OnChangeAlarm();
  virtual void OnChangeEmergency();
  virtual void OnChangeBonus();

  // Makes a screen its own: it outlives a change of place, and ends with the node. Null when the document fails.
  kv_CoreLayerUI* makeOwnScreen(const std::string& layout, int layerGroup, kv_ScreenClass screenClass = nullptr);
  static std::string textOf(const std::string& idOrWords);  // of a column of the table

 private:
  struct Mark {
    bool own = false, computed = false;
  };
  void recompute(Mark NaviNode::*mark, void (NaviNode::*onChange)(), const kv_EventType<>& event);

  const kv_NaviInfoType& m_Data;
  kv_Weak<NaviNode> m_Parent;
  Nodes m_Child;
  kv_Weak<kv_CoreLayerUI> m_ControlUI, m_ownScreen;
  bool m_bOpened = false, m_bActivated = false, m_bEnabled = true;
  std::uint32_t m_NotiCount = 0, m_CalcNotiCount = 0;
  Mark m_Alarm, m_Emergency, m_Bonus;
};
