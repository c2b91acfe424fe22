#pragma once

#include <string>
#include <utility>

#include "base/debugger.h"

// What goes to the error log while this lives: the titles, a line each.
class Reports {
 public:
  Reports() { kv_Debugger::notices().add<&Titles::keep>(kv_Debugger::PRINT_MESSAGE, m_titles.get()); }
  std::string take() { return std::exchange(m_titles->text, {}); }

 private:
  struct Titles : kv_IBase {
    void keep(const std::string& title) { text += title + '\n'; }
    std::string text;
  };
  kv_Ref<Titles> m_titles = kv_Make<Titles>();
};
