#pragma once

#include <string>
#include <vector>

#include "ui/controls/icon.h"
#include "ui/text/text_label.h"

class kv_CoreLayerUI;
class kv_StateEffectHandle;

// A row of small marks on an actor's panel, as its document has them: groups whose ids end in a number, each with an
// icon and perhaps a text. They fill from the first on; what has no place left does not show.
class MarkRow {
 public:
  // By the places of icon and text in their group. A group that lacks one of them does not count.
  void find(const kv_CoreLayerUI& panel, std::string_view id, int count, int iconPlace, int textPlace = -1);
  void clear();
  void add(int icon, std::string_view category);                  // of icons
  void add(const kv_StateEffectHandle& effect, bool showsStack);  // nothing for one that has no icon

 private:
  struct Mark {
    kv_Ref<kv_CoreControl> group;
    kv_Ref<kv_Icon> icon;
    kv_Ref<kv_TextLabel> text;
  };
  const Mark* next();

  std::vector<Mark> m_marks;
  std::size_t m_used = 0;
};
