#pragma once

#include <optional>
#include <string>
#include <vector>

#include "objects/ref.h"

struct duk_hthread;

namespace platform {
class EditField;
}

namespace platform::web {

// Runs the scripts of one page. Beside the language they have `window.location.href` and
// `document.getElementsByName(name)[i].value`, and nothing else. One that throws, runs too long or takes too much
// memory ends with a trace line, and the next one runs.
class PageScript {
 public:
  struct Input {
    std::string name;
    kv_Ref<EditField> field;
  };
  struct Outcome {
    std::optional<std::string> location;  // the last that it has assigned
    bool isRefusal = false;               // it gave false, as a handler does that keeps its link from being followed
  };

  explicit PageScript(std::vector<Input> inputs);
  ~PageScript();
  PageScript(const PageScript&) = delete;
  PageScript& operator=(const PageScript&) = delete;

  Outcome run(const std::string& program);
  Outcome runHandler(const std::string& body) { return run("(function () {" + body + "\n})()"); }

 private:
  friend struct ScriptHost;
  std::vector<Input> m_inputs;
  std::optional<std::string> m_location;
  std::size_t m_bytes = 0;  // of its heap
  duk_hthread* m_engine = nullptr;
};

}  // namespace platform::web
