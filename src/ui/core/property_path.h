#pragma once

#include <memory>
#include <string>

#include "ui/core/ui_value.h"

class kv_PropertyTable;
struct kv_Property;

// The name of a property as a form or a keyframe keeps it: "local_x", "LocalColor.MA", or through finders
// "Parent.width". It is looked up once, and again only for a control of another class. One that leads to nothing that
// can be set is a miss then, and does nothing.
class kv_PropertyPath {
 public:
  kv_PropertyPath(std::string text = {}) : m_text(std::move(text)) {}
  kv_PropertyPath(const char* text) : m_text(text) {}

  const std::string& text() const { return m_text; }

  // Where the path ends. It holds the control, and outlasts a setter that destroys the path.
  struct End {
    kv_Ref<kv_CoreControl> control;
    const kv_Property* property = nullptr;
    explicit operator bool() const { return property; }
  };
  End follow(kv_CoreControl& from) const;

  kv_UIValue get(kv_CoreControl& from) const;  // none where it cannot be read
  void set(kv_CoreControl& from, const kv_UIValue& value) const;

 private:
  void lookUp(const kv_PropertyTable& table) const;

  std::string m_text;
  mutable const kv_PropertyTable* m_table = nullptr;
  mutable const kv_Property* m_property = nullptr;  // with a rest: the finder that leads there
  mutable std::shared_ptr<kv_PropertyPath> m_rest;
};
