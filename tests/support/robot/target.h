#pragma once

#include <functional>
#include <source_location>
#include <string>
#include <vector>

#include "platform/display/text_field.h"
#include "ui/screens/layer_ui.h"

using Where = std::source_location;  // the line of the test that a failure names

// A control, or a text of the display list.
struct Thing {
  kv_Ref<kv_CoreControl> control;
  kv_Ref<platform::TextField> field;
};

// Says how to find a thing, and is asked anew in every step. A path is custom ids between dots, which lead into skins
// and nested layers.
//   "Yes"                                    by the whole of its shown text
//   {UIFileCID::StoreBuy, "btn_buy"}         on an open screen
//   Target::inPopup("btn_2")                 in the top popup or its content
//   {row, "btn_take"}                        below a control
class Target {
 public:
  struct Found {
    std::vector<Thing> things;
    std::string whyNone;
  };
  using Finder = std::function<Found(platform::Stage&)>;

  Target(std::string name, Finder finder, Where where) : name(std::move(name)), find(std::move(finder)), where(where) {}
  Target(const std::string& text, Where where = Where::current());
  Target(const char* text, Where where = Where::current()) : Target(std::string(text), where) {}
  Target(int screen, const std::string& path, Where where = Where::current());
  Target(kv_CoreControl& within, const std::string& path = "", Where where = Where::current());  // "": itself
  static Target inPopup(const std::string& path, Where where = Where::current());

  static Found below(kv_CoreControl& root, std::string_view path);  // for finders of other kinds

  std::string name;
  Finder find;
  Where where;
};
