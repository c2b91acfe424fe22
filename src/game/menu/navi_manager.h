#pragma once

#include <array>
#include <map>

#include "game/menu/navi_node.h"

// The menu of the towns and the world map: trees of bars, popups and buttons, each made from the navigation table when
// one of its nodes is first asked for. Of each type of node one is active, and only the active bars and popup show.
// A tapped button raises kv_EventType_Navigation::BUTTON_FUNC here.
//
// All nodes are made anew at every entry into a town: keep a node's key, never the node.
//   if (NaviNode* node = NaviManager::INSTANCE().GetNode(key)) node->setAlarm(true);
class NaviManager final : public kv_EventDispatcher {
 public:
  static NaviManager& INSTANCE();
  void dispose() override;

  NaviNode* GetNode(int key);                   // null without a row, or for a row of no known type
  NaviNode* GetActiveNode(int nodeType) const;  // of a NaviNodeType; null when none is

  // Opens the way from the root to it. Its function runs also when it was active already.
  void ActiveNode(int key, bool callFunc = true);
  // These close all below the node too.
  void InactiveNode(int key);  // nothing unless it is active
  void ClearActiveNode(int nodeType);
  void ClearActiveNodeAll();

  void Destroy();  // all nodes with their screens; the manager's listeners stay
  void Restore() { Destroy(); }

 private:
  NaviNode* makeNode(const kv_NaviInfoType* row);
  kv_Ref<NaviNode>& activeLike(const NaviNode& node);
  void open(NaviNode& node);
  void close(NaviNode& node);

  std::map<int, kv_Ref<NaviNode>> m_NodeContainer;
  std::array<kv_Ref<NaviNode>, 5> m_ActiveNode;  // by type; the first stays empty
};
