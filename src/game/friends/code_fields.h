#pragma once

#include <array>

#include "ui/text/text_input.h"

// The three inputs of a popup in which the player writes somebody's friend code, four characters each. While it takes
// pastes, a longer text in the first one goes on in the others; what comes into the others is cut.
class CodeFields {
 public:
  static constexpr std::size_t COUNT = 3;
  static constexpr int LENGTH = 4;
  using Inputs = std::array<kv_Ref<kv_TextInput>, COUNT>;  // a missing one is null

  CodeFields() = default;
  CodeFields(const CodeFields&) = delete;
  CodeFields& operator=(const CodeFields&) = delete;
  ~CodeFields() { releasePastes(); }

  void bind(Inputs inputs);
  std::string code() const;  // what they hold, also half a code
  bool isComplete() const;
  void clear();

  // From the popup's opening to its closing. The last who takes them gets them.
  void takePastes();
  void releasePastes();

 private:
  Inputs m_inputs;
};
