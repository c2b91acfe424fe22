/*
 * Makes the nodes of the menu from their table rows and keeps track of the active one of each
 * type. GetNode links a new node to its relatives, and later requests find it in m_NodeContainer,
 * which keeps it until Destroy(). ActiveNode opens the ancestors from the root down and enters
 * them in m_ActiveNode, while close() goes through the children before the node itself.
 */
#include "game/menu/navi_manager.h"

#include "data/data_factory.h"
#include "data/tables/client/menu_tables.h"
#include "game/menu/navi_button.h"
#include "game/menu/navi_container.h"

namespace {

kv_Ref<NaviNode> nodeOfType(const kv_NaviInfoType& row) {
  switch (row.m_eNodeType) {
    case NaviNodeType::SideContainer:
      return kv_Make<NaviSideBar>(row);
    case NaviNodeType::BottomContainer:
      return kv_Make<NaviBottomBar>(row);
    case NaviNodeType::PopupContainer:
      return kv_Make<NaviPopup>(row);
    case NaviNodeType::Button:
      return kv_Make<NaviButton>(row);
    default:
      return nullptr;
  }
}

}  // namespace

NaviManager& NaviManager::INSTANCE() {
  static const auto& manager = *new kv_Ref(kv_Make<NaviManager>());
  return *manager;
}

void NaviManager::dispose() {
  Destroy();
  kv_EventDispatcher::dispose();
}

void NaviManager::Destroy() {
  ClearActiveNodeAll();
  // The container is emptied before the nodes are disposed, so a lookup meanwhile cannot return
  // one that is ending.
  for (const auto& [key, node] : std::exchange(m_NodeContainer, {})) node->dispose();
}

// --- Making ---

NaviNode* NaviManager::GetNode(int key) { return makeNode(kv_DataFactory::NaviInfo().Get(key)); }

// It goes down and up, and so makes the whole tree. A node that is met again is still being made, further up the stack.
NaviNode* NaviManager::makeNode(const kv_NaviInfoType* row) {
  if (!row) return nullptr;
  if (const auto found = m_NodeContainer.find(row->m_cidKey); found != m_NodeContainer.end())
    return found->second.get();
  const auto node = nodeOfType(*row);
  if (!node) return nullptr;
  // It is stored before its relatives are visited, or parent and child would make each other
  // without end. If bar 10 is asked for and has button 11, then 11 finds 10 here and attaches
  // itself; the AddChild in the loop of 10 is then refused, which does no harm.
  m_NodeContainer[row->m_cidKey] = node;

  for (const auto* childRow : kv_DataFactory::NaviInfo().With<&kv_NaviInfoType::m_cidNodeParent>(row->m_cidKey))
    if (NaviNode* const child = makeNode(childRow)) node->AddChild(*child);
  if (NaviNode* const parent = row->m_cidNodeParent != 0 ? GetNode(row->m_cidNodeParent) : nullptr)
    parent->AddChild(*node);
  node->Init();
  return node.get();
}

// --- Activating ---

NaviNode* NaviManager::GetActiveNode(int nodeType) const {
  static_assert(std::tuple_size_v<decltype(m_ActiveNode)> == NaviNodeType::MAX);
  return nodeType >= 0 && nodeType < NaviNodeType::MAX ? m_ActiveNode[std::size_t(nodeType)].get() : nullptr;
}

kv_Ref<NaviNode>& NaviManager::activeLike(const NaviNode& node) {
  return m_ActiveNode[std::size_t(int(node.Data().m_eNodeType))];
}

void NaviManager::ActiveNode(int key, bool callFunc) {
  // The reference keeps the node alive through the hooks and OnFunc(), even if one of them empties
  // the container.
  const kv_Ref node = GetNode(key);
  if (!node) return;
  if (activeLike(*node) != node && !node->IsActivated()) {
    ClearActiveNode(node->Data().m_eNodeType);
    activeLike(*node) = node;
    node->setIsActivated(true);
    open(*node);
  }
  if (callFunc) node->OnFunc();
}

// Each node on the way down takes the place of the active one of its type, which stays open.
void NaviManager::open(NaviNode& node) {
  if (NaviNode* const parent = node.Parent()) open(*parent);
  node.setIsOpened(true);
  if (const auto other = std::exchange(activeLike(node), &node); other && other.get() != &node)
    other->setIsActivated(false);
  // The target is active already, but may have lost that on the way: if button 21 lies below
  // button 11, opening 11 takes the slot and deactivates 21. This turns 21 on again.
  node.setIsActivated(true);
}

// --- Clearing ---

void NaviManager::InactiveNode(int key) {
  for (const auto& active : m_ActiveNode)
    if (active && active->key() == key) return ClearActiveNode(active->Data().m_eNodeType);
}

void NaviManager::ClearActiveNode(int nodeType) {
  const kv_Ref node = GetActiveNode(nodeType);
  if (!node) return;
  node->setIsActivated(false);
  close(*node);
}

void NaviManager::ClearActiveNodeAll() {
  for (int type = NaviNodeType::SideContainer; type < NaviNodeType::MAX; ++type) ClearActiveNode(type);
}

void NaviManager::close(NaviNode& node) {
  for (const auto& child : node.children()) close(*child);
  node.setIsOpened(false);
  // A node that was displaced on the way down is open without holding the slot, which must then
  // stay with its present holder.
  if (activeLike(node).get() != &node) return;
  activeLike(node) = nullptr;
  node.setIsActivated(false);
}
