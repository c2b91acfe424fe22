#pragma once

#include <exception>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/misses.h"

// What fails a journey at its end.
enum class Trouble {
  CONTROL,   // the kinds of misses (base/misses.h)
  FILE,      //
  TEXT,      //
  LABEL,     // named "custom id: text"
  LIST,      // by its custom id
  FATAL,     // a line of the error log, by its title
  UNCAUGHT,  // an error that reached the loop, by its message
  CONSTANT,  // a label showed the name of a text that nobody has written in sample/asset/texts.txt
};

// Listens for trouble while it lives. It also takes the diagnostic lines, whose hundreds would bury a failure; with
// ROBOT_LOG set in the environment they go to standard error as always.
class Watch final : public kv_IBase {
 public:
  Watch();
  void dispose() override;

  // From now on this is no failure, however often it comes, but it must come. The ids of texts, labels, log lines and
  // errors are named by any part of them.
  void expect(Trouble kind, std::string name) { m_expected.push_back({kind, std::move(name)}); }
  std::string doing = "the start";  // what each is said to have come after

  std::string takeTrouble();     // until now, a line each; empty when all is well
  std::string takeComplaints();  // also of what was expected and has not come
  static std::string lastLogLines();

 private:
  struct Expected {
    Trouble kind;
    std::string name;
    bool hasCome = false;
  };

  void note(Trouble kind, const std::string& name);
  void onMiss(kv_MissKind kind, const std::string& name);
  void onFatal(const std::string& title);
  void onUncaught(const std::exception_ptr& error);
  void onShown(const std::string& text);

  std::vector<Expected> m_expected;
  std::unordered_set<std::string> m_told;
  std::unordered_set<std::string_view> m_constants;
  std::string m_complaints, m_lastControl;
};
