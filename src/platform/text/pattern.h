#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace platform {

// A regular expression in the ECMAScript dialect, compiled once. Option letters: "i" any case, "m" lines, "s" the dot
// matches line ends, "x" blanks don't count. A bad expression is reported when it is made, and matches nothing.
class Pattern {
 public:
  Pattern(std::string_view source, std::string_view options = "");

  bool ok() const { return m_program != nullptr; }
  bool matches(std::string_view text) const;  // anywhere in the text
  const std::string& source() const { return m_source; }
  const std::string& options() const { return m_options; }

 private:
  struct Program;
  std::string m_source, m_options;
  std::shared_ptr<const Program> m_program;
};

}  // namespace platform
