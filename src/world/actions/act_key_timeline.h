#pragma once

#include "world/action_events/action_sub_key_info.h"

// How the damage signals of one animation share its action: all keep the base key, and their weights add up to 1. They
// are numbered from 0 in the order of the common list.
class kv_ActKeyTimeline {
 public:
  void addShare(int damageIndex) {
    m_shares.AddSignalIndex(damageIndex);
    m_shares.UpdateList();
  }
  // A signal without a share keeps the weight that it came with.
  void GetActionKey(int baseKey, int damageIndex, int& actionKey, double& weight) const {
    actionKey = baseKey;
    if (const int position = m_shares.positionOf(damageIndex); position >= 0)
      weight = m_shares.GetSignlalWeight(position);
  }

 private:
  kv_ActionSubKeyInfo m_shares;
};
