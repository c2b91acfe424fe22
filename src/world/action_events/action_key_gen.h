#pragma once

// Names one attack or one use of a skill, and ties its notices together. (An animation's key is another number: see
// model/action_key.h.) The low 8 bits are the sub key, for the parts of one action; above them stands a counter. No key
// is 0 or negative. An object of this class makes the keys of one actor.
class kv_ActionKey {
 public:
  static constexpr int COMMON = 1 << 30;  // marks the keys that the client makes for its own requests

  static constexpr int PICK_MAIN(int key) { return key & ~SUB_KEYS; }
  static constexpr int PICK_SUBKEY(int key) { return key & SUB_KEYS; }

  constexpr int MainGen(bool isCommon = false) {
    m_counter = m_counter % LAST_COUNT + 1;
    return m_counter << 8 | (isCommon ? COMMON : 0);
  }
  // Another key of the action that `key` belongs to; its sub key is never 0.
  constexpr int SubGen(int key) {
    m_subKey = m_subKey % SUB_KEYS + 1;
    return PICK_MAIN(key) | m_subKey;
  }

 private:
  static constexpr int SUB_KEYS = 0xFF, LAST_COUNT = (COMMON >> 8) - 1;

  int m_counter = 0, m_subKey = 0;
};
