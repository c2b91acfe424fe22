#pragma once

#include <vector>

class kv_CoreControl;
class kv_CoreLayerUI;

// How many players are drawn at once, and how well. A choice is stored and holds as it is made. The game has no other
// place for these, so they are read once.
class RenderTab {
 public:
  void bind(kv_CoreLayerUI& screen);
  int iSelectLimitRenderUserNum() const { return m_iSelectRenderUserNum; }  // -1 before that

 private:
  void choose(int limit, int quality);

  std::vector<kv_CoreControl*> m_limits, m_qualities;  // of the screen that owns this
  int m_iSelectRenderUserNum = -1, m_iSelectQulity = -1;
};
