#include "game/friends/code_fields.h"

#include <algorithm>
#include <cctype>

#include "base/text/string_helper.h"
#include "ui/text/caret_manager.h"

namespace {

const CodeFields* taker = nullptr;  // who has the caret's one callback for pastes

// As it is shown, a code has hyphens, and whoever writes it down may use small letters.
std::string codeIn(std::string_view text) {
  std::string code;
  for (const unsigned char character : text)
    if (std::isalnum(character)) code += char(std::toupper(character));
  return code;
}

void paste(const CodeFields::Inputs& inputs, const kv_TextInput& into, const std::string& text) {
  kv_CaretManager::EndEdit();
  const std::string code = codeIn(text);
  const bool isFirst = inputs.front().get() == &into;
  for (std::size_t place = 0; place < CodeFields::COUNT; ++place) {
    const auto& input = inputs[place];
    const std::size_t start = isFirst ? place * CodeFields::LENGTH : 0;
    const std::string_view piece = qd_StringHelper::unitSubstr(code, start, CodeFields::LENGTH);
    if (input && !piece.empty() && (isFirst || input.get() == &into)) input->setText(piece);
  }
}

}  // namespace

void CodeFields::bind(Inputs inputs) {
  m_inputs = std::move(inputs);
  for (const auto& input : m_inputs) {
    if (!input) continue;
    input->setRestrict("A-Z 0-9");
    input->maxcharacterlength = LENGTH;
  }
}

std::string CodeFields::code() const {
  kv_CaretManager::EndEdit();
  std::string all;
  for (const auto& input : m_inputs)
    if (input) all += input->text();
  return all;
}

bool CodeFields::isComplete() const {
  kv_CaretManager::EndEdit();
  return std::ranges::all_of(
      m_inputs, [](const auto& input) { return input && qd_StringHelper::unitLength(input->text()) == LENGTH; });
}

void CodeFields::clear() {
  kv_CaretManager::EndEdit();
  for (const auto& input : m_inputs)
    if (input) input->setText("");
}

void CodeFields::takePastes() {
  taker = this;
  kv_CaretManager::setPasteEventCall(
      [inputs = m_inputs](kv_TextInput& into, const std::string& text) { paste(inputs, into, text); });
}

void CodeFields::releasePastes() {
  if (taker != this) return;
  taker = nullptr;
  kv_CaretManager::PasteFunctionInit();
}
