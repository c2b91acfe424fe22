#pragma once

#include <map>

// Which conversation each NPC of the home town offers, by the ids of their rows. So far nobody binds one.
class InteractionMgr final {
 public:
  static constexpr int NONE = -1;

  static InteractionMgr& INST() {
    static InteractionMgr manager;
    return manager;
  }

  void BindInteraction() {}                            // that of every NPC, anew
  void BindSpecificNpcInteraction(int /*npcCID*/) {}  // the next one in that NPC's list
  void Send_InteractionComplete_Info() {}             // asks the server which ones the player has had

  bool IsNpcInteraction(int npcCID) const { return offeredBy(npcCID) != NONE; }
  int GetCurNpcInteractionInfo(int npcCID) { return m_curInteractionCID = offeredBy(npcCID); }  // and begins it
  int offeredBy(int npcCID) const {  // changes nothing
    const auto found = m_mapCurNpcInteraciton.find(npcCID);
    return found == m_mapCurNpcInteraciton.end() ? NONE : found->second;
  }
  void bind(int npcCID, int interactionCID) { m_mapCurNpcInteraciton[npcCID] = interactionCID; }
  void clear() { *this = {}; }

  int RunningInteractionCID() const { return m_curInteractionCID; }

 private:
  std::map<int, int> m_mapCurNpcInteraciton;
  int m_curInteractionCID = 0;
};
