#pragma once

#include <string_view>

class Costume_UI;

// What drives one group of the equipment screen. The group shows while the part is active, and is filled anew on each
// activation.
class CostumePart {
 public:
  void Initialize();
  void OnActive();
  void OnDeActive();
  void refresh();  // only while it is active

 protected:
  CostumePart(Costume_UI& screen, std::string_view group) : m_screen(screen), m_group(group) {}
  ~CostumePart() = default;

  virtual void bindControls() {}
  virtual void fill() = 0;
  virtual void forget() {}  // what only an active part needs

  Costume_UI& m_screen;

 private:
  const std::string_view m_group;
};
